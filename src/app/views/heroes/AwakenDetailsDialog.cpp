/*
 * Turns the awakening tables into rows for a dialog that lists steps. Weapons are looked up by
 * their entry and other equipment by its position; both ways count levels up from 1 until the
 * table has no row. Each step found becomes a row through rowOf(), which compares its level with
 * that of the equipment. The dialog is opened through its registration at the end.
 */
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/heroes.h"
#include "app/rules/equipment.h"
#include "app/views/common/gear.h"
#include "app/views/heroes/ChoiceDialog.h"
#include "app/views/heroes/GrowthPanel.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/spells.pb.h"

namespace heroes {

namespace {

constexpr int64_t TEXT_AWAKENING = 4032;

}

/// All awakening steps of a piece of equipment; those that aren't reached yet are grey.
class AwakenDetailsDialog : public ChoiceDialog
{
public:
    // The lambda holds its own copy of the record, so the rows can be made after the caller's is
    // gone.
    explicit AwakenDetailsDialog(const msg::HeroEquipRecord& equip)
        : ChoiceDialog(text(TEXT_AWAKENING) + text(WORD_EXPLANATION), [equip] { return steps(equip); })
    {}

private:
    static std::vector<Row> steps(const msg::HeroEquipRecord& equip)
    {
        return equip.position() == WEAPON_SLOT ? weaponSteps(equip) : stepsOfOthers(equip);
    }

    /// A step of a piece of equipment. `more` stands behind its name.
    template<class Step>
    static Row rowOf(const msg::HeroEquipRecord& equip, const Step& step, const vz::Ptr<Node>& icon,
                     const std::string& more = "")
    {
        // At awaken level 3, steps 1 to 3 are reached and step 4 is grey. At level 0 all are grey,
        // since the lists start at 1.
        bool isReached = step.level() <= equip.awaken_level();
        return {.icon = icon,
                .name = text(WORD_AWAKENED_STEP, {step.level()}) + more,
                .quality = static_cast<int>(EquipItem::qualityOf(equip)),
                .words = bonusText(step.attr_class(), step.attr_base()),
                .isGray = !isReached};
    }

    /// A weapon has many steps: lists only those that raise the level of its spell.
    static std::vector<Row> weaponSteps(const msg::HeroEquipRecord& equip)
    {
        auto& tables = *app.configUtils;
        std::vector<Row> rows;
        // Levels must follow each other without a gap, since the first one missing ends the list.
        for (int64_t level = 1; auto step = tables.getWeaponAwakenConfigByEntry(equip.entry(), level); level++) {
            // Read from the table and not from the last row listed, so steps that were left out
            // count as well. Spell levels 1, 1, 2, 2, 3 give rows for steps 1, 3 and 5, if there
            // is no row for level 0.
            auto before = tables.getWeaponAwakenConfigByEntry(equip.entry(), level - 1);
            bool raisesSpell = !before || before->spell_level() < step->spell_level();
            auto spell = tables.getSpellInfoByEntry(step->spell());
            if (spell && raisesSpell)
                rows.push_back(rowOf(equip, *step, vz::make<SpellItem>(*spell, 64.f),
                                     "  " + text(WORD_NAME_AND_LEVEL, {text(spell->name()), step->spell_level()})));
        }
        return rows;
    }

    // Pieces in the same position share their steps, whatever their entry, so each row shows the
    // piece itself as its icon.
    static std::vector<Row> stepsOfOthers(const msg::HeroEquipRecord& equip)
    {
        auto& tables = *app.configUtils;
        std::vector<Row> rows;
        for (int64_t level = 1; auto step = tables.getEquipAwakenConfigByPosition(equip.position(), level); level++)
            rows.push_back(rowOf(equip, *step, vz::make<EquipItem>(equip, 64.f)));
        return rows;
    }
};
static const vz::RegisterScreen<AwakenDetailsDialog> registration{AWAKEN_DETAILS_DIALOG};
}
