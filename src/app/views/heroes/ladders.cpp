#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/events/heroes.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/texts.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/Artifact.h"
#include "app/models/heroes/SlayersModel.h"
#include "app/views/common/gear.h"
#include "app/views/heroes/ChoiceDialog.h"
#include "app/views/heroes/GrowthPanel.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/spells.pb.h"

// Lists of all steps of one way to grow: those that are still to come are grey.

namespace heroes {

namespace {

enum Text : int64_t {
    TEXT_AWAKENED = 4022,
    TEXT_GRADES = 4228,
    TEXT_STARS = 4229,
    TEXT_STAR_STEP = 4230,
    TEXT_MASTERIES = 4380,
    TEXT_SPELL_LEVELS = 48275,
    TEXT_ALL_STEPS = 990113,
    TEXT_GO = 48172,
    TEXT_SKILL = 990137,
    TEXT_MASTERY = 990147,
    TEXT_SPELL_AT = 990112,
};

template<class Classes, class Values>
std::string grants(const Classes& classes, const Values& values)
{
    std::string words;
    for (int i = 0; i < std::min(classes.size(), values.size()); i++)
        if (classes[i] && values[i] != 0)
            words += fmt::format("{} +{}  ", attributeName(classes[i] / 1000),
                                 grantText(classes[i], static_cast<double>(values[i])));
    return words;
}

vz::Ptr<vz::Node> starIcon()
{
    auto icon = vz::make<vz::Sprite>("ui/star_small_on");
    icon->size = {56, 56};
    return icon;
}

}

/// Grades that open a spell, steps of the stars, or levels of a team spell.
class CapacityDialog : public ChoiceDialog
{
public:
    enum Kind { Grades = 1, Stars = CONDITION_STAR_UP, TeamSpell = CONDITION_TEAMSPELL };

