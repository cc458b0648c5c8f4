#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace table {
class SpellInfo;

}

namespace practice {

/// The hero's spells. Each can be raised a few levels above the one that the hero's grade gives it.
class SpellPanel : public heroes::GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;
    void build() override;

private:
    void show() override;
    void showSpell(int place, const table::SpellInfo& spell, float y);
    void offerPoints();
};

}
