#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace heroes {

/// One of the four pieces that every hero wears: stronger for gold, better and awake for what it takes.
/// The name of an equipment's quality: 31 is the first step within the third.
std::string qualityText(int64_t code);

class HeroEquipPanel : public GrowthPanel
{
public:
    enum Tab { Strengthen = 1, Quality, Awaken };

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
    /// False, with the reason on the card, while the player is too young.
    bool isOld(int64_t playerLevel);

    int position_;
    Tab tab_;
};

}
