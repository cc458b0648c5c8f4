#pragma once
#include "message/common.pb.h"
#include "vz/Screens.h"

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

/// Rewards received, with what happens once the player has seen them.
inline constexpr vz::Screen<std::vector<msg::ClientPrizeEntry>, std::function<void()>> REWARDS_PANEL{"RewardsPanel"};

/// Tells that an item is short, and where to get it.
inline constexpr vz::Screen<int64_t> RES_NOT_ENOUGH_CONFIRM{"ResNotEnoughConfirm"};

/// Where to get an item, and how many are needed (0: any).
inline constexpr vz::Screen<int64_t, int64_t> GAIN_RESOURCE_PANEL{"GainResourcePanel"};

/// A page of rules. Whoever names nothing gets a page that says so.
struct Rule
{
    std::string pageName = {};
    std::string ruleName = {};
    std::string ruleText = {};
};
inline constexpr vz::Screen<Rule> RULE_VIEW{"RuleView"};
