#pragma once
#include "app/models/profile/PlayerModel.h"
#include "app/views/common/LayerDialog.h"

namespace profile {

/// The player's profile, its look for others, and the settings of this device.
class PlayerInfoSetPanel : public LayerDialog
{
public:
    PlayerInfoSetPanel();
    void build() override;

private:
    void moveIntoScreen();
    void showFigure();
    void showPerson();
    void showHead();
    void showName();
    void showFacts();
    void showExperience();
    void showPreferences();

    PlayerModel model_;
    vz::Node* person_ = nullptr;
    vz::Node* stage_ = nullptr;
};

}
