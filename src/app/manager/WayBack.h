#pragma once
#include "vz/Screens.h"
#include <concepts>

struct FightExit;

/// Where a fight leads back to:
///
///     .back = TOWER_VIEW                    // the screen as it comes
///     .back = {MINE_VIEW, mine}             // with what it takes
///     .back = &ArenaModel::enter            // a function that opens it, or asks the server for what it needs
///
/// For a function the fight still stands, until a screen comes. When none does, or nothing is named, it is the town.
class WayBack
{
public:
    WayBack() = default;
    template<class... Arguments>
    WayBack(const vz::Screen<Arguments...>& screen) : screen(screen.name)
    {}
    template<class... Arguments>
    requires(sizeof...(Arguments) > 0)
        WayBack(const vz::Screen<Arguments...>& screen, const std::type_identity_t<Arguments>&... arguments)
        : screen(screen.name), arguments(screen.with(arguments...))
    {}
    template<std::invocable Call>
    WayBack(Call call) : open([call](const FightExit&) { call(); })
    {}
    template<std::invocable<const FightExit&> Call>
    WayBack(Call call) : open(call)
    {}

    explicit operator bool() const { return !screen.empty() || open; }

    std::string screen;
    std::any arguments;
    std::function<void(const FightExit&)> open;
};
