#pragma once
#include "app/models/arena/ArenaModel.h"
#include "app/views/common/Role.h"

namespace arena {

/// One opponent on his card, with the one thing that the player can do with him: challenge him, honour him, or beat him
/// as often as is left today.
class OtherPlayerRender : public vz::Node
{
public:
    static constexpr vz::Size SIZE{227, 374};

    /// `lastRank`: who stands there can be beaten without a fight. `isBest`: whom one would choose.
    OtherPlayerRender(ArenaModel& model, const msg::ArenaOpponent& opponent, int64_t lastRank, bool isBest);
    void build() override;

    void showEnterAction(int place);
    void updateAfterWorship();
    void updateAfterBuyNum();
    void stir();
    vz::Button* button() const { return button_; }

private:
    enum class Deed { Challenge, Worship, Sweep };

    int quality() const;
    void showFigure();
    void showRank();
    void showButton();
    void act();
    void showCard();
    void sweep();
    int64_t sweepCount() const;

    ArenaModel& model_;
    msg::ArenaOpponent opponent_;
    Deed deed_ = Deed::Challenge;
    bool isBest_;
    vz::Node* body_ = nullptr;
    Role* role_ = nullptr;
    vz::Button* button_ = nullptr;
    vz::Sprite* heart_ = nullptr;
};

}
