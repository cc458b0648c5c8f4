#pragma once
#include "app/manager/events/draws.h"
#include "app/views/common/kit.h"

namespace recruit {

/// What a draw has brought, card by card; every hero is welcomed. All screens with draws show their results so.
class RecruitRewardsPanel : public vz::Node
{
public:
    struct Options
    {
        GachaShowData showData;
        int64_t costItem = 0; // of another draw of the same kind
        int64_t cost = 0;
        std::function<void()> drawAgain;
        std::string silencedUnder = {}; // the key that keeps known heroes' cards away for today
    };
    explicit RecruitRewardsPanel(Options options);
    void build() override;
    /// A tap lets the cards come faster.
    bool touched(const vz::Touch&) override;

    vz::Button* backBtn() const { return backBtn_; }

private:
    void reveal(size_t index);
    void showHero(int64_t entry, std::function<void()> then);
    void showButtons();

    Options options_;
    std::vector<vz::Node*> cards_;
    vz::Button* backBtn_ = nullptr;
    vz::Node* again_ = nullptr;
    bool isHurried_ = false;
};

}
