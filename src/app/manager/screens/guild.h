#pragma once
#include "vz/Screens.h"

/// The guild's town; players without a guild join or found one in the second screen.
inline constexpr vz::Screen<> GUILD_VIEW{"GuildView"};
inline constexpr vz::Screen<> NO_GUILD_VIEW{"NoGuildView"};
inline constexpr vz::Screen<> GUILD_HALL_VIEW{"GuildHallView"};
inline constexpr vz::Screen<> GUILD_TECH_VIEW{"GuildTechView"};
inline constexpr vz::Screen<> GUILD_EXCHANGE_VIEW{"GuildExchangeView"};
/// Red packets: the hub, and the packets that can be opened.
inline constexpr vz::Screen<> GUILD_PACKET_VIEW{"GuildPacketView"};
inline constexpr vz::Screen<> GUILD_ROB_PACKET_VIEW{"GuildRobPacketView"};
/// Two older versions of the hall.
inline constexpr vz::Screen<> GUILD_LOBBY_VIEW{"GuildLobbyView"};
inline constexpr vz::Screen<> GUILD_MANAGER_VIEW{"GuildManagerView"};
