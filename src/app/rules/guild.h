#pragma once
#include "message/guild.pb.h"

namespace table {
class GuildTechLevelup;
}

// Rules of guilds that client and server share.

/// From the highest to the lowest.
enum GuildJob : int64_t { LEADER = 1, VICE_LEADER, SENIOR, MEMBER };
/// A job's permissions: positions in its list.
enum GuildRight : int {
    MAY_APPROVE = 2,
    MAY_REMOVE = 4,
    MAY_WRITE = 5,
    MAY_MAIL = 6,
    MAY_APPOINT = 8,
    MAY_RESEARCH = 12
};
bool hasGuildRight(int64_t job, int right);

/// Entries of the log: rows of `guild_log`.
enum GuildLogEntry : int64_t { LOG_JOINED = 1, LOG_LEFT, LOG_APPOINTED, LOG_DONATED, LOG_LEVEL_UP, LOG_RESEARCHED };

/// The guild's money for research, from its inventory.
int64_t guildMoneyAmount(const google::protobuf::RepeatedPtrField<msg::GuildItem>& inventory);
/// The same, to be changed.
msg::GuildItem& guildMoneyOf(google::protobuf::RepeatedPtrField<msg::GuildItem>& inventory);

/// What a level of a tech costs and brings; null beyond the highest.
const table::GuildTechLevelup* guildTechRow(int64_t tech, int64_t level);
