#pragma once
#include <cstdint>

// Each group of rankings has its own numbers.

enum MainRanking : int {
    RANKING_ABILITY = 1,
    RANKING_HERO,
    RANKING_ARENA,
    RANKING_PARADISE,
    RANKING_PRACTISE, // the tournament's
    RANKING_SOCIATY,
    RANKING_TOWER,
};
/// Those that `ExtraLadderReq` asks for; the other main rankings have requests of their own.
enum ExtraRanking : int64_t { EXTRA_POWER = 1, EXTRA_GUILDS = 4, EXTRA_GOLD = 11, EXTRA_SIGNED_DAYS, EXTRA_ENERGY };
enum BountyRanking : int { RANKING_BOUNTY = 1, RANKING_BOUNTY_SOCIATY };
enum GveRanking : int { RANKING_GVE = 1, RANKING_GVE_SOCIATY };
enum GuildRanking : int { RANKING_GUILD = 1 };
enum LadderRanking : int { RANKING_LADDER_SEASON = 1, RANKING_LADDER_NORMAL, RANKING_LADDER_PRIZE };
enum ExploreRanking : int { RANKING_EXPLORE_DAMAGE = 1, RANKING_EXPLORE_SCORE };

/// What a row shows: a guild or a player.
enum RankingRow : int { RANKING_TYPE_SOCIATY = 1, RANKING_TYPE_NORMAL };
enum RankingTab : int { RANKING_CHILD_1 = 1, RANKING_CHILD_2, RANKING_CHILD_3 };

/// Which list a shared prize row belongs to.
enum PrizeList : int { ARENA_STATE = 1, GVE_CHAPTER_BOX_STATE = 2 };
