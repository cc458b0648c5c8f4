#pragma once
#include "app/config/Setting.h"
#include "vz/geometry.h"
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace table {
class Function;
}

namespace modes {

constexpr bool LOOKS_LEFT = true;

/// A figure on a card.
struct CardFigure
{
    int64_t image;
    vz::Vec2 feet;
    float zoom;
    bool looksLeft = false;
};

/// A mode as the hubs show it.
struct Mode
{
    int64_t function;
    const char* scene;                          // the picture of its card; art/make cuts it out
    std::vector<int64_t> guides = {};           // steps of the tutorial that point at it
    std::function<std::string()> bonus = {};    // a text while there are more prizes than usual; empty otherwise
    std::function<std::string()> activity = {}; // a text while the operators give more of something; empty otherwise
    // From back to front; positions from the middle of the card's lower edge
    std::vector<CardFigure> figures = {};
};

/// The condition for a function that the player doesn't fulfil yet, in a few words.
std::string unlockConditions(const table::Function& function);

}
