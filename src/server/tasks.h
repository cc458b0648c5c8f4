#pragma once
#include "server/Player.h"
#include <optional>

namespace server {

/// Kinds that no task has: only the wish tree, and the operators' activities.
inline constexpr int64_t ENERGY_SPENT = 1, LAMP_OIL_SPENT = 41;

/// Features say what the player has done, and tasks count it. Kinds are the `TASK_*` numbers.
void count(Player& player, int64_t kind, int64_t times = 1, int64_t argument = 0);

/// What a kind of task asks the player to be, or to have behind him, rather than to do; nothing for the other kinds.
std::optional<int64_t> reached(Player& player, int64_t kind, int64_t argument = 0);

/// Whether a row of tasks asks for that deed; most take it with any argument.
template<class Row>
bool asksFor(const Row& row, int64_t kind, int64_t argument)
{
    return row.require_type() == kind && (row.arg().empty() || row.arg(0) == 0 || row.arg(0) == argument);
}

}
