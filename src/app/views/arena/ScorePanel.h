/*
 * Declares the dialog in which prizes for points are claimed; its owner reports the claimed ones
 * back to it.
 */
#pragma once
#include "app/models/arena/ArenaModel.h"
#include "app/views/common/LayerDialog.h"
#include "vz/GridView.h"

namespace arena {

/// Prizes for today's points.
class ScorePanel : public LayerDialog
{
public:
    ScorePanel(ArenaModel& model, std::vector<ScoreAwardCell> cells);
    void build() override;
    /// Marks prizes as claimed, by index from 0.
    void updateRenderByIndexList(const std::vector<int64_t>& places);

private:
    bool isReached(const ScoreAwardCell& cell) const;
    bool isReady(const ScoreAwardCell& cell) const { return isReached(cell) && !cell.stats; }
    void showHeader();
    vz::Ptr<vz::Node> makeRow(const ScoreAwardCell& cell);
    void showPrizes(vz::Node& row, const ScoreAwardCell& cell);
    void addClaimButton(vz::Node& row, const ScoreAwardCell& cell);
    void updateClaimAllButton();

    ArenaModel& model_;
    // The panel's own copy, in the order of the rows; claims are recorded here.
    std::vector<ScoreAwardCell> cells_;
    vz::GridView<ScoreAwardCell>* list_ = nullptr;
    vz::Button* all_ = nullptr;
    // Stays true once a claim button has become the tutorial's target, even if that row is
    // redrawn.
    bool hasGuidePoint_ = false;
};

}