    CapacityDialog(int kind, int64_t subject)
        : ChoiceDialog(
              text(kind == Grades  ? TEXT_GRADES
                   : kind == Stars ? TEXT_STARS
                                   : TEXT_SPELL_LEVELS),
              [kind, subject] {
                  return kind == Grades ? grades(subject) : kind == Stars ? stars(subject) : levels(subject);
              },
              "")
    {}

private:
    static std::vector<Row> grades(int64_t entry)
    {
        std::vector<Row> rows;
        auto hero = app.roleModel->getHeroModeByEntry(entry);
        if (!hero)
            return rows;
        for (auto& step : app.configUtils->getHeroUpgradeByEntry(hero->qualityInfo().sub_entry())) {
            auto named = Setting(step.spell()).numbers();
            auto spell =
                named.size() > 1 ? app.configUtils->getSpellInfoByEntry(static_cast<int64_t>(named[1])) : nullptr;
            if (spell)
                rows.push_back({.icon = vz::make<SpellItem>(*spell, 64.f),
                                .name = text(TEXT_SPELL_AT, {step.grade()}) + "  " + text(spell->name()),
                                .quality = static_cast<int>(hero->quality()),
                                .words = spellText(*spell, spell->effect_des(), step.spell_level()),
                                .isDone = step.grade() > hero->grade()});
        }
        return rows;
    }
    static std::vector<Row> stars(int64_t entry)
    {
        std::vector<Row> rows;
        auto hero = app.roleModel->getHeroModeByEntry(entry);
        for (auto& step : app.configUtils->getTable<table::HeroStarInfo>())
            if (hero && step.entry() > 1)
                rows.push_back(
                    {.icon = starIcon(),
                     .name = text(TEXT_STAR_STEP, {step.star(), step.level()}),
                     .quality = static_cast<int>(hero->quality()),
                     .words = grants(step.attr_class(), step.attr_value()),
                     .isDone = std::pair(step.star(), step.level()) > std::pair(hero->star(), hero->starLevel())});
        return rows;
    }
    static std::vector<Row> levels(int64_t entry)
    {
        std::vector<Row> rows;
        auto spell = app.configUtils->getSpellInfoByEntry(entry);
        for (auto& step : app.configUtils->getSpellTeamUpgrade(entry))
            if (spell)
                rows.push_back({.icon = vz::make<SpellItem>(*spell, 64.f),
                                .name = text(TEXT_SKILL, {text(spell->name()), step.level()}),
                                .quality = 4,
                                .words = grants(step.attr_class(), step.attr_value())});
        return rows;
    }
};
static const vz::Shows<CapacityDialog> showsCapacity{CAPACITY_DIALOG};

class AwakenDetailsDialog : public ChoiceDialog
{
public:
    explicit AwakenDetailsDialog(const msg::HeroEquipRecord& equip)
        : ChoiceDialog(
              text(TEXT_ALL_STEPS), [equip] { return steps(equip); }, "")
    {}

private:
    static std::vector<Row> steps(const msg::HeroEquipRecord& equip)
    {
        std::vector<Row> rows;
        auto add = [&](auto* step, const vz::Ptr<Node>& icon, const std::string& more) {
            rows.push_back({.icon = icon,
                            .name = text(TEXT_AWAKENED, {step->level()}) + more,
                            .quality = static_cast<int>(EquipItem::qualityOf(equip)),
                            .words = grants(step->attr_class(), step->attr_base()),
                            .isDone = step->level() > equip.awaken_level()});
        };
        for (int64_t level = 1;; level++) {
            if (equip.position() > 0) {
                auto step = app.configUtils->getEquipAwakenConfigByPosition(equip.position(), level);
                if (!step)
                    return rows;
                add(step, starIcon(), "");
                continue;
            }
            // Of a weapon's many steps those count at which its spell grows.
            auto step = app.configUtils->getWeaponAwakenConfigByEntry(equip.entry(), level);
            auto before = app.configUtils->getWeaponAwakenConfigByEntry(equip.entry(), level - 1);
            if (!step)
                return rows;
            auto spell = app.configUtils->getSpellInfoByEntry(step->spell());
            if (spell && (!before || before->spell_level() < step->spell_level()))
                add(step, vz::make<SpellItem>(*spell, 64.f),
                    "  " + text(TEXT_SKILL, {text(spell->name()), step->spell_level()}));
        }
    }
};
static const vz::Shows<AwakenDetailsDialog> showsAwakening{AWAKEN_DETAILS_DIALOG};

/// What all pieces together are worth, by the weakest of them; a tap leads to that one.
class EquipMasterDialog : public ChoiceDialog
{
public:
    EquipMasterDialog(int64_t hero, std::shared_ptr<SlayersModel> model)
        : ChoiceDialog(
              text(TEXT_MASTERIES), [hero, model] { return tracks(hero); }, "")
    {}

private:
    static std::vector<Row> tracks(int64_t entry)
    {
        constexpr struct
        {
            MasterTrack track;
            int64_t name, function;
            int tab;
        } TRACKS[] = {{EQUIP_NORMAL_MASTER, 4183, FUNCTION_EQUIP_STRONG, 1},
                      {EQUIP_NORMAL_QUAILITY_MASTER, 4185, FUNCTION_EQUIP_QUAILITY, 2},
                      {EQUIP_SPECIAL_MASTER, 4184, FUNCTION_SPECIAL_EQUIP_STRONG, 2},
                      {EQUIP_SPECIAL_AWAKEN_MASTER, 4235, FUNCTION_SPECIAL_EQUIP_AWAKEN, 3}};
        std::vector<Row> rows;
        auto hero = app.roleModel->getHeroModeByEntry(entry);
        if (!hero)
            return rows;
        for (auto& [track, name, function, tab] : TRACKS) {
            if (!app.roleModel->isOpen(function))
                continue;
            bool isEquip = track == EQUIP_NORMAL_MASTER || track == EQUIP_NORMAL_QUAILITY_MASTER;
            int weakest = weakestOf(*hero, track);
            auto value = SlayersModel::groupValue(track, *hero);
            auto master = SlayersModel::getCurAndNextLevel(track, value);
            auto steps = SlayersModel::getMasterInfo(track);
            auto next = master.nextLevel ? &steps[static_cast<size_t>(master.nextLevel - 1)] : nullptr;
            auto& shown = next ? *next : *steps.last();
            vz::Ptr<Node> icon;
            if (isEquip)
                icon = vz::make<EquipItem>(*hero->getEquip(weakest), 70.f);
            else
                icon = vz::make<ArtifactItem>(hero->getArtifact(weakest), 70.f);
            rows.push_back(
                {.icon = icon,
                 .name = fmt::format("{}  {}", text(name), master.curLevel),
                 .quality = 4,
                 .words = text(TEXT_MASTERY,
                               {value, next && next->arg_size() ? static_cast<int64_t>(next->arg(0)) : value}) +
                          "  " + grants(shown.attr_class(), shown.attr_value()),
                 .action = text(TEXT_GO),
                 .act = [isEquip, weakest, tab = tab] {
                     app.events.dispatch(isEquip ? EQUIP_ITEM_CLICK : ARTIFACT_ITEM_CLICK, {weakest, tab});
                 }});
        }
        return rows;
    }
    static int weakestOf(const HeroModel& hero, MasterTrack track)
    {
        int weakest = 0;
        int64_t least = INT64_MAX;
        bool isEquip = track == EQUIP_NORMAL_MASTER || track == EQUIP_NORMAL_QUAILITY_MASTER;
        for (int position = 0; position < (isEquip ? 4 : 2); position++) {
            int64_t value = 0;
            if (auto equip = isEquip ? hero.getEquip(position) : nullptr)
                value = track == EQUIP_NORMAL_MASTER ? equip->level() : equip->quality();
            else if (auto artifact = isEquip ? nullptr : hero.getArtifact(position))
                value = track == EQUIP_SPECIAL_MASTER ? artifact->record.level() : artifact->record.refine_level();
            if (value < least) {
                least = value;
                weakest = position;
            }
        }
        return weakest;
    }
};
static const vz::Shows<EquipMasterDialog> showsMasteries{EQUIP_MASTER_DIALOG};

}
