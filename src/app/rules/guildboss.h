#pragma once
#include <cstdint>

namespace table {
class GveInfo;
class NpcInfo;
}

// Rules of the guild boss that client and server share. The boss has stages of growing strength, one a day at most.

namespace guildboss {

/// Each stage has a box for each quarter of the boss's hp, and one for the last hit.
inline constexpr int QUARTERS = 4, LAST_HIT_BOX = QUARTERS + 1;

inline constexpr int64_t FIGHTS_A_DAY = 3; // of each member

inline constexpr int64_t FIGHT_DROP = 442002; // the drop for each fight

/// Where the guild continues tomorrow: at the furthest stage that it has reached, or one before.
enum ResetRule : int64_t { GO_ON, GO_BACK };
int64_t nextStartStage(int64_t reached, int64_t rule);

int64_t stageCount();
const table::NpcInfo* bossNpcOf(const table::GveInfo& stage);
/// The boss's full hp in a stage; 0 for a stage that doesn't exist.
int64_t healthOf(int64_t stage);
/// Whether one more fight will probably finish the boss. Then only one member fights at a time.
bool isAlmostBeaten(int64_t stage, int64_t hp);
/// The percentage of hp at which a box opens, and the pool from which it draws.
int64_t boxOpensAtPercent(const table::GveInfo& stage, int box);
int64_t boxPrizePool(const table::GveInfo& stage, int box);

struct Hours
{
    int64_t from = 0, to = 24;
};
Hours hours();
/// Whether fights can begin: also before the first hour, but not after the last.
bool isOpen(double serverTime);

}
