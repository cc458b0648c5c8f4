#pragma once
#include "app/manager/constants/prizes.h"
#include "vz/Events.h"
#include <cstdint>
#include <map>
#include <set>
#include <vector>

namespace google::protobuf {
class Message;
}
namespace msg {
class HeroRecord;
class InventoryComposeRes;
class LotteryQueryRes;
class MatchGroupNotify;
class MatchMasterNotify;
class QueryBuySpellPointRes;
}

// Events of the player's state. The state is already up to date when they come.

/// Values by the field's number in the notification: proto::PLAYER_LEVEL, proto::ARENA_PLAYER_RANK and so on.
using FieldValues = std::map<int, int64_t>;

/// Carries the values before the change; for the level, the one before its first rise.
inline constexpr vz::Event<FieldValues> PLAYER_INFO_CHANGED{"PLAYER_INFO_CHANGED"};
inline constexpr vz::Event<> PLAYER_STATS_CHANGED{"PLAYER_STATS_CHANGED"};
inline constexpr vz::Event<> DAILY_STATS_CHANGED{"DAILY_STATS_CHANGED"};
inline constexpr vz::Event<> PLAYER_HEAD_INFO_CHANGE_EVENT{"PLAYER_HEAD_INFO_CHANGE_EVENT"};
inline constexpr vz::Event<std::vector<int64_t>> AVATAR_FRAME_CHANGED{"AVATAR_FRAME_CHANGED"};
inline constexpr vz::Event<> ROLE_FRAME_CHANGE{"ROLE_FRAME_CHANGE"};
/// The player's membership has changed, or one of the guild's lists: members, applications or research.
inline constexpr vz::Event<> GUILD_INFO_CHANGE_NOTIFY{"GUILD_INFO_CHANGE_NOTIFY"};

inline constexpr vz::Event<> LEVEL_UP_EVENTS{"LevelUpEvents"};

struct AbilityRise
{
    bool playerFlag; // the player's total power; false: one hero's
    int64_t old_ability;
    int64_t ability;
};
inline constexpr vz::Event<AbilityRise> SHOW_ABILITY_TIPS{"SHOW_ABILITY_TIPS"};

struct HeroChange
{
    int64_t hero_entry = 0; // the last one, when several changed at once
    FieldValues before;
    bool refresh = false; // a level rose
};
inline constexpr vz::Event<HeroChange> HEROES_CHANGED{"HEROES_CHANGED"};

/// Heroes whose equipment or artifacts changed.
using HeroEntries = std::set<int64_t>;
inline constexpr vz::Event<HeroEntries> HERO_EQUIP_CHANGED{"HERO_EQUIP_CHANGED"};
inline constexpr vz::Event<HeroEntries> ARTIFACT_CHANGED{"ARTIFACT_CHANGED"};
inline constexpr vz::Event<> HERO_SPELLS_CHANGED{"HERO_SPELLS_CHANGED"};
inline constexpr vz::Event<> FETTER_CHANGED{"FETTER_CHANGED"};
/// An artifact was put on a hero; the second event comes after every change of an artifact.
inline constexpr vz::Event<> ARTIFACT_SET_NOTIFY{"ARTIFACT_SET_NOTIFY"};
inline constexpr vz::Event<> ARTIFACT_CHANGE_MASTER{"ARTIFACT_CHANGE_MASTER"};
inline constexpr vz::Event<> RUNE_REAL_CHANGED{"RUNE_REAL_CHANGED"};
inline constexpr vz::Event<> ELEMENT_JEWEL_CHANGED{"ELEMENT_JEWEL_CHANGED"};
inline constexpr vz::Event<> ELEMENT_SPRITE_CHANGED{"ELEMENT_SPRITE_CHANGED"};
inline constexpr vz::Event<> DRAGON_CRYSTAL_CHANGED{"DRAGON_CRYSTAL_CHANGED"};
/// The red dots of a hero were updated.
inline constexpr vz::Event<int64_t> HERO_RED_POT_REFRESH{"HERO_RED_POT_REFRESH"};
/// Shows a text that floats up over the hero screen. It can have colour marks.
inline constexpr vz::Event<std::string> EQUIP_SHOW_EFFECT{"EQUIP_SHOW_EFFECT"};
/// Something has changed that decides which heroes can grow: their red dots need an update.
inline constexpr vz::Event<> HERO_RED_POT_EVENT{"HERO_RED_POT_EVENT"};
inline constexpr vz::Event<> HERO_VIEW_RED_POT_REFRESH{"HERO_VIEW_RED_POT_REFRESH"};
inline constexpr vz::Event<> HOME_VIEW_RED_POT_REFRESH{"HOME_VIEW_RED_POT_REFRESH"};
inline constexpr vz::Event<> HERO_LIST_VIEW_RED_POT_REFRESH{"HERO_LIST_VIEW_RED_POT_REFRESH"};
inline constexpr vz::Event<msg::HeroRecord> NEW_HERO{"NEW_HERO"};

