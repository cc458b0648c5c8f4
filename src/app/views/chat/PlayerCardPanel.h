#pragma once
#include "app/manager/events/chat.h"
#include "app/models/heroes/OtherHeroesModel.h"
#include "app/views/common/LayerDialog.h"

namespace chat {

/// Another player's card: name, heroes, and actions such as talking or a duel.
class PlayerCardPanel : public LayerDialog
{
public:
    explicit PlayerCardPanel(PlayerCard card);
    void build() override;

private:
    void showPlayer();
    void showFacts(vz::Node& card);
    void showButtons();
    void blockPlayer();
    void compare();

    PlayerCard card_;
    OtherHeroesModel heroes_;
};

}
