#pragma once
#include "app/manager/screens/explore.h"
#include "app/views/explore/boss.h"

namespace explore {

/// After a defeat by a boss that the player has found, offers to share it with friends.
void offerToShare(const std::shared_ptr<ExploreModel>& model, const ExploreReturn& back, const Boss& boss);

/// Calls `go` for the next exploration. If many bosses are still waiting, asks the player first, and calls `stay` after
/// a no.
void remindOfBosses(const ExploreModel& model, std::function<void()> go, std::function<void()> stay);

}
