#pragma once
#include "app/manager/events/fight.h"
#include "app/manager/events/guide.h"
#include "message/common.pb.h"
#include "vz/Screens.h"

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

/// Where to get an item, and how many are needed (0: any).
inline constexpr vz::Screen<int64_t, int64_t> GAIN_RESOURCE_PANEL{"GainResourcePanel"};

/// A page of rules. Who names nothing gets a page that says so.
struct Rule
{
    std::string pageName = {};
    std::string ruleName = {};
    std::string ruleText = {};
};
inline constexpr vz::Screen<Rule> RULE_VIEW{"RuleView"};
