#pragma once
#include "app/views/common/kit.h"
#include "vz/Button.h"
#include "vz/Label.h"

/// Makes a button yellow or blue, with the outlines of its texts.
inline void setYellow(vz::Button& button, bool isYellow)
{
    constexpr float SMALL = 60;
    if (button.size.h < SMALL)
        button.setPicture(isYellow ? "ui/btn_small_yellow" : "ui/btn_small");
    else
        button.setPicture(isYellow ? "ui/btn_yellow" : "ui/btn_blue");
    auto outline = style::YELLOW_BUTTON.outlineColor, former = style::BLUE_BUTTON.outlineColor;
    if (!isYellow)
        std::swap(outline, former);
    button.find([&](vz::Node& node) {
        auto label = dynamic_cast<vz::Label*>(&node);
        if (label && label->style().outlineColor == former) {
            auto changed = label->style();
            changed.outlineColor = outline;
            label->setStyle(changed);
        }
        return false; // goes on to the next
    });
}
