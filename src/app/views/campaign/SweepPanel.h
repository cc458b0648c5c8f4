#pragma once
#include "app/manager/events/campaign.h"
#include "app/manager/screens/campaign.h"
#include "app/models/campaign/Stage.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/LayerDialog.h"

namespace campaign {

/// The results of sweeps, with a button to sweep again.
class SweepPanel : public LayerDialog
{
public:
    SweepPanel(const Stage& stage, const LevelViewParam& open);
    void build() override;

    /// Adds the results that the server has sent. `isComplete`: the player has enough of the wanted item.
    void sweepAgain(const StageSweep& sweep, bool isComplete);

private:
    void addRow(const std::string& title, const Prizes& prizes);
    void showRepeatButtons();

    Stage stage_;
    const LevelViewParam& open_;
    int times_ = 0;
    float height_ = 0; // of all rows
    vz::ScrollView* list_ = nullptr;
    vz::Node* rows_ = nullptr; // from the top of the list downwards
    vz::Node* footer_ = nullptr;
    vz::Label* notice_ = nullptr;
};

}
