#pragma once
#include "app/manager/App.h"
#include "app/manager/screens/guild.h"
#include "app/models/RoleBase.h"
#include "app/models/home/Door.h"

/// A door to a guild feature. Players without a guild get the list of guilds instead.
struct GuildDoor : Door
{
    GuildDoor(int64_t function, const vz::Screen<>& screen)
        : Door(function, [screen] { app.scene->pushView(app.role().isInGuild() ? screen : NO_GUILD_VIEW); })
    {}
};
