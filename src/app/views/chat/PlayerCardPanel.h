#pragma once
#include "app/manager/events/chat.h"
#include "app/models/heroes/OtherHeroesModel.h"
#include "app/views/common/LayerDialog.h"

namespace chat {

/// Another player: who he is, his heroes, and what can be done together.
class PlayerCardPanel : public LayerDialog
{
public:
    explicit PlayerCardPanel(PlayerCard card);
    void build() override;

private:
    void showFacts();
    void showButtons();
    void ban();
    void compare();

    PlayerCard card_;
    OtherHeroesModel heroes_;
};

}
