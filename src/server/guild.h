#pragma once
#include "app/rules/guild.h"
#include "message/guild.pb.h"
#include "server/Player.h"

namespace server {

/// All guilds. On a new server some residents have founded a few.
google::protobuf::Map<int64_t, save::Guild>& guilds(Server& server);
/// The guild that somebody belongs to, or none.
save::Guild* guildOf(Player& player);
int64_t guildOf(Server& server, int64_t player);
int64_t mostMembers(const save::Guild& guild);
/// 0 as long as it has no members.
int64_t leaderOf(const save::Guild& guild);
/// Nothing without a guild.
std::string guildNameOf(Player& player);

/// Puts what the player knows of his guild right: its name and level, his job. True when something else stood there.
bool belong(Player& player);

bool may(const save::Guild& guild, int64_t player, GuildRight right);
/// Brings the levels that it fills, with what they open.
void learn(Server& server, save::Guild& guild, int64_t experience);
/// Writes a line in its log, and tells the members who are here of whatever has changed.
void note(Server& server, save::Guild& guild, int64_t entry, const std::vector<std::string>& arguments);
/// What its research allows at its level.
void openResearch(save::Guild& guild);
/// The guild's own, for research.
msg::GuildItem& moneyOf(save::Guild& guild);

}
