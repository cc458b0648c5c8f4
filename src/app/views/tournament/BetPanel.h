#pragma once
#include "app/views/common/LayerDialog.h"
#include "app/views/tournament/match.h"

namespace tournament {

/// Lets the player bet on one side of a match.
class BetPanel : public LayerDialog
{
public:
    BetPanel(Model model, const msg::PlayoffMatch& match);
    void build() override;

private:
    void showSide(Side side);
    int64_t betsInRound() const { return model_->getBetNumByMatchIndex(match_.match_index()); }

    Model model_;
    msg::PlayoffMatch match_;
};

}
