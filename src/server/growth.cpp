#include "server/growth.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/heroes.h"
#include "app/models/logic/constants.h"
#include "app/rules/dragonsoul.h"
#include "app/rules/engine.h"
#include "app/rules/equipment.h"
#include "app/rules/friendships.h"
#include "server/fame.h"
#include "server/fights.h"
#include "server/lineup.h"
#include "server/practice.h"
#include "server/spirit.h"
#include "table/bonds.pb.h"
#include "table/contests.pb.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/guild.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "table/spells.pb.h"
#include "table/talents.pb.h"

namespace server {

bool hasAttribute(const msg::HeroRecord& hero, int id)
{
    auto& mask = hero.fight_attr().attr_class(); // a bit for each attribute
    return size_t(id / 8) < mask.size() && mask[id / 8] >> id % 8 & 1;
}

double attribute(const msg::HeroRecord& hero, int id)
{
    if (!hasAttribute(hero, id))
        return 0;
    // The list has values only for the attributes that the hero has, in the order of their ids.
    int place = 0;
    for (int lower = 1; lower < id; lower++)
        place += hasAttribute(hero, lower);
    return place < hero.fight_attr().attr_value_size() ? hero.fight_attr().attr_value(place) : 0;
}

namespace {

constexpr int POWER_FORMULA = 1000;
constexpr int KINDS_PER_ATTRIBUTE = 1000;
constexpr int TERMS = 5; // of an attribute's formula

/// Sums bonuses by their kind: 1000 times the attribute's id, plus the place of the term in the attribute's formula to
/// which they add, such as a percentage.
class Bonuses
{
public:
    template<class Classes, class Values>
    void add(const Classes& classes, const Values& values, double factor = 1)
    {
        int size = std::min<int>(static_cast<int>(std::size(classes)), static_cast<int>(std::size(values)));
        for (int i = 0; i < size; i++)
            add(static_cast<int64_t>(classes[i]), static_cast<double>(values[i]) * factor);
    }
    void add(int64_t kind, double value)
    {
        if (kind)
            sums_[kind] += value;
    }

    void add(const AttributeBonuses& more)
    {
        for (auto [kind, value] : more)
            add(kind, value);
    }

    /// Each attribute by its own formula.
    std::map<int, double> attributes() const;

private:
    std::array<double, TERMS> termsOf(int id) const;

