#pragma once
#include "message/guildboss.pb.h"
#include "save/guildboss.pb.h"
#include "server/guild.h"

namespace server {

inline constexpr int64_t FIGHTS_A_DAY = 3;

/// The lion whom a guild trains on, as he stands today.
save::GuildBoss& bossOf(Server& server, const save::Guild& guild);
/// Percent of his life that is gone. The last one only goes with the last blow.
int64_t progressOf(const save::GuildBoss& boss);
/// Who is at him now, or nobody.
std::shared_ptr<Player> fighterOf(Server& server, const save::GuildBoss& boss);
/// What a member has done today.
save::GuildTraining& trainingOf(Player& player);
/// Whether somebody has struck this guild's lion today, or found something in a box of his.
bool hadShareToday(Server& server, const save::Guild& guild, int64_t player);

/// He goes into a fight with the lion; `GveFightCompletedReq` ends it.
int fightLion(Player& player, const msg::GveFightReq& request, msg::GveFightRes& reply);
/// The other members who are looking at the lion.
void forWatchers(Player& player, const save::Guild& guild, const std::function<void(Player&)>& call);

/// The same lion, as the guild's activity shows him that was there before the lessons.
void describeOfOld(Player& player, const save::GuildBoss& boss, msg::GveEnterRes& reply);
/// For the others who look at him there.
void tellOfOld(Player& player, const save::Guild& guild, const save::GuildBoss& boss);

}
