#pragma once
#include "app/models/profile/PlayerModel.h"
#include "app/views/common/LayerDialog.h"

namespace profile {

/// Who the player is, how he looks to others, and what he has set up on this device.
class PlayerInfoSetPanel : public LayerDialog
{
public:
    PlayerInfoSetPanel();
    void build() override;

private:
    void showFigure();
    void showPerson();
    void showPreferences();

    PlayerModel model_;
    vz::Node* person_ = nullptr;
    vz::Node* stage_ = nullptr;
};

}
