#pragma once
#include "app/views/common/BaseView.h"
#include "app/views/recruit/RecruitRewardsPanel.h"

namespace recruit {

/// A screen with draws: a lamp is lit, then what has come is shown until the player goes back.
class DrawView : public BaseView
{
public:
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;

protected:
    /// What another draw of the same kind costs, and how it is asked for.
    struct Again
    {
        int64_t item = 0, cost = 0;
        std::function<void()> draw;
        std::string silencedUnder = {}; // where the player can ask to see no more cards of heroes today
    };
    /// The price is asked for when the cards come: the draw itself may have changed it.
    void reveal(const GachaShowData& result, std::function<Again()> again);

    /// Everything of the screen that the cards take the place of.
    virtual void showContent(bool isShown) = 0;
    virtual void rewardsAreShown(RecruitRewardsPanel&) {}

private:
    void showRewards(const GachaShowData& result, const Again& again);
    void goBack();
    void shakeView(const ViewShake& shake);

    vz::Ref<RecruitRewardsPanel> rewards_;
};

}
