#pragma once
#include "vz/Node.h"

namespace championship {

/// The settings with the prizes for places.
inline constexpr const char *LOCAL_PRIZES = "CHAMPIONSHIP_RANK_REWARD",
                            *GROUP_PRIZES = "CHAMPIONSHIP_GROUP_RANK_REWARD";

/// Opens the rankings of this server and of its group, with the prizes for each place.
void openTopFightRanks(vz::Node& on);

}
