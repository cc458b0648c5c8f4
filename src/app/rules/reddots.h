#pragma once
#include "app/manager/constants/functions.h"
#include "app/rules/fame.h"
#include <cstdint>

/// The red dots that the server controls, in three kinds. To add one, append it to any kind, and to the list of that
/// kind below. Its feature on the server turns it on with `setRedDot`.
namespace proto {

enum NOTIFY_RP { // sent as RED_POINT_CHANGED
    RED_CHECKIN,
    RED_MAIL,
    RED_GACHA,
    RED_TEMPLE,
    RED_TRIALS,
    RED_EXPLORE_ACTION,
    RED_GUILD_TECH_STUDY,
    RED_ARENA_STORE,
    RED_PAGODA_STORE,
    RED_RUIN_AWARD_STORE,
    RED_AWAKEN_AWARD_STORE,
    RED_GIFT_PACKS,
    RED_TOWER_AWARD_STORE,
    RED_RELIC,
    RED_GOLD,
    RED_ENERGY,
    RED_AWAKEN_BOX,
    RED_STAGE,
    RED_ELITE_STAGE,
    RED_VIP_GIFT,
    RED_VIP_WEEK_GIFT,
    RED_HONOR_SIGNIN,
    RED_FIRST_PAY_SW,
    RED_FIRST_PAY,
    RED_FUND_SW,
    RED_RUIN_EXPLORERS,
    RED_MONTHLY_VIP_CARD,
    RED_ACTIVITY_LOGIN_SW,
    RED_HIT_GOLDEN_EGGS,
    RED_ACTIVITY_LOGIN,
    RED_ELEMENT_BOOK,
    RED_GIFT_PACKS_ACTIVITY,
    RED_DIPPER_TIMES,
    RED_SPIRIT,
    RED_FAME,
};

enum NOTIFY_ERP { // sent as EXTRA_RED_POINT_CHANGED
    RED_FRIEND,
    RED_GUILD_RED_PACKET_SYS,
    RED_GUILD_RED_PACKET_PLAYER,
    RED_EXPLORE,
    RED_GUILD_EXCHANGE_HELP,
    RED_GUILD_EXCHANGE_DONATE,
    RED_GVE_FIGHT,
    RED_GVE_BOX,
    RED_GUILD_DONATE,
    RED_GUILD_TECH,
    RED_GUILD_APPLY,
    RED_TALK,
    RED_GUILD_WAR,
};

enum NOTIFY_CRP { // sent as CROSS_RED_POINT_CHANGED
    RED_ARENA,
    RED_TRANSPORT,
    RED_MATCH,
    RED_BOUNTY_FIGHT,
    RED_BOUNTY_BOX,
    RED_TEAM,
    RED_PAGODA,
    RED_DUNGEON,
    RED_TOWER,
    RED_ACTIVITY,
    RED_MINING_REPORT,
    RED_ASTROLOGY,
    RED_TOP_FIGHT,
    RED_HALVANE,
    RED_LADDER,
};

struct RedDot
{
    int number; // in the notification of its kind
    int64_t function = 0;
    const char* name = ""; // the dot's own name, when it belongs to no function
};

/// The value of the spirits' dot when a spirit can be upgraded. The button of the spirit book reads the same dot, but
/// only lights up at 1.
inline constexpr int64_t CAN_RISE = 2;

/// Added to a function's number: not its dot, but whether its icon is shown at all.
inline constexpr int64_t ICON_SHOWN_OFFSET = 100000000;

inline constexpr RedDot PLAYER_DOTS[] = {
    {RED_CHECKIN, FUNCTION_SIGN},
    {RED_MAIL, FUNCTION_EMAIL},
    {RED_GACHA, FUNCTION_CARD},
    {RED_TRIALS, FUNCTION_DAILY_TRAIN},
    {RED_GUILD_TECH_STUDY, 0, "red_guild_tech_study"},
    {RED_ARENA_STORE, 0, "red_arena_store"},
    {RED_PAGODA_STORE, 0, "red_temple_store"},
    {RED_RUIN_AWARD_STORE, 0, "red_mijing_store"},
    {RED_AWAKEN_AWARD_STORE, 0, "red_juexing_store"},
    {RED_GIFT_PACKS, 0, "red_gift_packs"},
    {RED_TOWER_AWARD_STORE, 0, "red_tower_store"},
    {RED_RELIC, FUNCTION_ROB_HOLY_PALACE},
    {RED_GOLD, 0, "red_gold"},
    {RED_ENERGY, 0, "red_energy"},
    {RED_AWAKEN_BOX, FUNCTION_AWAKEN_BOX},
    {RED_STAGE, FUNCTION_GATES},
    {RED_ELITE_STAGE, FUNCTION_ELITE},
    {RED_VIP_GIFT, 0, "red_vip_gift"},
    {RED_VIP_WEEK_GIFT, 0, "red_vip_week_gift"},
    {RED_HONOR_SIGNIN, 0, "red_honor_signin"},
    {RED_FIRST_PAY_SW, FUNCTION_FIRST_PAY + ICON_SHOWN_OFFSET},
    {RED_FIRST_PAY, FUNCTION_FIRST_PAY},
    {RED_FUND_SW, FUNCTION_KFJJ},
    {RED_RUIN_EXPLORERS, FUNCTION_BOT},
    {RED_MONTHLY_VIP_CARD, 0, "monthCardRedPoint"},
    {RED_ACTIVITY_LOGIN_SW, FUNCTION_LJDL + ICON_SHOWN_OFFSET},
    {RED_HIT_GOLDEN_EGGS, FUNCTION_Egg},
    {RED_ACTIVITY_LOGIN, FUNCTION_LJDL},
    {RED_ELEMENT_BOOK, 0, "element_sprite_book"},
    {RED_GIFT_PACKS_ACTIVITY, FUNCTION_GIFT_PACK},
    {RED_DIPPER_TIMES, FUNCTION_WISH},
    {RED_SPIRIT, FUNCTION_ANGLE},
    {RED_FAME, FUNCTION_FAME},
};

inline constexpr RedDot GUILD_DOTS[] = {
    {RED_FRIEND, FUNCTION_FRIEND},
    {RED_GUILD_RED_PACKET_SYS, FUNCTION_GUILD_RED_PACKET},
    {RED_GUILD_RED_PACKET_PLAYER, 0, "guild_red_packet_player"},
    {RED_EXPLORE, FUNCTION_EXPLORE_PALACE},
    {RED_GUILD_EXCHANGE_HELP, FUNCTION_GUILD_EXCHANGE},
    {RED_GUILD_EXCHANGE_DONATE, 0, "exchanged_donate"},
    {RED_GVE_FIGHT, FUNCTION_GUILD_GVE},
    {RED_GVE_BOX, 0, "gve_box"},
    {RED_GUILD_DONATE, 0, "guild_donate"},
    {RED_GUILD_TECH, FUNCTION_GUILD_TECH},
    {RED_GUILD_APPLY, 0, "red_guild_apply"},
    {RED_TALK, 0, "private_talk"},
    {RED_GUILD_WAR, FUNCTION_GUILD_GVG},
};

inline constexpr RedDot CROSS_DOTS[] = {
    {RED_ARENA, FUNCTION_ARENA},
    {RED_TRANSPORT, FUNCTION_TRANSPORT},
    {RED_MATCH, FUNCTION_MELEE},
    {RED_BOUNTY_FIGHT, FUNCTION_BOUNTY},
    {RED_BOUNTY_BOX, 0, "bounty_box"},
    {RED_TEAM, FUNCTION_TEAM},
    {RED_PAGODA, FUNCTION_PAGODA},
    {RED_DUNGEON, FUNCTION_DUNGEON},
    {RED_TOWER, FUNCTION_TOWER},
    {RED_ACTIVITY, FUNCTION_LIMIT_TIME_GOD},
    {RED_MINING_REPORT, 0, "red_mine_report"},
    {RED_ASTROLOGY, FUNCTION_ASTROLOGY},
    {RED_TOP_FIGHT, FUNCTION_TOP_FIGHT},
    {RED_HALVANE, FUNCTION_HALVANE},
    {RED_LADDER, FUNCTION_LADDER_PVP},
};

}
