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

/// Who stands on a card, where his feet are, how large and which way he looks.
struct Somebody
{
    int64_t image;
    vz::Vec2 feet;
    float zoom;
    bool looksLeft = false;
};

/// A way to fight beside the campaign, as the hubs offer it.
struct Mode
{
    int64_t function;
    const char* scene;                          // what its card shows; art/make cuts it out
    std::vector<int64_t> guides = {};           // steps of the tutorial that point at it
    std::function<std::string()> bonus = {};    // a line for the hours in which there is more to win
    std::function<std::string()> activity = {}; // what operators give more of now
    std::vector<Somebody> figures = {};         // from back to front, from the middle of the card's foot
};

/// What the player still lacks for a function, in a few words.
std::string missingFor(const table::Function& function);

}
