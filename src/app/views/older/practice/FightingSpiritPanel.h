#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace table {
class MagicInfo;

}

namespace practice {

/// The hero's magic: four parts, unlocked one after another and upgraded with items.
class FightingSpiritPanel : public heroes::GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;

private:
    void show() override;
    void showMagic(const table::MagicInfo& row, int64_t level);
    void feed(int64_t item);

    int place_ = 0;
};

}
