#pragma once
#include "app/manager/events/fight.h"
#include "app/manager/events/guide.h"
#include "message/common.pb.h"
#include "vz/Screens.h"
#include <memory>
#include <optional>

class HeroModel;
class LineModel;
class SlayersModel;

// The names of all screens, with what they take. A screen enters with the code that first opens it.

inline constexpr vz::Screen<std::string, vz::Color> TOAST{"Toast"};

inline constexpr vz::Screen<std::string> WAIT_LOADING{"WaitLoading"};

/// A plain message, mostly about the connection; its end is where the caller tries again.
struct Tips
{
    std::string text;
    int priority = 0;
    std::function<void()> closed = {};
    bool force = false; // at once, above whatever is on screen
};
inline constexpr vz::Screen<Tips> TIPS_DIALOG{"TipsDialog"};
/// A new day has begun on the server. Leads to the home screen.
inline constexpr vz::Screen<> NEW_DAY_DIALOG{"NewDayDialog"};

/// Asks for the account where the SDK doesn't.
inline constexpr vz::Screen<> LOGIN_DIALOG{"LoginDialog"};

/// The operators' notices.
inline constexpr vz::Screen<> NOTICE_DIALOG{"NoticeDialog"};
inline constexpr vz::Screen<> SELECT_SERVER_DIALOG{"SelectServerDialog"};
/// Content, title and button.
inline constexpr vz::Screen<std::string, std::string, std::string> UPDATE_DIALOG{"UpdateDialog"};
inline constexpr vz::Screen<> LANG_SET_DIALOG{"LangSetDialog"};
/// Developers' switches and commands.
inline constexpr vz::Screen<> SETTING_DIALOG{"SettingDialog"};
inline constexpr vz::Screen<> DEV_TOOLS_DIALOG{"DevToolsDialog"};
/// Gift codes.
inline constexpr vz::Screen<> EXCHANGE_AWARD_CODE_DIALOG{"ExchangeAwradCodeDialog"};

/// What the scene before the game answers when it is asked for its top view.
inline constexpr const char* LOGIN_SCENE = "LoginScene";

inline constexpr vz::Screen<> HOME_VIEW{"HomeView"};
inline constexpr vz::Screen<FightParamPtr> BATTLE_VIEW{"BattleView"};

/// What a function offers that is still locked, and what opens it.
inline constexpr vz::Screen<int64_t> FUNCTION_ADVANCE_PANEL{"FunctionAdvancePanel"};

/// Rewards received, with what happens once the player has seen them.
inline constexpr vz::Screen<std::vector<msg::ClientPrizeEntry>, std::function<void()>> REWARDS_PANEL{"RewardsPanel"};

/// A step of the tutorial, and what its tap leads to.
inline constexpr vz::Screen<GuideStep, std::function<void(vz::Vec2)>> GUIDE_PANEL{"GuidePanel"};
/// A story by its number and part, and what comes after it.
inline constexpr vz::Screen<int64_t, std::string, std::function<void()>> CG_PANEL{"CGPanel"};

/// What makes a team stronger, and where.
inline constexpr vz::Screen<> POWER_HELP_PANEL{"PowerHelpPanel"};

/// Tells that an item is short, and where to get it.
inline constexpr vz::Screen<int64_t> RES_NOT_ENOUGH_CONFIRM{"ResNotEnoughConfirm"};
/// Gold for diamonds.
inline constexpr vz::Screen<> GOLD_POINTING_DIALOG{"GoldPointingDialog"};
/// Pellets that bring back energy or vitality: to buy, and to use.
struct BuyEnergy
{
    enum Kind { ENERGY = 1, VITALITY = 2 };
    int eType = ENERGY;
    std::function<void()> closeHandle = {};
    int index = 0; // 1 use, 2 buy; 0: whatever the player can do
};
inline constexpr vz::Screen<BuyEnergy> BUY_ENERGY_DIALOG{"BuyEnergyDialog"};

/// Where to get an item, and how many are needed (0: any).
inline constexpr vz::Screen<int64_t, int64_t> GAIN_RESOURCE_PANEL{"GainResourcePanel"};

/// Who the player is, with his settings.
inline constexpr vz::Screen<> PLAYER_INFO_SET_PANEL{"PlayerInfoSetPanel"};

// --- the screens of the town's functions

struct LevelViewParam
{
    int64_t levelType = 1;   // 1 the journey, 2 dreams, 4 daily stages
    int64_t stage_entry = 0; // that is looked for; 0: the furthest
    int64_t item_entry = 0;  // wanted from there, and how many more
    int64_t needCount = 0;
    bool isShowTip = true; // says when the player has got them

