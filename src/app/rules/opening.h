#pragma once
#include <cstdint>
#include <functional>

namespace table {
class Function;
}

/// The player's progress, on which functions depend.
struct Progress
{
    int64_t level, vip, guildLevel;
    int64_t serverDays, createdDays; // both from 1
    std::function<bool(int64_t stage)> hasCleared;
};

/// Checks the conditions of a function. The client uses it to show what is locked, the server to refuse requests.
struct Conditions
{
    Conditions(const table::Function& function, const Progress& progress);

    bool level, vip, guild, stage, today, areMet;
};