struct ItemChange
{
    std::map<int64_t, int64_t> amounts; // before, by item entry. Of an item that is new to the player, the new amount
    bool refresh = false;               // a change that can matter for heroes
};
inline constexpr vz::Event<ItemChange> ITEM_INFO_CHANGED{"ITEM_INFO_CHANGED"};
inline constexpr vz::Event<bool> BAG_RED_POINT_EVENT{"BAG_RED_POINT_EVENT"};

inline constexpr vz::Event<> STAGE_CHANGED{"STAGE_CHANGED"};
inline constexpr vz::Event<> CHAPTER_CHANGED{"CHAPTER_CHANGED"};
inline constexpr vz::Event<> DAILY_STAGE_INFO_CHANGED{"DAILY_STAGE_INFO_CHANGED"};
/// A stage was passed for the first time.
inline constexpr vz::Event<int64_t> ROLE_MODEL_NEW_STAGE_PASS{"ROLE_MODEL_NEW_STAGE_PASS"};

// Counters of other features. Only the changed fields are there.
inline constexpr vz::Event<FieldValues> ARENA_PLAYER_INFO_CHANGED{"ARENA_PLAYER_INFO_CHANGED"};
inline constexpr vz::Event<> PAGODA_PLAYER_CHANGED{"PAGODA_PLAYER_CHANGED"};
inline constexpr vz::Event<FieldValues> BOUNTY_CHANGED{"BOUNTY_CHANGED"};
inline constexpr vz::Event<FieldValues> GVE_NOTIFY{"GVE_NOTIFY"};
inline constexpr vz::Event<FieldValues> GUILD_INFO_CHANGED{"GUILD_INFO_CHANGED"};
/// The changed points of the mines, by id.
inline constexpr vz::Event<std::map<int64_t, FieldValues>> MINE_INFO_CHANGED{"MINE_INFO_CHANGED"};

inline constexpr vz::Event<> RED_POINT_CHANGED{"RED_POINT_CHANGED"};
inline constexpr vz::Event<> REFRESH_HOME_LEFT_BTNS{"REFRESH_HOME_LEFT_BTNS"};
inline constexpr vz::Event<int64_t> CLOSE_STORE_OUTSIDE_RED_EVENT{"CLOSE_STORE_OUTSIDE_RED_EVENT"};

inline constexpr vz::Event<> TASK_CHANGED{"TASK_CHANGED"};
inline constexpr vz::Event<> DIPPER_TASK_CHANGED{"DIPPER_TASK_CHANGED"};
inline constexpr vz::Event<> CARNIVAL_CHANGED{"CARNIVAL_CHANGED"};
inline constexpr vz::Event<> TALENT_CHANGED{"TALENT_CHANGED"};
inline constexpr vz::Event<> SPECIAL_TASK_RED_POINT{"SPECIAL_TASK_RED_POINT"};
struct TaskDots
{
    bool flag = false;
    bool taskFlag = false;
    bool achievementFlag = false;
};
inline constexpr vz::Event<TaskDots> TASK_RED_POINT{"TASK_RED_POINT"};
inline constexpr vz::Event<> CARNIVAL_SHOP_CHANGED{"CARNIVAL_SHOP_CHANGED"};

