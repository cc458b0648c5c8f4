#pragma once
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include <span>

/// How to get to a function (a row of the table `function`). Every feature says it once, beside the screen that it
/// opens:
///
///     static const Door door{FUNCTION_SHOP, STORE_VIEW};                  // opens the screen, with what follows
///     static const Door arena{FUNCTION_ARENA, [] { ArenaModel::enter(); }}; // asks the server first, then opens
///
/// A function without a door doesn't exist for the player: `RoleBase::isOpen` is false at any level, so no icon, card,
/// task or store shows it.
class Door
{
public:
    template<class... Arguments>
    Door(int64_t function, const vz::Screen<Arguments...>& screen, const std::type_identity_t<Arguments>&... arguments)
        : Door(function, [screen, arguments...] { app.scene->pushView(screen, arguments...); })
    {}
    /// The same without arguments: the screen takes its defaults.
    template<class First, class... More>
    Door(int64_t function, const vz::Screen<First, More...>& screen)
        : Door(function, [screen] { app.scene->pushView(screen); })
    {}
    Door(int64_t function, std::function<void()> open);

    static bool has(int64_t function);
    /// Opens the function. When it is still locked a message says why, and when the operators have closed it nothing
    /// happens. False when it didn't open.
    static bool open(int64_t function);
};

/// The modes among which the player chooses in a hub, in the order of its cards; empty for any other function. The
/// hub's door, red dot and cards all follow this list.
std::span<const int64_t> modesOf(int64_t hub);

/// The function for a destination in the tables, such as "jumpToArena" or "fun_940"; 0 for an unknown one. With
/// "jumpToLevel", `extra` tells the kind of stages.
int64_t functionOf(std::string_view where, int64_t extra = 0);
inline bool canGoTo(std::string_view where, int64_t extra = 0)
{
    return Door::has(functionOf(where, extra));
}
/// Opens the destination; a message says why when it is locked. Does nothing for an unknown one.
void jumpTo(std::string_view where, int64_t extra = 0);
