#pragma once
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include <span>

/// The way to a function, said once, beside the screen that it opens:
///
///     static const Door door{FUNCTION_SHOP, STORE_VIEW};                  // opens the screen, with what follows
///     static const Door arena{FUNCTION_ARENA, [] { ArenaModel::enter(); }}; // asks the server first, then opens
///
/// What has no door doesn't exist for the player: `RoleBase::isOpen` denies it whatever his level, so there is no
/// icon, no card, no task that asks for it and no store for its money.
class Door
{
public:
    template<class... Arguments>
    Door(int64_t function, const vz::Screen<Arguments...>& screen, const std::type_identity_t<Arguments>&... arguments)
        : Door(function, [screen, arguments...] { app.scene->pushView(screen, arguments...); })
    {}
    /// As it comes when nothing is said about it.
    template<class First, class... More>
    Door(int64_t function, const vz::Screen<First, More...>& screen)
        : Door(function, [screen] { app.scene->pushView(screen); })
    {}
    Door(int64_t function, std::function<void()> open);

    static bool has(int64_t function);
    /// Tells what is still locked, else goes there, unless the operators have closed it. False when it didn't.
    static bool open(int64_t function);
};

/// The modes behind a hub, in the order of its cards; none behind anything else. The hub's door, its dot and its cards
/// all follow this list.
std::span<const int64_t> modesOf(int64_t hub);

/// The function that the tables mean by "jumpToArena", "fun_940" and so on, with the detail that stands beside it; 0
/// for "0" and everything unknown.
int64_t functionOf(std::string_view where, int64_t extra = 0);
/// Whether such a word leads anywhere.
inline bool leads(std::string_view where, int64_t extra = 0)
{
    return Door::has(functionOf(where, extra));
}
/// Goes there, or tells why not. Nothing happens when it leads nowhere.
void jumpTo(std::string_view where, int64_t extra = 0);