/// All changes of a notification were applied, and their events sent.
inline constexpr vz::Event<> NOTIFY_DEAL_COMPLETED{"NOTIFY_DEAL_COMPLETED"};

struct LineChange
{
    int64_t lineType;
    std::vector<int64_t> units;
};
inline constexpr vz::Event<LineChange> LINE_CHANGE{"LINE_CHANGE"};
/// Carries the former order of ultimates; empty when it hasn't changed.
inline constexpr vz::Event<std::vector<int64_t>> LINE_CHANGE_RESULT{"LINE_CHANGE_RESULT"};
/// The server has saved a line-up (true) or refused it.
inline constexpr vz::Event<bool> LINE_CHANGE_RESULT_RES{"LINE_CHANGE_RESULT_RES"};
struct FriendshipOpened
{
    int64_t entry;
    int64_t order;
};
inline constexpr vz::Event<FriendshipOpened> ACTIVE_FRIENDSHIP_RES{"ACTIVE_FRIENDSHIP_RES"};

/// A gained prize, which floats up in the middle of the screen.
struct GainedPrize
{
    int64_t entry = 0; // an item, a hero, an artifact, or ITEM_EXP_FLAG
    int64_t amount = 0;
    int64_t category = TYPE_ITEM;
    std::string name; // for a text instead of a prize: a name and its value
    std::string value;
    bool valueShines = false; // the value is green instead of the name
};
inline constexpr vz::Event<std::vector<GainedPrize>> PRIZES_GAINED{"PRIZES_GAINED"};

/// Shows a card (one of `PushTip`) above the game scene, with the server's message.
struct NotifyTip
{
    int notify_type;
    const google::protobuf::Message& data;
};
inline constexpr vz::Event<NotifyTip> SHOW_NOTIFY_TIPS{"SHOW_NOTIFY_TIPS"};
/// Places that a fight has gained in a ranking. Shown while the fight ends.
struct RankGain
{
    std::string name; // with the new rank
    int64_t gap_rank = 0;
    bool showAdd = true; // the player was in the ranking before, and still is
};
inline constexpr vz::Event<std::vector<RankGain>> SHOW_RANK_TIPS{"SHOW_RANK_TIPS"};
inline constexpr vz::Event<msg::MatchGroupNotify> MELEE_GROUP_PUBLIC_TIP_EVENT{"MELEE_GROUP_PUBLIC_TIP_EVENT"};
inline constexpr vz::Event<msg::MatchMasterNotify> MELEE_ELIMINATE_PUBLICK_TIP_EVENT{
    "MELEE_ELIMINATE_PUBLICK_TIP_EVENT"};
inline constexpr vz::Event<> MONSTER_EVENT_NOTIFY{"MONSTER_EVENT_NOTIFY"};

inline constexpr vz::Event<> ACTIVIETY_FUND_REDPOT_UPDATE{"ACTIVIETY_FUND_REDPOT_UPDATE"};
inline constexpr vz::Event<> LIMITED_TIMED_GOD_BACK_CALL_EVENT{"LIMITED_TIMED_GOD_BACK_CALL_EVENT"};
inline constexpr vz::Event<> STORE_FREE_TIME_CHANGE{"STORE_FREE_TIME_CHANGE"};
inline constexpr vz::Event<msg::LotteryQueryRes> WISH_LUCK_PANEL_OPEN{"WISH_LUCK_PANEL_OPEN"}; // the state of the wish

