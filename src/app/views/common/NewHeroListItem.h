#pragma once
#include "app/models/heroes/HeroListModel.h"
#include "app/views/common/heads.h"

/// A hero among all others: owned, to be called with soul stones, or still lacking them.
class NewHeroListItem : public vz::Node
{
public:
    static constexpr vz::Size SIZE{216, 220};

    /// `isFetter`: bonded with somebody of the main line-up.
    explicit NewHeroListItem(const HeroListModel::Entry& entry, bool isFetter = false);
    void build() override;

    const HeroListModel::Entry& entry() const { return entry_; }
    std::function<void()> onClick;
    /// After the card has been held for a moment.
    std::function<void()> onHold;
    bool touched(const vz::Touch& touch) override;

private:
    void showStones();
    void refreshDot();

    HeroListModel::Entry entry_;
    bool isFetter_;
    std::shared_ptr<HeroModel> preview_; // of who isn't there yet
    vz::Sprite* dot_ = nullptr;
    vz::Timer holding_;
};
