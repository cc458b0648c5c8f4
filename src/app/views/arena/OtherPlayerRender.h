#pragma once
#include "app/models/arena/ArenaModel.h"
#include "app/views/common/Role.h"

namespace arena {

/// An opponent's card, with one button: challenge, worship, or sweep.
class OtherPlayerRender : public vz::Node
{
public:
    static constexpr vz::Size SIZE{227, 374};

    /// The last opponent can be swept, if he ranks below the player.
    OtherPlayerRender(ArenaModel& model, const msg::ArenaOpponent& opponent, bool isLast, bool isRecommended);
    void build() override;

    void showEnterAction(int place);
    void updateAfterWorship();
    void updateAfterBuyNum();
    void playIdleOnce();
    vz::Button* button() const { return button_; }

private:
    enum class ButtonAction { Challenge, Worship, Sweep };

    int quality() const;
    void showFigure();
    void showRankAndPower();
    void showButton();
    void onButton();
    void showProfile();
    void sweep();
    int64_t sweepCount() const;

    ArenaModel& model_;
    msg::ArenaOpponent opponent_;
    ButtonAction buttonAction_ = ButtonAction::Challenge;
    bool isRecommended_;
    vz::Node* body_ = nullptr;
    Role* role_ = nullptr;
    vz::Button* button_ = nullptr;
    vz::Sprite* vitalityIcon_ = nullptr;
};

}
