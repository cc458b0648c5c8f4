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
    explicit AwakenDetailsDialog(const msg::HeroEquipRecord& equip)
        : ChoiceDialog(
              text(TEXT_AWAKENING) + text(WORD_EXPLANATION), [equip] { return steps(equip); }, "")
    {}

private:
    static std::vector<Row> steps(const msg::HeroEquipRecord& equip)
    {
        std::vector<Row> rows;
        auto add = [&](auto* step, const vz::Ptr<Node>& icon, const std::string& more) {
            rows.push_back({.icon = icon,
                            .name = text(WORD_AWAKENED_STEP, {step->level()}) + more,
                            .quality = static_cast<int>(EquipItem::qualityOf(equip)),
                            .words = bonusText(step->attr_class(), step->attr_base()),
                            .isGray = step->level() > equip.awaken_level()}); // not reached yet
        };
        for (int64_t level = 1;; level++) {
            if (equip.position() != WEAPON_SLOT) {
                auto step = app.configUtils->getEquipAwakenConfigByPosition(equip.position(), level);
                if (!step)
                    return rows;
                add(step, vz::make<EquipItem>(equip, 64.f), "");
                continue;
            }
            // A weapon has many steps: list only those that raise the level of its spell.
            auto step = app.configUtils->getWeaponAwakenConfigByEntry(equip.entry(), level);
            auto before = app.configUtils->getWeaponAwakenConfigByEntry(equip.entry(), level - 1);
            if (!step)
                return rows;
            auto spell = app.configUtils->getSpellInfoByEntry(step->spell());
            if (spell && (!before || before->spell_level() < step->spell_level()))
                add(step, vz::make<SpellItem>(*spell, 64.f),
                    "  " + text(WORD_NAME_AND_LEVEL, {text(spell->name()), step->spell_level()}));
        }
    }
};
static const vz::RegisterScreen<AwakenDetailsDialog> registration{AWAKEN_DETAILS_DIALOG};
}
