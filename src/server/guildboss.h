#pragma once
#include "message/guildboss.pb.h"
#include "save/guildboss.pb.h"
#include "server/guild.h"

namespace server {

/// The guild's boss, a lion, as of today. Begins its first stage or its new day, if that is due.
save::GuildBoss& bossOf(Server& server, const save::Guild& guild);
/// For a guild that is deleted. Its last members get by mail what they haven't taken from the boxes.
void removeBoss(Server& server, int64_t guild);
/// How much of its health is gone, in percent; 100 only when it is beaten.
int64_t progressOf(const save::GuildBoss& boss);
/// The player who fights it now, or null.
std::shared_ptr<Player> fighterOf(Server& server, const save::GuildBoss& boss);
/// What a member has done today.
save::GuildTraining& trainingOf(Player& player);
/// Whether the player has fought this guild's boss today, or taken something from its boxes.
bool tookPartToday(Server& server, const save::Guild& guild, int64_t player);

/// Begins a fight against the boss; `GveFightCompletedReq` ends it.
int beginBossFight(Player& player, const msg::GveFightReq& request, msg::GveFightRes& reply);
/// Calls the function for the other members who have the boss on their screen.
void forEachOtherWatcher(Player& player, const save::Guild& guild, const std::function<void(Player&)>& call);

/// The same boss for the older screen of the guild's activity.
void describeForOlderScreen(Player& player, const save::GuildBoss& boss, msg::GveEnterRes& reply);
void notifyOlderScreens(Player& player, const save::Guild& guild, const save::GuildBoss& boss);

}
