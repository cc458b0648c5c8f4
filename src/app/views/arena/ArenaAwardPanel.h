#pragma once
#include "app/views/arena/AwardRender.h"
#include "app/views/common/LayerDialog.h"
#include "vz/GridView.h"

namespace arena {

/// Prizes for ranks: each can be claimed once, when the player has reached it for the first time.
class ArenaAwardPanel : public LayerDialog
{
public:
    ArenaAwardPanel(ArenaModel& model, const RankPrizes& prizes);
    void build() override;
    /// Marks a prize as claimed.
    void updateItemByEntry(int64_t entry);

private:
    void showHead();
    void showList();
    void teachClaiming();
    msg::RankAwardFriendInfo friendsWhoReached(const RankAwardCell& cell) const;
    vz::Ptr<AwardRender> makeCard(const RankAwardCell& cell);
    void updateClaimAllButton();

    ArenaModel& model_;
    RankPrizes prizes_;
    vz::GridView<RankAwardCell>* list_ = nullptr;
    vz::Button* all_ = nullptr;
};

}
