#pragma once
#include <cstdint>

inline constexpr int64_t FLIP_TICKET = 30; // item

/// The state of a card in the server's messages.
enum CardState { CARD_DOWN, CARD_TURNED, CARD_WON };

/// Prices of the card game, from the settings, which call it "tarot". A ticket turns a card.
struct FlipPrices
{
    int64_t ticket = 50, refresh = 100; // diamonds
    int64_t refreshesADay = 3;
};
FlipPrices flipPrices();
