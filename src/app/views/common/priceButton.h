#pragma once
#include "app/manager/constants/items.h"
#include "app/views/common/kit.h"

struct ButtonPrice
{
    int64_t cost = 0; // 0: free, and nothing is shown
    int64_t item = ITEM_DIAMOND_ENTRY;
    const char* icon = "ui/res_diamond";
};

/// A button with a price before its text, red while the player has too little. It can still be pressed then: `click`
/// has to check.
///
///     priceButton(*bg, {.at = {66, 36}}, text(TEXT_HIRE), {20}, kit::ButtonKind::Blue, [this] { hire(); }, 200);
vz::Button* priceButton(vz::Node& on, const vz::Place& place, const std::string& words, const ButtonPrice& price,
                        kit::ButtonKind kind, std::function<void()> click, float width);
