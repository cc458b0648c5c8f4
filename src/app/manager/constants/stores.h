#pragma once

/// Rows of `store_info`. Some stores have two names.
enum StoreEntry : int {
    STORE_ARENA_ENTRY = 1,
    STORE_TOPFIGHT_ENTRY = 2,
    STORE_GUILD_HALF_PRICE_ENTRY = 3,
    STORE_DUNGEON_ENTRY = 4,
    STORE_BOT_ENTRY = 5,
    STORE_DRAGON_ENTRY = 6,
    STORE_HALVANE_ENTRY = 7,
    STORE_JIANG_HUN_ENTRY = 8,
    STORE_SOUL_ENTRY = 8,
    STORE_SHEN_HUN_ENTRY = 9,
    STORE_JING_JI_CHANG_REWARD_ENTRY = 10,
    STORE_QUENMARO_REWARD_ENTRY = 11, // the pagoda's
    STORE_DRAGON_SPIRIT_ENTRY = 12,
    STORE_MI_JING_REWARD_ENTRY = 13,
    STORE_AWAKEN_ENTRY = 14,
    STORE_JUE_XING_REWARD_ENTRY = 14,
    STORE_TOWER_ENTRY = 15,
    STORE_TOWER_REWARD_ENTRY = 15,
    STORE_LUCKY_PANEL_ENTRY = 16,
    STORE_WORLDCUP_NOREFRESH_ENTRY = 17,
    STORE_WORLDCUP_ENTRY = 18,
};

/// Stores that warn before a refresh removes a soul stone of a hero in the main line-up, or an item that such a hero
/// needs.
inline constexpr int SHOW_ONLINE_STORE_ENTRY[] = {STORE_JIANG_HUN_ENTRY, STORE_ARENA_ENTRY,
                                                  STORE_QUENMARO_REWARD_ENTRY};
inline constexpr int SHOW_NEED_STORE_ENTRY[] = {STORE_SHEN_HUN_ENTRY, STORE_AWAKEN_ENTRY};

/// Rows of `vip_info`: privileges that grow with the VIP level.
enum VipEntry : int {
    VIP_EXPERIENCE = 1000, // what each level requires, in bought diamonds
    GOLD_POINT_VIP_ENTRY = 1060,
    VIP_BUY_ENERGY_LIMITED = 1020,
    AWAKE_BOX_VIP_ENTRY = 1330,
    PARADISE_VIP_ENTRY = 1190,
    GVE_VIP_ENTRY = 1200,
    BOUNTY_VIP_ENTRY = 1210,
    DAILY_VIP_ENTRY = 1220,
    TOWER_VIP_ENTRY = 1240,
    SHAKE_DIAMOND_VIP_ENTRY = 1250,
    VIP_CREATE_GUILD_LIMITED = 1260,
    VIP_MALL_LIMIT_ENTRY = 1270,
    VIP_ONLY_ONE_GIFT_ENTRY = 1280,
    VIP_WEEK_GIFT_ENTRY = 1290,
    VIP_MYSTERY_LIMITED = 1300,
    VIP_BUY_VITALITY_LIMITED = 1310,
    VIP_TRIALS_AT_ONCE = 1180,
    VIP_ARENA_SWEEP = 1360,
    VIP_STAGE_SWEEP = 1370,
    VIP_DUNGEON_SWEEP = 1460, // percent of the prizes
    VIP_ASTROLOGY_LOOKS = 1490,
    VIP_ASTROLOGY_PURCHASES = 1500,
    VIP_DIAMOND_DRAWS = 1520,
};
