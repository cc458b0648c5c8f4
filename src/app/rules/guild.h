#pragma once
#include "message/guild.pb.h"

namespace table {
class GuildTechLevelup;
}

// What screen and server both know of a guild.

enum GuildJob : int64_t { LEADER = 1, VICE_LEADER, SENIOR, MEMBER };
/// What a job may do: places in its list of rights.
enum GuildRight : int {
    MAY_APPROVE = 2,
    MAY_REMOVE = 4,
    MAY_WRITE = 5,
    MAY_MAIL = 6,
    MAY_APPOINT = 8,
    MAY_RESEARCH = 12
};
bool mayJob(int64_t job, int right);

/// The guild's own money, for research, among its things.
int64_t moneyIn(const google::protobuf::RepeatedPtrField<msg::GuildItem>& inventory);
/// To change it.
msg::GuildItem& moneyOf(google::protobuf::RepeatedPtrField<msg::GuildItem>& inventory);

/// What an art needs for that level, and brings; none past the highest.
const table::GuildTechLevelup* stepOf(int64_t art, int64_t level);
