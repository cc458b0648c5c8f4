#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace heroes {

/// The name of an equipment's quality. The code 31 is the first step within the third quality.
std::string qualityText(int64_t code);

/// One of the hero's four pieces of equipment: level, quality, awakening and refinement.
class HeroEquipPanel : public GrowthPanel
{
public:
    enum Tab { Strengthen = 1, Quality, Awaken, Refine };

    HeroEquipPanel(int64_t hero, SlayersModel& model, int position, Tab tab)
        : GrowthPanel(hero, model), position_(position), tab_(tab)
    {}

    void build() override;

private:
    void show() override;
    void showPiece(const msg::HeroEquipRecord& equip);
    void showStrengthening(const msg::HeroEquipRecord& equip);
    void showLevelBonuses(const msg::HeroEquipRecord& equip, bool canRise);
    void showStrengthenButtons(bool isPossible);
    void showQuality(const msg::HeroEquipRecord& equip);
    void showAwakening(const msg::HeroEquipRecord& equip);
    template<class Row>
    void showAwakening(const msg::HeroEquipRecord& equip, const Row* now, const Row* next);
    /// Asks whether to undo the last awakening, which returns its costs.
    void confirmUndoAwakening(const msg::HeroEquipDownStarQueryRes& refund);
    void showRefining(const msg::HeroEquipRecord& equip);
    void showRefiningMaterials(const msg::HeroEquipRecord& equip);
    /// Uses as much of this material as the next level needs; without any, shows where to get it.
    void refineEquip(const msg::HeroEquipRecord& equip, int64_t material);
    /// Returns false when the player needs a higher level, and shows which.
    bool checkPlayerLevel(int64_t level);

    int position_;
    Tab tab_;
};

}
