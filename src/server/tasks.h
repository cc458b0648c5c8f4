#pragma once
#include "server/Player.h"
#include <optional>

namespace server {

/// Kinds that only the wish tree and the operators' activities count.
inline constexpr int64_t ENERGY_SPENT = 1, LAMP_OIL_SPENT = 41;

/// Call this when the player has done something that tasks may count. Kinds are the `TASK_*` numbers.
void count(Player& player, int64_t kind, int64_t times = 1, int64_t argument = 0);

/// The player's present value for kinds of tasks that ask for a state, such as a level, instead of an action; nothing
/// for other kinds.
std::optional<int64_t> presentValue(Player& player, int64_t kind, int64_t argument = 0);

/// Whether a task counts this action; most count it with any argument.
template<class Row>
bool asksFor(const Row& row, int64_t kind, int64_t argument)
{
    return row.require_type() == kind && (row.arg().empty() || row.arg(0) == 0 || row.arg(0) == argument);
}

}
