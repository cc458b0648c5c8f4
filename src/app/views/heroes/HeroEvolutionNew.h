#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace heroes {

/// The next grade, with the spell that it opens.
class HeroEvolutionNew : public GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;

private:
    void show() override;
    void showNextSpell();
};

}
