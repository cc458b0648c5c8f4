#pragma once
#include "app/views/common/kit.h"
#include "vz/Button.h"
#include "vz/Label.h"

/// Makes a button yellow or blue. Texts on it that have the outline of the other colour get that of the new one.
inline void setYellow(vz::Button& button, bool isYellow)
{
    constexpr float SMALL = 60;
    if (button.size.h < SMALL)
        button.setPicture(isYellow ? "ui/btn_small_yellow" : "ui/btn_small");
    else
        button.setPicture(isYellow ? "ui/btn_yellow" : "ui/btn_blue");
    auto& look = isYellow ? style::YELLOW_BUTTON : style::BLUE_BUTTON;
    auto& otherLook = isYellow ? style::BLUE_BUTTON : style::YELLOW_BUTTON;
    button.find([&](vz::Node& node) {
        auto label = dynamic_cast<vz::Label*>(&node);
        if (label && label->style().outlineColor == otherLook.outlineColor) {
            auto changed = label->style();
            changed.outlineColor = look.outlineColor;
            label->setStyle(changed);
        }
        return false; // goes on to the next
    });
}
