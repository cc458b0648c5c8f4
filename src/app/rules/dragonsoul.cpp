#include "app/rules/dragonsoul.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "table/dragonsoul.pb.h"

/// Attribute classes from here on are rates, such as the chance of a critical hit.
static constexpr int64_t FIRST_RATE = 10000;

std::optional<int> nextHole(const msg::DragonSoulRecord& soul)
{
    auto row = tables().getDragonSoulInfoByLevel(soul.entry(), soul.dragon_soul_level());
    for (int i = 0; row && i < std::min(row->cost_item_id_size(), soul.hole_info_size()); i++)
        if (row->cost_item_id(i) && !soul.hole_info(i).item_id())
            return i;
    return {};
}

AttributeBonuses bonusesOf(const msg::DragonSoulRecord& soul)
{
    AttributeBonuses bonuses;
    auto awakened = tables().getDragonSoulUpgradeInfoByLevel(soul.entry(), soul.dragon_soul_level());
    auto holes = tables().getDragonSoulInfoByLevel(soul.entry(), soul.dragon_soul_level());
    if (!awakened || !holes)
        return bonuses;
    addBonuses(bonuses, awakened->attr_class(), awakened->attr_val());
    double raise = 1 + awakened->all_upgrade_percent(); // the column has fractions, in spite of its name
    int holesInRow = std::min(holes->attr_class_size(), holes->attr_effect_val_size());
    for (auto& hole : soul.hole_info()) {
        bool isFilled = hole.item_id() != 0, isInRow = hole.pos() >= 0 && hole.pos() < holesInRow;
        if (!isFilled || !isInRow)
            continue;
        auto place = static_cast<int>(hole.pos());
        int64_t kind = holes->attr_class(place);
        bool isRate = kind >= FIRST_RATE;
        bonuses[kind] += holes->attr_effect_val(place) * (isRate ? 1 : raise);
    }
    return bonuses;
}

AttributeBonuses bonusesOf(const msg::DragonCrystalRecord& crystal)
{
    AttributeBonuses bonuses;
    if (auto level = tables().getDragonCrystalLevelUpInfoByEntry(crystal.entry(), crystal.level()))
        addBonuses(bonuses, level->attr_class(), level->attr_effect());
    if (auto star = tables().getDragonCrystalStarUpInfoByEntry(crystal.entry(), crystal.star_level())) {
        addBonuses(bonuses, star->attr_class(), star->attr_base());
        addBonuses(bonuses, star->attr_class(), star->attr_grow(), static_cast<double>(crystal.level()));
    }
    return bonuses;
}

CrystalHoles crystalHoles(int64_t playerLevel)
{
    CrystalHoles holes;
    // Pairs of a hole's number and the level that opens it.
    for (auto& step : tables().getVariable("DRAGON_CRYSTAL_LOCK_LEVEL").pairs()) {
        if (step.size() < 2)
            continue;
        auto hole = static_cast<int64_t>(step[0]), neededLevel = static_cast<int64_t>(step[1]);
        bool isFirstClosed = hole > holes.open && !holes.nextLevel;
        if (neededLevel <= playerLevel)
            holes.open = hole;
        else if (isFirstClosed)
            holes.nextLevel = neededLevel;
    }
    return holes;
}

int64_t experienceRoom(const msg::DragonCrystalRecord& crystal, int64_t playerLevel)
{
    int64_t room = 0;
    for (int64_t level = crystal.level();; level++) {
        auto now = tables().getDragonCrystalLevelUpInfoByEntry(crystal.entry(), level);
        auto next = tables().getDragonCrystalLevelUpInfoByEntry(crystal.entry(), level + 1);
        if (!now || !next || next->required_player_level() > playerLevel)
            return std::max<int64_t>(0, room - crystal.level_exp());
        room += now->need_exp();
    }
}

void addExperience(msg::DragonCrystalRecord& crystal, int64_t experience)
{
    experience += crystal.level_exp();
    for (;;) {
        auto now = tables().getDragonCrystalLevelUpInfoByEntry(crystal.entry(), crystal.level());
        auto next = tables().getDragonCrystalLevelUpInfoByEntry(crystal.entry(), crystal.level() + 1);
        if (!now || !next || experience < now->need_exp())
            break;
        experience -= now->need_exp();
        crystal.set_level(crystal.level() + 1);
    }
    crystal.set_level_exp(experience);
}

int64_t starFeedings(const msg::DragonCrystalRecord& crystal, int64_t food)
{
    constexpr int64_t MAX_AT_ONCE = 10;
    auto star = tables().getDragonCrystalStarUpInfoByEntry(crystal.entry(), crystal.star_level());
    if (!star || star->add_exp() <= 0 || star->level_up_item_num() <= 0)
        return 0;
    int64_t missing = star->exp() - crystal.star_exp();
    int64_t needed = (missing + star->add_exp() - 1) / star->add_exp(); // rounded up
    int64_t possible = food / star->level_up_item_num();
    return std::min({MAX_AT_ONCE, needed, possible});
}
