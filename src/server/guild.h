#pragma once
#include "app/rules/guild.h"
#include "message/guild.pb.h"
#include "server/Player.h"

namespace server {

/// All guilds by number, for reading. On a new server bots have founded a few.
std::map<int64_t, const save::Guild*> guilds(Server& server);
/// A guild by number, for changing; null when it doesn't exist.
save::Guild* guildById(Server& server, int64_t id);
/// Converts an older world, which kept all guilds' records of a kind in one message.
template<class All, class One>
void splitOldMessage(State& state)
{
    if (state.get<All>().guilds().empty())
        return;
    for (auto& [id, one] : *state.change<All>().mutable_guilds())
        state.change<One>(id).Swap(&one);
    state.change<All>().clear_guilds();
}

/// The player's guild, or null. For reading: it copies nothing, so it suits what runs after every request.
const save::Guild* guildToRead(Player& player);
save::Guild* guildOf(Player& player); // for changing
int64_t guildIdOf(Player& player);    // 0 without a guild
int64_t maxMembers(const save::Guild& guild);
/// 0 as long as it has no members.
int64_t leaderOf(const save::Guild& guild);
/// Whether somebody answers applications: a bot that leads the guild, or a player with that right who was online this
/// month.
bool hasApprover(Server& server, const save::Guild& guild);
/// Empty without a guild.
std::string guildNameOf(Player& player);
std::vector<std::shared_ptr<Player>> onlineMembers(Server& server, int64_t guild);
/// Those of the player's guild, but not the player. Empty without a guild.
std::vector<std::shared_ptr<Player>> otherOnlineMembers(Player& player);
/// Lets the other members' clients load open lists of members, applications and research again.
void reloadListsOfOtherMembers(Player& player);

/// Lists a player as a member, in the guild and in the player's state.
void addMember(Player& player, save::Guild& guild, GuildJob job);
/// Updates the copy of the guild's name and level and of the player's job in the player's state. True when something
/// has changed.
bool updateMembership(Player& player);

bool may(const save::Guild& guild, int64_t player, GuildRight right);
/// Adds experience, the levels that it brings, and what they unlock.
void addExperience(Server& server, save::Guild& guild, int64_t experience);
/// Writes a line into the guild's log, and notifies the members who are signed in of everything that has changed.
void logAndNotify(Server& server, save::Guild& guild, int64_t entry, const std::vector<std::string>& arguments);
/// Unlocks the research that the guild's level allows.
void unlockResearch(save::Guild& guild);
/// The guild's money, for research.
msg::GuildItem& guildMoneyOf(save::Guild& guild);

}
