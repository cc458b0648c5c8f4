#pragma once
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"

// Rules of a player's name and looks that client and server share.

inline constexpr int64_t DEFAULT_FRAME = 10000; // everybody has it

/// The model that stands for a player who hasn't chosen one: the first of the hero on the avatar.
constexpr int64_t defaultModelOf(int64_t avatar)
{
    return avatar * 100 + 1;
}

/// A mobile number has ten digits and begins with 09; a landline number has eight and begins with 5, 6, 8 or 9.
inline bool isPhone(std::string_view number)
{
    bool hasOnlyDigits = std::ranges::all_of(number, [](char c) { return c >= '0' && c <= '9'; });
    bool isMobile = number.size() == 10 && number.starts_with("09");
    bool isLandline = number.size() == 8 && std::string_view("5689").find(number[0]) != std::string_view::npos;
    return hasOnlyDigits && (isMobile || isLandline);
}

/// The price in diamonds of the next change of a player's name, after `changes` earlier ones.
inline int64_t priceOfName(int64_t changes)
{
    enum { PRICE, LAST_CHANGE }; // a price, and the last change that it is for
    for (auto& step : tables().getVariable("CHANGE_NICKNAME_COST").pairs())
        if (step.size() == 2 && static_cast<double>(changes) < step[LAST_CHANGE])
            return static_cast<int64_t>(step[PRICE]);
    return 0; // nobody gets here: the last price is for up to 999 changes
}
