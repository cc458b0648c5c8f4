#pragma once
#include "app/views/arena/AwardRender.h"
#include "app/views/common/LayerDialog.h"
#include "vz/GridView.h"

namespace arena {

/// One award for each rank that the player has ever reached, once.
class ArenaAwardPanel : public LayerDialog
{
public:
    ArenaAwardPanel(ArenaModel& model, const RankAwards& awards);
    void build() override;
    /// It has been claimed.
    void updateItemByEntry(int64_t entry);

private:
    vz::Ptr<AwardRender> makeCard(const RankAwardCell& cell);
    void updateAll();

    ArenaModel& model_;
    RankAwards awards_;
    vz::GridView<RankAwardCell>* list_ = nullptr;
    vz::Button* all_ = nullptr;
};

}
