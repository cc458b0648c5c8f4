#pragma once
#include "player.h"
#include "screen.h"
#include <gtest/gtest.h>

/// The first label, in drawing order, with exactly this text. Null if there is none.
inline vz::Node* firstLabel(std::string_view text)
{
    return vz::Stage::get().root->find([text](vz::Node& node) {
        auto label = dynamic_cast<vz::Label*>(&node);
        return label && label->text() == text;
    });
}

/// Taps the first of several labels or buttons with the same text, while `Player::taps` takes the topmost one.
inline Player& tapFirst(Player& player, std::string_view text)
{
    auto label = firstLabel(text);
    EXPECT_TRUE(label) << text << "\n" << player.reads();
    return label ? player.taps(*label) : player;
}

/// The color of the topmost label that contains the text: a price is red while the player can't pay it.
inline vz::Color colorOf(std::string_view text)
{
    auto label = dynamic_cast<vz::Label*>(screen::topmost(screen::shows(text)));
    return label ? label->style().color : vz::Color(0);
}
