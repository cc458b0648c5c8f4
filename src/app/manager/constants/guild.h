#pragma once

/// Places in a job's list of permissions.
inline constexpr int GUILD_PERMISSION[] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12};
/// The leader's permissions in the older lobby
inline constexpr int PERMISSIONS[] = {1, 2, 3, 4, 5};

/// A player who is removed from the guild while on one of these screens is sent to the town.
inline constexpr const char* guildViews[] = {
    "GuildView",           "GuildHallView",   "GuildLobbyView",   "GuildManagerView",
    "GuildTechView",       "GuildGVEView",    "GuildGVGView",     "GveView",
    "GuildExchangeView",   "GuildPacketView", "GuildWelfareView", "GuildRobPacketView",
    "GuildGivePacketView", "BountyView",
};

enum RedPacketClass : int { GUILD_WELFARE_CLASS = 1, GUILD_RED_PACKET_CLASS = 2 };
enum RedPacketScreen : int { GUILD_PACKET_WELFARE = 1, GUILD_PACKET_GIVE, GUILD_PACKET_ROB };
