#pragma once
#include <cstdint>

// What screen and server both know of a guild's jobs.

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
