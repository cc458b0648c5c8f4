#pragma once
#include <cstdint>

inline constexpr int64_t FLIP_TICKET = 30; // item

/// A card as the server tells it.
enum CardState { CARD_DOWN, CARD_TURNED, CARD_WON };

/// What the card flip sells, by the settings.
struct FlipPrices
{
    int64_t ticket = 50, refresh = 100; // diamonds
    int64_t refreshesADay = 3;
};
FlipPrices flipPrices();
