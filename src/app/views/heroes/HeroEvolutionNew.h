#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace table {
class HeroUpgrade;

}

namespace heroes {

/// Raises the hero's grade. Shows the next spell that a grade brings.
class HeroEvolutionNew : public GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;

private:
    void show() override;
    void showAttributes(const table::HeroUpgrade& now, const table::HeroUpgrade* next);
    void showNextSpell();
};

}
