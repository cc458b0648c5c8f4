#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace heroes {

/// Attributes, and potions that bring levels.
class HeroUpgradePanel : public GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;

private:
    void show() override;
    void showAttributes();
    void showPotions();
    void drink(int64_t item, int64_t most);
};

/// The next grade, with the spells that it opens.
class HeroEvolutionNew : public GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;

private:
    void show() override;
};

/// Stars, by four things that have to be laid out first.
class HeroStarUpPanel : public GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;

private:
    void show() override;
    void lay(int place, bool all);
};

/// The four pieces that every hero wears.
class HeroEquipPanel : public GrowthPanel
{
public:
    HeroEquipPanel(HeroModel& hero, int position) : GrowthPanel(hero), position_(position) {}

private:
    void show() override;
    void showPieces();

    int position_;
};

}
