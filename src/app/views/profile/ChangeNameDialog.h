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
    void confirm();
    void showCost();

    PlayerModel& model_;
    vz::TextField* name_ = nullptr;
};

}
