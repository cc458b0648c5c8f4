#pragma once
#include "vz/Node.h"
#include <typeindex>
#include <vector>

/// What a player has chosen on a screen: tabs and entries. A screen that is built again gets it back.
class Choices
{
public:
    explicit Choices(vz::Node& screen);

    /// Some parts of the screen only appear when the server has answered. They get their choices then.
    void restore(vz::Node& screen);

private:
    struct Choice
    {
        std::type_index node;
        int number; // among the screen's nodes of this type
        int64_t value;
    };
    void restore(vz::Node& screen, int tries);

    std::vector<Choice> choices_;
};
