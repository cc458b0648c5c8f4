#pragma once
#include "app/models/heroes/HeroListModel.h"
#include "app/views/common/heads.h"

/// A hero among all others: owned, to be called with soul stones, or still lacking them.
class NewHeroListItem : public vz::Node
{
public:
    static constexpr vz::Size SIZE{216, 220};

    explicit NewHeroListItem(const HeroListModel::Entry& entry);
    void build() override;

    std::function<void()> onClick;

private:
    void showStones();
    void showTag(int64_t words, const char* picture, float y);

    HeroListModel::Entry entry_;
    std::shared_ptr<HeroModel> preview_; // of who isn't there yet
};
