#pragma once
#include "vz/Screens.h"

/// A guild's town; who has none chooses or founds one.
inline constexpr vz::Screen<> GUILD_VIEW{"GuildView"};
inline constexpr vz::Screen<> NO_GUILD_VIEW{"NoGuildView"};
inline constexpr vz::Screen<> GUILD_HALL_VIEW{"GuildHallView"};
inline constexpr vz::Screen<> GUILD_TECH_VIEW{"GuildTechView"};
inline constexpr vz::Screen<> GUILD_EXCHANGE_VIEW{"GuildExchangeView"};
/// Red packets: the hub, and those to grab.
inline constexpr vz::Screen<> GUILD_PACKET_VIEW{"GuildPacketView"};
inline constexpr vz::Screen<> GUILD_ROB_PACKET_VIEW{"GuildRobPacketView"};
/// The hall as it once was, and the same in another dress.
inline constexpr vz::Screen<> GUILD_LOBBY_VIEW{"GuildLobbyView"};
inline constexpr vz::Screen<> GUILD_MANAGER_VIEW{"GuildManagerView"};