    std::map<int64_t, double> sums_;
};

/// The value of a formula from the tables.
double evaluate(int entry, std::span<const double> terms)
{
    static std::map<std::pair<std::string, int>, std::optional<logic::Formula>> formulas; // of each set of tables
    auto [found, isNew] = formulas.try_emplace({tableFiles().folder(), entry});
    if (isNew) {
        auto row = tables().getExpression(entry);
        found->second = row ? logic::Formula::read(row->expression()) : std::nullopt;
    }
    return found->second ? (*found->second)(terms) : 0;
}

/// The terms of an attribute's formula: for attribute 7 the sums of the kinds 7000, 7001 and so on.
std::array<double, TERMS> Bonuses::termsOf(int id) const
{
    std::array<double, TERMS> terms{};
    for (int place = 0; place < TERMS; place++)
        if (auto sum = sums_.find(id * KINDS_PER_ATTRIBUTE + place); sum != sums_.end())
            terms[place] = sum->second;
    return terms;
}

std::map<int, double> Bonuses::attributes() const
{
    std::map<int, double> attributes;
    for (auto& [kind, sum] : sums_) {
        int id = static_cast<int>(kind / KINDS_PER_ATTRIBUTE);
        bool isAttribute = id >= 1 && id <= MAX_ATTRIBUTE_ID;
        if (isAttribute && !attributes.contains(id)) // several kinds belong to the same attribute
            attributes[id] = evaluate(id, termsOf(id));
    }
    return attributes;
}

/// The hero's key in the tables of grades and spells. It depends on the quality.
int64_t growthKey(const msg::HeroRecord& hero)
{
    auto row = tables().getHeroQualityInfo(hero.entry(), hero.quality());
    return row ? row->sub_entry() : hero.entry();
}

void addStars(Bonuses& bonuses, const msg::HeroRecord& hero)
{
    auto step = tables().getHeroStarInfo(hero.star(), hero.star_level());
    if (!step)
        return;
    bonuses.add(step->attr_class(), step->attr_value());
    // The bonus of every step on the way stays.
    for (auto& row : tables().getTable<table::HeroStarInfo>())
        if (row.entry() <= step->entry())
            bonuses.add(row.bonus_attr_class(), row.bonus_attr_value());
    for (int64_t item : hero.star_items()) // those that the player has placed for the next step
        if (auto row = item ? tables().getItemAttrInfo(item) : nullptr)
            bonuses.add(row->attr_class(), row->attr_value());
}

void addEquipment(Bonuses& bonuses, const msg::HeroRecord& hero)
{
    for (auto& equip : hero.equips()) {
        if (auto row = tables().getEquipQualityConfig(equip.position(), equip.quality())) {
            bonuses.add(row->attr_class(), row->attr_base());
            bonuses.add(row->attr_class(), row->attr_grow(), static_cast<double>(equip.level()));
        }
        if (auto row = tables().getEquipNormalRefineConfig(equip.position(), equip.refine_level()))
            bonuses.add(row->attr_class(), row->attr_base());
        if (equip.awaken_level() == 0)
            continue;
        if (equip.position() == WEAPON_SLOT) { // each hero has a weapon of its own; the other pieces are alike for all
            if (auto row = tables().getWeaponAwakenConfigByEntry(equip.entry(), equip.awaken_level()))
                bonuses.add(row->attr_class(), row->attr_base());
        } else if (auto row = tables().getEquipAwakenConfigByPosition(equip.position(), equip.awaken_level())) {
            bonuses.add(row->attr_class(), row->attr_base());
        }
    }
}

/// What the artifact's refine level brings, and the small steps that have been made towards the next one.
void addRefinement(Bonuses& bonuses, const msg::ArtifactRecord& artifact)
{
    auto row = tables().getArtifactRefineByLevel(artifact.entry(), artifact.refine_level());
    if (!row)
        return;
    int64_t smallSteps = artifact.refine_part();
    bonuses.add(row->attr_class(), row->attr_base());
    bonuses.add(row->attr_class(), row->attr_micro_grow(), static_cast<double>(smallSteps));
    bonuses.add(row->xattr_class(), row->xattr_base()); // further attributes, which only the highest level brings
}

void addArtifacts(Bonuses& bonuses, Player& player, const msg::HeroRecord& hero)
{
    for (auto& artifact : player.state.get<msg::QueryMyselfHeroRes>().artifacts()) {
        auto row = artifact.hero_entry() == hero.entry() ? tables().getArtifactInfo(artifact.entry()) : nullptr;
        if (!row)
            continue;
        bonuses.add(row->attr_class(), row->attr_base());
        bonuses.add(row->attr_class(), row->attr_grow(), static_cast<double>(artifact.level()));
        addRefinement(bonuses, artifact);
        for (int64_t gem : artifact.gemstone())
            if (auto gemRow = gem ? tables().getItemAttrInfo(gem) : nullptr)
                bonuses.add(gemRow->attr_class(), gemRow->attr_value());
    }
}

/// For each track of masteries, the level of the weakest piece that the hero wears.
std::map<int64_t, int64_t> weakestPieces(Player& player, const msg::HeroRecord& hero)
{
    std::map<int64_t, int64_t> weakest;
    auto add = [&weakest](int64_t track, int64_t level) {
        auto [known, isFirst] = weakest.try_emplace(track, level);
        known->second = std::min(known->second, level);
    };
    for (auto& equip : hero.equips()) {
        add(EQUIP_NORMAL_MASTER, equip.level());
        add(EQUIP_NORMAL_QUAILITY_MASTER, equip.quality());
    }
    int worn = 0;
    for (auto& artifact : player.state.get<msg::QueryMyselfHeroRes>().artifacts())
        if (artifact.hero_entry() == hero.entry()) {
            worn++;
            add(EQUIP_SPECIAL_MASTER, artifact.level());
            add(EQUIP_SPECIAL_AWAKEN_MASTER, artifact.refine_level());
        }
    if (worn < ARTIFACT_SLOTS) // with an empty slot, artifacts bring no mastery
        for (int64_t track : {EQUIP_SPECIAL_MASTER, EQUIP_SPECIAL_AWAKEN_MASTER})
            weakest.erase(track);
    return weakest;
}

/// The higher the level of the weakest piece, the more a track of masteries grants.
void addMasteries(Bonuses& bonuses, Player& player, const msg::HeroRecord& hero)
{
    auto weakest = weakestPieces(player, hero);
    // By track, the highest step that the hero has reached. What it grants includes what the steps before it grant.
    std::map<int64_t, const table::MasterInfo*> highest;
    for (auto& step : tables().getTable<table::MasterInfo>()) {
        auto piece = weakest.find(step.class_());
        double neededLevel = step.arg(0);
        if (piece != weakest.end() && neededLevel <= piece->second)
            highest[step.class_()] = &step;
    }
    for (auto [track, step] : highest)
        bonuses.add(step->attr_class(), step->attr_value());
}

/// Friendships are goals of a hero, such as to wear a certain artifact. Each grants attributes once it is activated.
void addFriendships(Bonuses& bonuses, const msg::HeroRecord& hero)
{
    for (auto& row : tables().getFriendShipInfoByEntry(hero.entry()))
        if (isActive(row, hero))
            for (auto [kind, value] : bonusesOf(row))
                bonuses.add(kind, value);
}

/// Bonds connect the hero with other heroes. Players raise them level by level, and each level adds something.
void addBonds(Bonuses& bonuses, const msg::HeroRecord& hero)
{
    for (auto& bond : hero.fetters())
        for (int64_t level = 0; level < bond.level(); level++)
            if (auto row = tables().getFetterUpgradeInfo(bond.entry(), level))
                bonuses.add(row->attr_class(), row->attr_value());
}

/// The attributes that the hero has gained by training, which the messages call `talent_info`.
void addTraining(Bonuses& bonuses, const msg::HeroRecord& hero)
{
    for (auto& attribute : hero.talent_info().attr().attrs())
        bonuses.add(attribute.type(), static_cast<double>(attribute.value()));
}

/// What the player's talents and the size of the collection grant to every hero.
void addTalentsAndCollection(Bonuses& bonuses, Player& player)
{
    for (auto& talent : tables().getTable<table::TalentInfo>())
        if (talent.entry() < player.stats().last_talent_entry()) // that one is next
            bonuses.add(talent.attr_class(), talent.attr_value());
    for (auto& tier : tables().getTable<table::PokedexTotal>())
        if (tier.num() <= player.state.get<msg::QueryMyselfHeroRes>().heroes_size())
            bonuses.add(tier.attr_class(), tier.attr_value());
}

/// What the heroes in the collection grant, to every hero or to those of one vocation.
void addCollectedHeroes(Bonuses& bonuses, Player& player, const msg::HeroRecord& hero)
{
    auto info = tables().getHeroInfoByEntry(hero.entry());
    for (auto& known : tables().getPokedexHero())
        if ((!known.vocation() || (info && known.vocation() == info->vocation_id())) && player.hero(known.hero_entry()))
            bonuses.add(known.attr_class(), known.attr_value());
}

/// Players keep what they have learned in a guild when they leave it.
void addGuildTech(Bonuses& bonuses, Player& player)
{
    for (auto& tech : player.state.get<save::GuildLife>().tech())
        if (auto row = tables().row<table::GuildTechInfo>(tech.tech_entry()))
            bonuses.add(row->attr_class(), row->attr_value(), static_cast<double>(tech.level()));
}

void addTeamSpells(Bonuses& bonuses, Player& player)
{
    for (auto& spell : savedLineup(player, LINEUP_TYPE_MAIN).team_spells())
        if (auto step = tables().getSpellTeamUpgradeWithLevel(spell.entry(), spell.level()))
            bonuses.add(step->attr_class(), step->attr_value());
}

/// The old dragon's souls, and the crystals that lie in their holes.
void addDragons(Bonuses& bonuses, Player& player)
{
    for (auto& soul : player.state.get<msg::QueryMyselfRes>().info())
        bonuses.add(bonusesOf(soul));
    for (auto& crystal : player.state.get<msg::QueryMyselfHeroRes>().dragon_crystal())
        if (crystal.position())
            bonuses.add(bonusesOf(crystal));
}

Bonuses commonBonuses(Player& player)
{
    Bonuses bonuses;
    addTalentsAndCollection(bonuses, player);
    addGuildTech(bonuses, player);
    addTeamSpells(bonuses, player);
    addDragons(bonuses, player);
    bonuses.add(spiritBookBonuses(player));
    return bonuses;
}

/// The spells that the hero's grade grants replace those that it began with.
void updateSpells(msg::HeroRecord& hero)
{
    auto row = tables().getHeroSpellInfo(growthKey(hero));
    if (!row)
        return;
    auto grade = battleResources().heroUpgrade(growthKey(hero), hero.grade());
    auto pick = [](const logic::SpellPair& granted, int64_t own) { return granted.entry ? granted.entry : own; };
    static const logic::HeroUpgradeSpells none;
    auto& granted = grade ? *grade : none;
    hero.set_normal_attack_spell(pick(granted.strike, row->normal_attack_spell()));
    hero.set_aureole(pick(granted.aureole, row->aureole()));
    const logic::SpellPair slots[] = {granted.skill, granted.super, granted.aux};
    hero.clear_spells();
    for (int i = 0; i < 3; i++)
        hero.add_spells(pick(slots[i], i < row->spell_size() ? row->spell(i) : 0));
}

}

/// Writes a value into the hero's record for each attribute, and a bit that says so.
static void setAttributes(msg::HeroRecord& hero, const std::map<int, double>& attributes)
{
    std::string mask(MAX_ATTRIBUTE_ID / 8 + 1, '\0');
    auto& record = *hero.mutable_fight_attr();
    record.clear_attr_value();
    for (auto& [id, value] : attributes) {
        mask[id / 8] |= static_cast<char>(1 << id % 8);
        record.add_attr_value(value);
    }
    record.set_attr_class(mask);
}

static void addGrowth(Bonuses& bonuses, const msg::HeroRecord& hero)
{
    if (auto row = tables().getHeroUpgradeInfo(growthKey(hero), hero.grade())) {
        auto classes = tables().getHeroGrowthClass();
        bonuses.add(classes, row->attr_base());
        bonuses.add(classes, row->attr_grow(), static_cast<double>(hero.level()));
    }
    if (auto row = tables().getAdvanceByLevel(hero.advance_level()))
        bonuses.add(row->attr_class(), row->attr_value());
}

static int64_t powerWith(const std::map<int, double>& attributes)
{
    std::array<double, MAX_ATTRIBUTE_ID + 1> terms{}; // of the formula: every attribute by its id
    for (auto& [id, value] : attributes)
        terms[id] = value;
    return std::llround(evaluate(POWER_FORMULA, terms));
}

/// `bonuses` are those that all of the player's heroes have in common.
static void updateStrength(Player& player, msg::HeroRecord& hero, Bonuses bonuses)
{
    addGrowth(bonuses, hero);
    addStars(bonuses, hero);
    addEquipment(bonuses, hero);
    addArtifacts(bonuses, player, hero);
    addMasteries(bonuses, player, hero);
    addFriendships(bonuses, hero);
    addBonds(bonuses, hero);
    addTraining(bonuses, hero);
    addCollectedHeroes(bonuses, player, hero);
    bonuses.add(spiritBonuses(player, hero));
    bonuses.add(fameBonusesOf(player, hero.entry()));
    bonuses.add(practiceBonuses(player, hero.entry()));

    auto attributes = bonuses.attributes();
    setAttributes(hero, attributes);
    hero.set_ability(powerWith(attributes));
    updateSpells(hero);
}

void updateStrength(Player& player, msg::HeroRecord& hero)
{
    updateStrength(player, hero, commonBonuses(player));
}

static bool isAsStrong(const msg::HeroRecord& one, const msg::HeroRecord& other)
{
    auto& attributes = one.fight_attr();
    return one.has_fight_attr() == other.has_fight_attr() && one.ability() == other.ability() &&
           attributes.attr_class() == other.fight_attr().attr_class() &&
           std::ranges::equal(attributes.attr_value(), other.fight_attr().attr_value()) &&
           one.normal_attack_spell() == other.normal_attack_spell() && one.aureole() == other.aureole() &&
           std::ranges::equal(one.spells(), other.spells());
}

void updateStrength(Player& player)
{
    auto common = commonBonuses(player);
    auto& heroes = player.state.get<msg::QueryMyselfHeroRes>().heroes();
    for (int i = 0; i < heroes.size(); i++) {
        msg::HeroRecord hero = heroes[i];
        updateStrength(player, hero, common);
        // This runs after every request, so only heroes that have become stronger or weaker are changed.
        if (!isAsStrong(hero, heroes[i]))
            *player.state.change<msg::QueryMyselfHeroRes>().mutable_heroes(i) = std::move(hero);
    }
    if (int64_t power = powerOf(player, player.info().units()); power != player.info().ability())
        player.changeInfo().set_ability(power);
}

int64_t powerOf(Player& player, const google::protobuf::RepeatedField<int64_t>& units)
{
    int64_t power = 0;
    for (int64_t entry : units)
        if (auto hero = entry ? player.hero(entry) : nullptr)
            power += hero->ability();
    return power;
}

}
