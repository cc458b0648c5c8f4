#pragma once
#include "app/rules/guild.h"
#include "message/guild.pb.h"
#include "server/Player.h"

namespace server {

/// All guilds by number, to look through them. On a new server some residents have founded a few.
std::map<int64_t, const save::Guild*> guilds(Server& server);
/// One of them, to change it; none that doesn't exist.
save::Guild* guildNumber(Server& server, int64_t id);
/// An older world kept what all guilds have of a kind in one message.
template<class All, class One>
void takeApart(State& state)
{
    if (state.look<All>().guilds().empty())
        return;
    for (auto& [id, one] : *state.change<All>().mutable_guilds())
        state.change<One>(id).Swap(&one);
    state.change<All>().clear_guilds();
}

/// The guild that somebody belongs to, or none.
const save::Guild* ownGuild(Player& player);
save::Guild* guildOf(Player& player); // to change it
int64_t guildIdOf(Player& player);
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
