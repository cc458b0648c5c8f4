#pragma once
#include "app/models/pagoda/ParadiseModel.h"
#include "app/views/common/LayerDialog.h"

namespace pagoda {

/// Skips all floors that were won with three stars before: first the fights' prizes, then the boxes, then the buffs.
class ThreeSweepPanel : public LayerDialog
{
public:
    explicit ThreeSweepPanel(ParadiseModel& model);
    void build() override;

private:
    void onClimbChanged(const Prizes& prizes);
    void refresh();
    void showStart();
    void showBoxes();
    void showBuffs();
    void showPrizes();

    ParadiseModel& model_;
    Prizes prizes_; // prizes of the last step
    Node* content_ = nullptr;
};

}
