#pragma once
#include "app/views/common/kit.h"

/// A rank: a shield for the first three, a number for all others, a dash for 0.
vz::Node* showRank(vz::Node& on, const vz::Place& place, int64_t rank, float size = 56);
