#pragma once
#include <cstdint>
#include <functional>

namespace table {
class Function;
}

/// How far a player has come.
struct Progress
{
    int64_t level, vip, guildLevel;
    int64_t serverDays, createdDays; // both from 1
    std::function<bool(int64_t stage)> hasCleared;
};

/// What a function asks for, and whether the player has it. The client shows by it what is locked, the server refuses.
struct Conditions
{
    Conditions(const table::Function& function, const Progress& progress);

    bool level, vip, guild, stage, today, areMet;
};
