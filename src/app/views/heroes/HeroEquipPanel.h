#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace heroes {

/// The name of an equipment's quality: 31 is the first step within the third.
std::string qualityText(int64_t code);

/// One of the four pieces that every hero wears: stronger for gold, better and awake for what it takes, and polished.
class HeroEquipPanel : public GrowthPanel
{
public:
    enum Tab { Strengthen = 1, Quality, Awaken, Refine };

    HeroEquipPanel(int64_t hero, SlayersModel& model, int position, Tab tab)
        : GrowthPanel(hero, model), position_(position), tab_(tab)
    {}

private:
    void show() override;
    void showPiece(const msg::HeroEquipRecord& equip);
    void showStrengthening(const msg::HeroEquipRecord& equip);
    void showQuality(const msg::HeroEquipRecord& equip);
    void showAwakening(const msg::HeroEquipRecord& equip);
    template<class Row>
    void showAwakening(const msg::HeroEquipRecord& equip, const Row* now, const Row* next);
    /// Gives back what the last awakening took.
    void askToForget(const msg::HeroEquipRecord& equip, const Costs& costs);
    void showRefining(const msg::HeroEquipRecord& equip);
    /// As much of the grit as is missing to the next level.
    void polish(const msg::HeroEquipRecord& equip, int64_t grit);
    /// False, with the reason on the card, while the player is too young.
    bool isOld(int64_t playerLevel);

    int position_;
    Tab tab_;
};

}
