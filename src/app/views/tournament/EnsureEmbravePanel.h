#pragma once
#include "app/views/common/LayerDialog.h"
#include "app/views/common/QuantityPicker.h"
#include "app/views/tournament/match.h"

namespace tournament {

/// Asks how often the player wants to cheer for their own matches.
class EnsureEmbravePanel : public LayerDialog
{
public:
    explicit EnsureEmbravePanel(Model model);
    void build() override;

private:
    void showPrice();

    Model model_;
    bool isFinal_;
    QuantityPicker* picker_ = nullptr;
    vz::Label* gain_ = nullptr;
    vz::Ref<Node> price_;
};

}
