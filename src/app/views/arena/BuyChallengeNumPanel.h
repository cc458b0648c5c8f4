#pragma once
#include "app/models/arena/ArenaModel.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/QuantityPicker.h"

namespace arena {

/// More challenges for diamonds; each costs more than the last.
class BuyChallengeNumPanel : public LayerDialog
{
public:
    /// `before`: what is said first.
    BuyChallengeNumPanel(ArenaModel& model, int64_t bought, std::string before);
    void build() override;

private:
    void offer(int64_t most);
    void showLimit();
    void showPrice();
    int64_t price() const;
    void buy();

    ArenaModel& model_;
    int64_t bought_;
    std::string before_;
    QuantityPicker* picker_ = nullptr;
    vz::Label* count_ = nullptr;
    vz::Ref<vz::Node> price_;
};

}
