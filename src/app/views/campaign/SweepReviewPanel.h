#pragma once
#include "app/manager/screens/campaign.h"
#include "app/models/campaign/Stage.h"
#include "app/views/common/LayerDialog.h"

namespace campaign {

/// Asks how often a stage is to be swept.
class SweepReviewPanel : public LayerDialog
{
public:
    SweepReviewPanel(const Stage& stage, const LevelViewParam& open);
    void build() override;

    /// The number of sweeps that energy and challenges allow: at most ten, of a daily stage one.
    static int64_t maxSweeps(const Stage& stage);
    /// Sweeps a stage. If the player is looking for an item, it ends when there is enough of it.
    static void sweep(const Stage& stage, int64_t times, const LevelViewParam& open);

private:
    Stage stage_;
    const LevelViewParam& open_;
};

}
