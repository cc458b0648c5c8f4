#pragma once
#include "app/models/ladder/LadderModel.h"
#include "app/views/common/LayerDialog.h"

namespace ladder {

/// One battle in a line: with both fighters, or only the other one.
vz::Ptr<vz::Node> battleRow(const msg::RealtimeProgress& battle, vz::Size size, bool isOfBoth);

/// Battles on the ladder: the best players', and the player's own.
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
