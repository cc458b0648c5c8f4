#pragma once
#include "app/models/pagoda/ParadiseModel.h"
#include "app/views/common/LayerDialog.h"

namespace pagoda {

/// Special offers at the end of a climb.
class BoxDetailPanel : public LayerDialog
{
public:
    explicit BoxDetailPanel(ParadiseModel& model);
    void build() override;

private:
    void refresh();
    void showBox(const msg::PagodaSuperBox& box, float x);

    ParadiseModel& model_;
    Node* content_ = nullptr;
};

}
