#pragma once
#include "app/views/common/LayerDialog.h"
#include "app/views/tournament/match.h"

namespace tournament {

/// The player's bets in this tournament, and what they have brought.
class MyChipInPanel : public LayerDialog
{
public:
    MyChipInPanel(Model model, msg::MatchStakes stakes);
    void build() override;

private:
    vz::Ptr<Node> cellOf(const msg::MatchStakes::Stake& stake);

    Model model_;
    std::vector<msg::MatchStakes::Stake> stakes_;
};

}
