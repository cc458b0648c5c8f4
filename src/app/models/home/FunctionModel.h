#pragma once
#include "table/functions.pb.h"
#include <vector>

/// Where the functions stand on the home screen: values of `pos_type`.
enum HomePlace : int64_t {
    HOME_LEFT = 1,
    HOME_BAR_LEFT = 3,
    HOME_ACTIVITIES = 4,
    HOME_BAR_RIGHT = 5,
    HOME_LEFT_SECOND = 7,
    HOME_CORNER = 8,
    HOME_RIGHT = 10,
};

namespace FunctionModel {

/// The functions in one place, or in a panel (by the panel's own entry), sorted. Leaves out those that the operators
/// have closed and those without a door.
std::vector<const table::Function*> getConfigsWithType(int64_t place);
/// Whether a card announces the function when the player unlocks it.
bool isAnnounced(const table::Function& function);
/// Whether not even a grey icon stands for the function now: refunds that were paid, and one of the two rankings.
bool isHidden(int64_t function);
}
