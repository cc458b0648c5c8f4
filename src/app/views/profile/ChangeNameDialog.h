#pragma once
#include "app/models/profile/PlayerModel.h"
#include "app/views/common/ConfirmDialog.h"
#include "vz/TextField.h"

namespace profile {

/// Changes the player's name.
class ChangeNameDialog : public BaseConfirmDialog
{
public:
    explicit ChangeNameDialog(PlayerModel& model);
    void build() override;

private:
    void addNameField();
    void addOkButton(int64_t cost);
    void showCost(int64_t cost);
    void confirm();

    PlayerModel& model_;
    vz::TextField* name_ = nullptr;
};

}
