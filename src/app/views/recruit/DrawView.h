#pragma once
#include "app/views/common/BaseView.h"
#include "app/views/recruit/RecruitRewardsPanel.h"

namespace recruit {

/// Base of the screens with draws: a lamp is lit, then the results are shown until the player goes back.
class DrawView : public BaseView
{
public:
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;

protected:
    /// The price of another draw of the same kind, and how to request it.
    struct RepeatDraw
    {
        int64_t item = 0, cost = 0;
        std::function<void()> draw;
        std::string hideKnownCardsKey = {}; // key for "don't show known heroes' cards again today"; empty: always shown
    };
    /// Lights the lamp, then shows the prizes. `again` is called only then, since the draw may have changed the price.
    void reveal(const GachaShowData& result, std::function<RepeatDraw()> again);

    /// Shows or hides what the cards replace.
    virtual void showContent(bool isShown) = 0;
    virtual void onPrizesShown(RecruitRewardsPanel&) {}

private:
    void showRewards(const GachaShowData& result, const RepeatDraw& again);
    void goBack();
    void shakeView(const ViewShake& shake);

    vz::Ref<RecruitRewardsPanel> prizes_;
};

}
