#pragma once
#include "app/manager/events/recruit.h"
#include "app/views/common/kit.h"
#include "app/views/recruit/RecruitRewardItem.h"

namespace recruit {

/// Shows the results of a draw, card by card, and introduces each hero. Used by all screens with draws.
class RecruitRewardsPanel : public vz::Node
{
public:
    struct Options
    {
        GachaShowData showData;
        int64_t costItem = 0; // of another draw of the same kind
        int64_t cost = 0;
        std::function<void()> drawAgain;
        std::string hideKnownCardsKey = {}; // key for "don't show known heroes' cards again today"; empty: always shown
    };
    explicit RecruitRewardsPanel(Options options);
    void build() override;
    /// A tap speeds up the cards.
    bool touched(const vz::Touch&) override;

    vz::Button* backBtn() const { return backBtn_; }
    vz::Node* firstCard() const { return cards_.front(); }

private:
    void reveal(size_t index);
    void onRevealed(size_t index);
    void onAllRevealed();
    void showHero(int64_t entry, std::function<void()> then);
    void showButtons();
    void showCheckBox();
    void showRepeatButton();

    Options options_;
    std::vector<RecruitRewardItem*> cards_;
    vz::Button* backBtn_ = nullptr;
    vz::Node* repeatButton_ = nullptr;
    bool isSpedUp_ = false;
};

}
