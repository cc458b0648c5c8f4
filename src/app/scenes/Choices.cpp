#include "app/scenes/Choices.h"
#include "vz/Restorable.h"
#include <algorithm>
#include <map>

using vz::Restorable;

using Counts = std::map<std::type_index, int>;

/// Finds everything on a screen in which something is chosen, and numbers it by type: the first TabGroup is 0, the
/// second 1, the first PageView 0 again. Calls a function with each, its type and its number. `counts` holds how many
/// of each type were found so far.
template<class Call>
static void visit(vz::Node& node, Counts& counts, const Call& call)
{
    auto restorable = dynamic_cast<Restorable*>(&node);
    bool hasChoice = restorable && restorable->choice() >= 0; // else it is still empty, and doesn't count yet
    if (hasChoice)
        call(*restorable, std::type_index(typeid(node)), counts[typeid(node)]++);
    // Drawing sorts the children by z. A new screen hasn't been drawn yet, but must give its nodes the same numbers.
    auto children = node.children();
    std::ranges::stable_sort(children, {}, [](auto& child) { return child->z; });
    for (auto& child : children)
        visit(*child, counts, call);
}

Choices::Choices(vz::Node& screen)
{
    Counts counts;
    visit(screen, counts, [this](Restorable& node, std::type_index type, int number) {
        choices_.push_back({type, number, node.choice()});
    });
}

void Choices::restore(vz::Node& screen)
{
    constexpr int TRIES = 20;
    restore(screen, TRIES);
}

/// Finds a node by its type and its number. Null if it isn't there yet.
static Restorable* findNode(vz::Node& screen, std::type_index wantedType, int wantedNumber)
{
    Restorable* found = nullptr;
    Counts counts;
    visit(screen, counts, [&](Restorable& node, std::type_index type, int number) {
        if (type == wantedType && number == wantedNumber)
            found = &node;
    });
    return found;
}

void Choices::restore(vz::Node& screen, int tries)
{
    auto find = [&](const Choice& choice) { return findNode(screen, choice.node, choice.number); };
    for (int round = 0; round < 2; round++) // a tab may fill other tabs that have already got their choice
        for (auto& choice : choices_)
            if (auto node = find(choice); node && node->choice() != choice.value)
                node->restore(choice.value);
    std::erase_if(choices_, [&](auto& choice) { return find(choice) != nullptr; }); // they are restored
    constexpr double PAUSE = .1;
    if (!choices_.empty() && tries > 0)
        screen.after(PAUSE, [rest = *this, &screen, tries]() mutable { rest.restore(screen, tries - 1); });
}
