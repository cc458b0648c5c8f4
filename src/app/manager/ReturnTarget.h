#pragma once
#include "vz/Screens.h"
#include <concepts>

struct FightExit;

/// The screen that opens after a fight:
///
///     .back = INFINITE_VIEW                 // a screen with its default arguments
///     .back = {MINE_VIEW, mine}             // a screen with arguments
///     .back = &ArenaModel::enter            // a function that opens it, or asks the server for what it needs
///
/// With a function, the battle screen stays until the function has opened a screen. If it opens none, or if there is no
/// way back, the town opens.
class ReturnTarget
{
public:
    ReturnTarget() = default;
    template<class... Arguments>
    ReturnTarget(const vz::Screen<Arguments...>& screen) : screen(screen.name)
    {}
    template<class... Arguments>
    requires(sizeof...(Arguments) > 0)
        ReturnTarget(const vz::Screen<Arguments...>& screen, const std::type_identity_t<Arguments>&... arguments)
        : screen(screen.name), arguments(screen.with(arguments...))
    {}
    template<std::invocable Call>
    ReturnTarget(Call call) : open([call](const FightExit&) { call(); })
    {}
    template<std::invocable<const FightExit&> Call>
    ReturnTarget(Call call) : open(call)
    {}

    explicit operator bool() const { return !screen.empty() || open; }

    std::string screen;
    std::any arguments;
    std::function<void(const FightExit&)> open;
};
