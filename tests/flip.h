#pragma once
#include "app/views/flip/RightCardsPanel.h"
#include "player.h"
#include "save/flip.pb.h"
#include "vz/Clock.h"
#include "vz/Stage.h"

// At the cards, by what the server knows of them.

inline const save::CardFlip& gameOf(Player& player)
{
    return player.role().state.change<save::CardFlip>();
}

/// The place of a card that lies down, from 1: the other one of a pair, or one that is no pair with it.
inline int otherThan(Player& player, int position, bool isPair)
{
    auto& cards = gameOf(player).cards();
    for (int i = 0; i < cards.size(); i++)
        if (i != position - 1 && !cards[i].state() && (cards[i].prize() == cards[position - 1].prize()) == isPair)
            return i + 1;
    return 0;
}

inline int firstDown(Player& player)
{
    auto& cards = gameOf(player).cards();
    return static_cast<int>(std::ranges::find(cards, 0, &save::CardFlip::Card::state) - cards.begin()) + 1;
}

inline vz::Node& cardAt(int position)
{
    auto board = vz::Stage::get().root->find([](vz::Node& node) { return dynamic_cast<RightCardsPanel*>(&node); });
    return *board->children().at(static_cast<size_t>(position - 1));
}

inline Player& turns(Player& player, int position)
{
    return player.taps(cardAt(position)).waits(2);
}

inline Player& turnsPair(Player& player)
{
    int first = firstDown(player), second = otherThan(player, first, true);
    turns(player, first);
    return turns(player, second);
}