    bool isWantedFrom(int64_t stage) const { return item_entry > 0 && stage > 0 && stage == stage_entry; }
};
inline constexpr vz::Screen<LevelViewParam> LEVEL_VIEW{"LevelView3"};
struct LineViewParam
{
    int64_t lineType = 0;               // a fight or line-up type; 0: the main line-up
    std::vector<int64_t> lineInfo = {}; // who stands there at first
    int64_t event = 0;                  // of the exploration that it is for
};
inline constexpr vz::Screen<LineViewParam> LINE_VIEW{"LineView"};
/// Spells of the line-up that is being edited.
inline constexpr vz::Screen<std::shared_ptr<LineModel>> TEAM_SPELL_VIEW{"TeamSpellView"};
/// What others play with their team spells.
inline constexpr vz::Screen<> BEST_LINE_VIEW{"BestLineView"};
/// Where the main line-up's ultimate damage comes from.
inline constexpr vz::Screen<> AOYI_DAMAGE_DIALOG{"AoyiDamageDialog"};

/// The full card of a hero; with a welcome for one who has just come.
struct HeroCardParam
{
    std::shared_ptr<const HeroModel> hero;
    bool isNew = false;
    std::function<void()> closed = {};
};
inline constexpr vz::Screen<HeroCardParam> CARD_PANEL{"CardPanel"};
inline constexpr vz::Screen<> DUNGEON_VIEW{"DungeonView"};
/// Everything that can be fought beside the campaign; and what several servers share of it.
inline constexpr vz::Screen<> ARENA_SELECT_VIEW{"ArenaSelectViewNew"};
inline constexpr vz::Screen<> CHALLENGE_SELECT_VIEW{"ChallengeSelectView"};

inline constexpr vz::Screen<> NEW_HERO_LIST_VIEW{"NewHeroListView"};
struct HeroViewParam
{
    int64_t hero_entry = 0; // 0: the first of the main line-up
    int tab = 0;            // from 1: level, grade, talent, stars, breakthrough, bonds, friendships
    /// Opens one piece at once: its place from 0 and the tab there.
    std::optional<std::pair<int, int>> equip = {};
    std::optional<std::pair<int, int>> artifact = {};
    int64_t hero_type = 888; // the vocation whose heroes can be leafed through; 888: all
};
inline constexpr vz::Screen<HeroViewParam> HERO_VIEW{"HeroView"};
/// Masteries of a hero's equipment, by the model of his screen.
inline constexpr vz::Screen<int64_t, std::shared_ptr<SlayersModel>> EQUIP_MASTER_DIALOG{"EquipMasterDialog"};
/// All steps of a piece's awakening.
inline constexpr vz::Screen<msg::HeroEquipRecord> AWAKEN_DETAILS_DIALOG{"AwakenDetailsDialog"};
/// All steps of one kind: 1 grades and 2 stars of a hero, 3 levels of a team spell.
inline constexpr vz::Screen<int, int64_t> CAPACITY_DIALOG{"CapacityDialog"};
/// Which of rebirth, quality, transform and so on, and the choice within it; from 1.
inline constexpr vz::Screen<int, int> RENASCENCE_VIEW{"RenascenceViewNew"};
inline constexpr vz::Screen<> BAG_VIEW{"BagView"};
/// The store that it opens with, 0 the first; and what is looked for there.
struct StoreViewParam
{
    StoreViewParam(int64_t store = 0, std::vector<int64_t> items = {})
        : storeEntry(store), selectItems(std::move(items))
    {}
    int64_t storeEntry;
    std::vector<int64_t> selectItems;
};
inline constexpr vz::Screen<StoreViewParam> STORE_VIEW{"StoreView"};
/// Its page: 1 goods, 2 weekly gifts, 3 gifts of VIP levels, 4 the dragon's treasury.
inline constexpr vz::Screen<int> VIP_STORE_VIEW{"VipStoreView"};
/// 1 VIP privileges, 2 products.
inline constexpr vz::Screen<int> RECHARGE_VIEW{"RechargeView"};

/// The pool that unfolds by itself: 1 the common one, 2 that for diamonds; 0: none.
inline constexpr vz::Screen<int> RECRUIT_VIEW{"RecruitView"};

struct ActivityPage
{
    int type = 0;            // 1 welfare, else activities
    int64_t activity_id = 0; // or the function whose page it is
    int64_t funId = 0;
};
inline constexpr vz::Screen<ActivityPage> ACTIVITY_VIEW{"ActivityView"};
/// Five against five, with an invitation to a room that is taken up at once.
inline constexpr vz::Screen<msg::GeneralTeamInviteNotify> HALVANE_VIEW{"HalvaneView"};
/// For players who come back.
inline constexpr vz::Screen<int> CALL_BACK_VIEW{"CallBackView"};
/// 2: the crystals.
inline constexpr vz::Screen<int> DRAGON_SOUL_VIEW{"DragonSoulView"};
/// Points at one of its cards; 0 at none.
inline constexpr vz::Screen<int> PVP_SELECT_VIEW{"PVPSelectView"};

/// A page of rules. Who names nothing gets a page that says so.
struct Rule
{
    std::string pageName = {};
    std::string ruleName = {};
    std::string ruleText = {};
};
inline constexpr vz::Screen<Rule> RULE_VIEW{"RuleView"};
