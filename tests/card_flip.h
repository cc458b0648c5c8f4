#pragma once
#include "app/views/flip/RightCardsPanel.h"
#include "player.h"
#include "save/flip.pb.h"
#include "vz/Clock.h"
#include "vz/Stage.h"

// Helpers for the card game, which use the server's knowledge of the hidden cards.

inline const save::CardFlip& cardGame(Player& player)
{
    return player.role().state.change<save::CardFlip>();
}

/// The position (from 1) of another hidden card: the one with the same prize, or one with another prize.
inline int findHiddenCard(Player& player, int position, bool isSamePrize)
{
    auto& cards = cardGame(player).cards();
    for (int i = 0; i < cards.size(); i++)
        if (i != position - 1 && !cards[i].state() && (cards[i].prize() == cards[position - 1].prize()) == isSamePrize)
            return i + 1;
    return 0;
}

inline int firstHiddenCard(Player& player)
{
    auto& cards = cardGame(player).cards();
    return static_cast<int>(std::ranges::find(cards, 0, &save::CardFlip::Card::state) - cards.begin()) + 1;
}

inline vz::Node& cardNodeAt(int position)
{
    auto board = vz::Stage::get().root->find([](vz::Node& node) { return dynamic_cast<RightCardsPanel*>(&node); });
    return *board->children().at(static_cast<size_t>(position - 1));
}

inline Player& flips(Player& player, int position)
{
    return player.taps(cardNodeAt(position)).waits(2);
}

inline Player& flipsPair(Player& player)
{
    int first = firstHiddenCard(player), second = findHiddenCard(player, first, true);
    flips(player, first);
    return flips(player, second);
}
