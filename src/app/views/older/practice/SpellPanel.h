#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace practice {

/// The hero's spells. Each can be raised a few levels above the one that the hero's grade gives it.
class SpellPanel : public heroes::GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;
    void build() override;

private:
    void show() override;
};

}
