#pragma once
#include "app/models/pagoda/ParadiseModel.h"
#include "app/views/common/LayerDialog.h"

namespace pagoda {

/// The prizes of the floor's box, with a button to open it again for diamonds.
class FloorBoxDetailPanel : public LayerDialog
{
public:
    FloorBoxDetailPanel(ParadiseModel& model, const Prizes& prizes);
    void build() override;
    void updataData(const Prizes& prizes);

private:
    void refresh();

    ParadiseModel& model_;
    Prizes prizes_;
    Node* content_ = nullptr;
};

}
