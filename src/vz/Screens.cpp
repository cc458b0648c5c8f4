#include "vz/Screens.h"
#include "vz/Log.h"

namespace vz {

namespace {

auto& makers()
{
    static std::map<std::string, Screens::Make, std::less<>> makers;
    return makers;
}

}

void Screens::add(const char* name, Make make)
{
    if (!makers().emplace(name, std::move(make)).second)
        logError("Two screens are called {}", name);
}

Ptr<Node> Screens::make(std::string_view name, const std::any& arguments)
{
    auto found = makers().find(name);
    auto made = found == makers().end() ? nullptr : found->second(arguments);
    if (!made)
        logError("The screen {} can't be made", name);
    return made;
}

bool Screens::has(std::string_view name)
{
    return makers().contains(name);
}

std::vector<std::string> Screens::names()
{
    std::vector<std::string> names;
    for (auto& [name, make] : makers())
        names.push_back(name);
    return names;
}

}
