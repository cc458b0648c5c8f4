#pragma once
#include "app/models/home/Door.h"
#include "vz/Log.h"

/// Leaves out the cards whose modes aren't part of the game, and puts the others into the hub's order. `Card` needs a
/// member `function`.
template<class Card>
std::vector<Card> availableCards(int64_t hub, const std::vector<Card>& cards)
{
    std::vector<Card> found;
    for (int64_t mode : modesOf(hub)) {
        auto card = std::ranges::find(cards, mode, &Card::function);
        if (card == cards.end())
            vz::logError("The hub {} has no card for the mode {}", hub, mode);
        else if (Door::has(mode))
            found.push_back(*card);
    }
    return found;
}
