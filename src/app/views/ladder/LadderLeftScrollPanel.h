#pragma once
#include "app/models/ladder/LadderModel.h"
#include "app/views/common/LayerDialog.h"

namespace ladder {

enum class Shown { BothFighters, Opponent };
vz::Ptr<vz::Node> battleRow(const msg::RealtimeProgress& battle, vz::Size size, Shown shown);

/// The latest ladder fights: those of the best players, and the player's own.
class LadderLeftScrollPanel : public LayerDialog
{
public:
    explicit LadderLeftScrollPanel(LadderModel& model);
    void build() override;

private:
    void show(const msg::RealtimeProgressRes& reply);

    LadderModel& model_;
    vz::Ref<vz::Node> list_;
};

}