// Replies, passed on to the screens.
inline constexpr vz::Event<> HERO_EVOLUTION{"HERO_EVOLUTION"};
inline constexpr vz::Event<> HERO_UPSTAR{"HERO_UPSTAR"};
inline constexpr vz::Event<> HERO_LEVEL_UP{"HERO_LEVEL_UP"};
inline constexpr vz::Event<> HERO_ACTIVE{"HERO_ACTIVE"};
inline constexpr vz::Event<> BUY_EXP_RES{"BUY_EXP_RES"};
inline constexpr vz::Event<> HERO_UP_SPELL{"HERO_UP_SPELL"};
inline constexpr vz::Event<> SYNC_SPELL_POINT{"SYNC_SPELL_POINT"};
inline constexpr vz::Event<> BUY_SPELL_POINT{"BUY_SPELL_POINT"};
inline constexpr vz::Event<msg::QueryBuySpellPointRes> QUERY_BUY_SPELL_POINT{"QUERY_BUY_SPELL_POINT"};
inline constexpr vz::Event<> HERO_EQUIP_LEVEL_UP{"HERO_EQUIP_LEVEL_UP"};
inline constexpr vz::Event<> ARTIFACT_REFINE_RES{"ARTIFACT_REFINE_RES"};
inline constexpr vz::Event<> HERO_EQUIP_UPGRADE{"HERO_EQUIP_UPGRADE"};
inline constexpr vz::Event<> HERO_EQUIP_UPQUALITY_RES{"HERO_EQUIP_UPQUALITY_RES"};
inline constexpr vz::Event<> HERO_EQUIP_AWAKEN{"HERO_EQUIP_AWAKEN"};
inline constexpr vz::Event<> HERO_EQUIP_AWAKEN_RES{"HERO_EQUIP_AWAKEN_RES"};
inline constexpr vz::Event<> EQUIP_DOWN_STARS_RES{"EQUIP_DOWN_STARS_RES"};
inline constexpr vz::Event<> MAGIC_LEVEL_UP_RES{"MAGIC_LEVEL_UP_RES"};
inline constexpr vz::Event<> HERO_FETTER_UPGRADE{"HERO_FETTER_UPGRADE"};
inline constexpr vz::Event<> SOUL_STONE_CONVERT_RES{"SOUL_STONE_CONVERT_RES"};
inline constexpr vz::Event<msg::InventoryComposeRes> INVENTORY_COMPOSE_RES{"INVENTORY_COMPOSE_RES"};
/// The hero of the week.
inline constexpr vz::Event<int64_t> GACHA_WEEK_HERO_RES{"GACHA_WEEK_HERO_RES"};
inline constexpr vz::Event<> GET_PAY_BACK_AWARD{"GET_PAY_BACK_AWARD"};
inline constexpr vz::Event<> PHONE_BIND_RESPONSE{"PHONE_BIND_RESPONSE"};

/// What equipment or an artifact gained besides attributes, for the message about the gain.
struct StrengthenText
{
    enum Kind { LevelUp = 1, Refine = 2 };
    Kind kind;
    int64_t cri_hit_times = 0; // lucky steps
    int64_t levelup_times = 0;
    int64_t level_add = 0;
    bool isOnekey = false;
};
inline constexpr vz::Event<StrengthenText> EQUIP_INTENSIFY_EVENT_TXT{"EQUIP_INTENSIFY_EVENT_TXT"};

// Screens that close for a fight listen to these.
inline constexpr vz::Event<> CLOSE_CHAT_DETAIL_PANEL_EVENT{"CLOSE_CHAT_DETAIL_PANEL_EVENT"};
inline constexpr vz::Event<> LADDER_PANEL_CLOSE_MODEL_EVNET{"LADDER_PANEL_CLOSE_MODEL_EVNET"};

/// A growth step was requested. The next message about gained attributes names it.
struct GrowthStep
{
    int kind;             // of AttrStyleTYPE
    int64_t position = 0; // of the equipment or artifact
};
inline constexpr vz::Event<GrowthStep> GROWTH_REQUESTED{"GROWTH_REQUESTED"};
/// The animation of a new talent has ended.
inline constexpr vz::Event<> TALENT_UP_FINISHED{"TALENT_UP_FINISHED"};
/// The animation of a growth step has ended. Now the power counts up.
inline constexpr vz::Event<> HERO_SHOW_ADD_ABILITY{"HERO_SHOW_ADD_ABILITY"};
