#pragma once
#include <cstdint>
#include <deque>

// The guild war, as both sides know it.

/// Its fights, beside those of `FightType`.
inline constexpr int FIGHT_TYPE_GVG = 65548;
/// On the days of the score match nobody is challenged before.
inline constexpr int64_t WAR_OPENS = 9 * 3600; // seconds of the day

enum class WarState : int64_t { OffSeason, ScoreMatch, Preparation, Knockout };

/// Who of a guild still stands in a knockout match; the first one fights. Nobody holds the field alone.
template<class Fighter>
struct WarRow
{
    std::deque<Fighter> standing;
    int wins = 0; // of the first one, in a row

    void lose()
    {
        standing.pop_front();
        wins = 0;
    }

    /// After the third one he steps back behind the others.
    void win()
    {
        if (++wins < 3)
            return;
        standing.push_back(std::move(standing.front()));
        lose();
    }
};
