#pragma once
#include "message/common.pb.h"
#include "vz/Screens.h"

inline constexpr vz::Screen<std::string, vz::Color> TOAST{"Toast"};
inline constexpr vz::Screen<std::string> WAIT_LOADING{"WaitLoading"};

/// A dialog with a message, mostly about the connection. `closed` is called when it has closed; callers try again
/// there.
struct Tips
{
    std::string text;
    int priority = 0;
    std::function<void()> closed = {};
    bool isOnTop = false; // opens immediately, above any other dialog
};
inline constexpr vz::Screen<Tips> TIPS_DIALOG{"TipsDialog"};

/// Shows received prizes, and calls the function when the player has closed the panel.
inline constexpr vz::Screen<std::vector<msg::ClientPrizeEntry>, std::function<void()>> REWARDS_PANEL{"RewardsPanel"};

/// Says that the player has too little of an item, and where to get it.
inline constexpr vz::Screen<int64_t> RES_NOT_ENOUGH_CONFIRM{"ResNotEnoughConfirm"};

/// Shows where to get an item. Takes the item and the number needed (0: any).
inline constexpr vz::Screen<int64_t, int64_t> GAIN_RESOURCE_PANEL{"GainResourcePanel"};

/// A page of rules. Empty fields are replaced by a text that says that there are none.
struct Rule
{
    std::string pageName = {};
    std::string ruleName = {};
    std::string ruleText = {};
};
inline constexpr vz::Screen<Rule> RULE_VIEW{"RuleView"};
