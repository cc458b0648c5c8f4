#pragma once
#include "app/models/heroes/HeroListModel.h"
#include "app/views/common/heads.h"

/// A hero's card in a list: owned, available for soul stones, or with too few of them.
class NewHeroListItem : public vz::Node
{
public:
    static constexpr vz::Size SIZE{216, 220};

    /// `isFetter`: has a bond with a hero of the main line-up.
    explicit NewHeroListItem(const HeroListModel::Entry& entry, bool isFetter = false);
    void build() override;

    const HeroListModel::Entry& entry() const { return entry_; }
    std::function<void()> onClick;
    /// Called after the card was held for a moment.
    std::function<void()> onHold;
    bool touched(const vz::Touch& touch) override;

private:
    void showStones();
    void refreshDot();

    HeroListModel::Entry entry_;
    bool hasBondWithLineup_;
    std::shared_ptr<HeroModel> preview_; // for heroes that the player doesn't have
    vz::Sprite* dot_ = nullptr;
    vz::Timer holding_;
};
