/*
 * Checks that a hero's attributes in the battle engine follow the player's records. The tests edit
 * the records directly, then read a unit from a freshly built battle or recalculate a copy of the
 * hero's record. The largest test runs a list of upgrades: it measures the hero, applies one
 * upgrade, measures again, compares the difference with the bonus that the upgrade's step
 * returned, and rolls the change back. The other two look for passive skills in the unit and walk
 * the star table step by step.
 */
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/heroes.h"
#include "app/rules/engine.h"
#include "app/rules/fame.h"
#include "app/rules/spirit.h"
#include "message/fame.pb.h"
#include "message/spirit.pb.h"
#include "player.h"
#include "server/fights.h"
#include "server/growth.h"
#include "server/lineup.h"
#include "table/contests.pb.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "table/talents.pb.h"
#include <gtest/gtest.h>

namespace {

/// Calls `look` with the battle engine's unit of the first hero.
void withUnit(server::Player& role, const std::function<void(const logic::Unit&)>& look)
{
    // The tests change levels and equipment straight in the records, so the strength is
    // recalculated here before the fight is put together from the role.
    server::updateStrength(role);
    // The role fights itself with the same line-up on both sides, which spares the tests a second
    // player.
    auto fight = server::fightBetween(role, FIGHT_TYPE_LEVEL, LINEUP_TYPE_MAIN, role, LINEUP_TYPE_MAIN);
    logic::BattleEnvironment silent(battleResources());
    logic::Engine engine(silent);
    std::string error;
    auto battle = createBattle(engine, fight.attackers(0), fight.defenders(0), fight.options(0), error);
    if (!battle)
        throw std::runtime_error(error);
    // Empty places in the line-up are null and skipped. The first unit found ends the function, so
    // `look` runs at most once. Battle and engine are local, so a callback has to copy what it
    // needs and must not keep the reference.
    for (auto unit : battle->team(logic::SIDE_ATTACKER).units)
        if (unit)
            return look(*unit);
    // Without this, a role with an empty line-up would leave the callers' results untouched, and a
    // comparison of two empty maps would pass.
    throw std::runtime_error("no hero in the line-up");
}

constexpr int64_t ARTIFACT = 23000;
constexpr int WEAPON = 0, HAT = 1; // pieces of equipment
// The ids up to LAST_WITH_PERCENTAGE, here 1, 2 and 3, can have a percentage bonus. The others are
// rates, which are added up plainly and compared more strictly. A bonus kind is the attribute's id
// times 1000 plus the kind of bonus: 2001 is the base value of attribute 2, 2002 its percentage
// and 2003 the amount added afterwards.
constexpr int LAST_WITH_PERCENTAGE = 3, ATTRIBUTES[] = {1, 2, 3, 20, 21, 23, 24, 26, 27};

// Copies the values out of a battle that is built anew for each call, so a map taken before an
// upgrade stays as it was and can be compared with one taken after it.
std::map<int, double> unitAttributes(server::Player& role)
{
    std::map<int, double> values;
    withUnit(role, [&](auto& unit) {
        for (int attribute : ATTRIBUTES)
            values[attribute] = unit.Get(attribute);
    });
    return values;
}

auto& owned(server::Player& role)
{
    return role.state.change<msg::QueryMyselfHeroRes>();
}
// The role must own at least one hero, because the index isn't checked here.
msg::HeroRecord& hero(server::Player& role)
{
    return *owned(role).mutable_heroes(0);
}

// Pairs the columns of a table row by position, up to the end of the shorter one. A class of 0
// marks an unused column, and a class that occurs twice is added up. Classes {1001, 0, 1001} with
// values {10, 5, 3} and a factor of 2 give {1001: 26}. The factor is a level for growth values, or
// negative to take an old bonus away.
template<class Classes, class Values>
AttributeBonuses bonuses(const Classes& classes, const Values& values, double factor = 1)
{
    AttributeBonuses sum;
    for (int i = 0; i < std::min(static_cast<int>(classes.size()), static_cast<int>(values.size())); i++)
        if (classes[i])
            sum[classes[i]] += values[i] * factor;
    return sum;
}

// Adds up kinds that both sides have, where merging the maps would drop one of the values: {2001:
// 58} and {2001: 5, 3001: 1} give {2001: 63, 3001: 1}. The left side is taken by value, so neither
// operand changes.
AttributeBonuses operator+(AttributeBonuses sum, const AttributeBonuses& more)
{
    for (auto [kind, value] : more)
        sum[kind] += value;
    return sum;
}

/// The bonus for a group of pieces that have all reached the first step.
AttributeBonuses firstMastery(MasterTrack track)
{
    auto row = app.configUtils->getMasterInfo()[track][0];
    return bonuses(row.attr_class(), row.attr_value());
}

/// Equips the first hero with two artifacts. The second, which is returned, is one step behind.
msg::ArtifactRecord& addArtifacts(server::Player& role, int64_t level, int64_t refined)
{
    for (int place = 0; place < 2; place++) {
        role.give(TYPE_ARTIFACT, ARTIFACT, 1);
        // The helpers here rely on give() putting the new record at the end of the list, and pick
        // it up from there.
        auto& equipped = *owned(role).mutable_artifacts()->rbegin();
        equipped.set_hero_entry(hero(role).entry());
        equipped.set_position(place);
        // The place is subtracted, so level 5 makes artifacts of levels 5 and 4, and one more
        // level on the second completes the pair. For level 0 the limit keeps the second one from
        // getting -1.
        equipped.set_level(std::max<int64_t>(0, level - place));
        equipped.set_refine_level(std::max<int64_t>(0, refined - place));
    }
    return *owned(role).mutable_artifacts()->rbegin();
}

/// The percentage that equipped artifacts already add to an attribute's base value.
double artifactPercentage(server::Player& role, int attribute)
{
    double share = 0;
    for (auto& artifact : owned(role).artifacts()) {
        auto row = app.configUtils->getArtifactInfo(artifact.entry());
        // An artifact's bonus is its base plus its growth for every level, so the share depends on
        // the level at the time of the call.
        auto grown = bonuses(row->attr_class(), row->attr_base()) +
                     bonuses(row->attr_class(), row->attr_grow(), static_cast<double>(artifact.level()));
        // Percentages are stored in ten thousandths: 500 becomes .05. An artifact that no hero
        // wears has a hero entry of 0 and adds nothing.
        share += artifact.hero_entry() ? grown[attribute * 1000 + 2] / 10000 : 0;
    }
    return share;
}

/// Sets a soul's level and fills its first `filled` holes.
void setSoul(server::Player& role, int entry, int64_t level, int filled)
{
    constexpr int64_t LAMP_OIL = 212001;
    // Souls are numbered from 1, the list from 0.
    auto& soul = *role.state.change<msg::QueryMyselfRes>().mutable_info(entry - 1);
    soul.set_dragon_soul_level(level);
    // The remaining holes are emptied too, so the result doesn't depend on what the soul held
    // before.
    for (int hole = 0; hole < soul.hole_info_size(); hole++)
        soul.mutable_hole_info(hole)->set_item_id(hole < filled ? LAMP_OIL : 0);
}

msg::DragonCrystalRecord& addCrystal(server::Player& role, int64_t level, int64_t stars)
{
    role.give(TYPE_DRAGON_CRYSTAL, 1001, 1);
    // Only a position is set. Unlike artifacts and spirits, the crystal isn't given a hero's entry
    // here.
    auto& added = *owned(role).mutable_dragon_crystal()->rbegin();
    added.set_position(1);
    added.set_level(level);
    added.set_star_level(stars);
    return added;
}

/// Gives the first hero a spirit with these jewels.
msg::ElementSpriteRecord& addSpirit(server::Player& role, int64_t entry, int64_t level,
                                    std::vector<int64_t> jewels = {})
{
    role.give(TYPE_SPRITE, entry, 1);
    auto& equipped = *owned(role).mutable_element_sprite()->rbegin();
    equipped.set_hero_entry(hero(role).entry());
    equipped.set_level(level);
    for (int64_t jewel : jewels) {
        role.give(TYPE_ELEMENT_JEWEL, jewel, 1);
        auto& added = *owned(role).mutable_element_jewel()->rbegin();
        added.set_sprite_id(equipped.id());
        // The new jewel is already in the list, so for a role that had none the first jewel gets
        // position 1 and the second 2.
        added.set_position(owned(role).element_jewel_size());
    }
    return equipped;
}

}

/// Compares the bonus that a screen shows for an upgrade with the battle engine's values. Attributes have up to three
/// kinds of bonus: a base value, a percentage of the base values in ten thousandths, and an amount added afterwards;
/// rates have only the first and the last.
TEST(Strength, MatchesTheBonusesOnTheScreens)
{
    constexpr int64_t LITTLE_LIGHT = 2371001, LITTLE_FLAME = 2321001;
    // One case of the test. `before`, if there is one, prepares the role and runs ahead of the
    // first measurement, so its effects aren't part of the gain. `step` makes the upgrade and
    // returns the bonus that it should bring.
    struct Upgrade
    {
        const char* what;
        std::function<AttributeBonuses(server::Player&)> step;
        std::function<void(server::Player&)> before = {};
    };
    Player player;
    auto& tables = *app.configUtils;
    const std::vector<Upgrade> upgrades{
        {"a level of the hero",
         [&](auto& role) {
             auto& grown = hero(role);
             grown.set_level(grown.level() + 1);
             // The kinds of bonus come from one list for all heroes, the values from the hero's
             // row for its quality and grade. One level is worth one attr_grow.
             return bonuses(
                 tables.getHeroGrowthClass(),
                 tables
                     .getHeroUpgradeInfo(tables.getHeroQualityInfo(grown.entry(), grown.quality())->sub_entry(),
                                         grown.grade())
                     ->attr_grow());
         }},
        {"a breakthrough",
         [&](auto& role) {
             // The whole row counts as the gain, which is right for a hero that had no
             // breakthrough before.
             hero(role).set_advance_level(1);
             auto row = tables.getAdvanceByLevel(1);
             return bonuses(row->attr_class(), row->attr_value());
         }},
        {"a level of the hero's hat",
         [&](auto& role) {
             auto& hat = *hero(role).mutable_equips(HAT);
             hat.set_level(hat.level() + 1);
             auto row = tables.getEquipQualityConfig(hat.position(), hat.quality());
             return bonuses(row->attr_class(), row->attr_grow());
         }},
        {"the first refinement of the hero's weapon",
         [&](auto& role) {
             hero(role).mutable_equips(WEAPON)->set_refine_level(1);
             auto row = tables.getEquipNormalRefineConfig(WEAPON, 1);
             return bonuses(row->attr_class(), row->attr_base());
         }},
        {"an artifact",
         [&](auto& role) {
             role.give(TYPE_ARTIFACT, ARTIFACT, 1);
             owned(role).mutable_artifacts()->rbegin()->set_hero_entry(hero(role).entry());
             auto row = tables.getArtifactInfo(ARTIFACT);
             auto refined = tables.getArtifactRefineByLevel(ARTIFACT, 0);
             // Even an artifact that was never refined has a refinement row, the one for level 0,
             // whose two groups of bonuses count as well.
             return bonuses(row->attr_class(), row->attr_base()) +
                    bonuses(refined->attr_class(), refined->attr_base()) +
                    bonuses(refined->xattr_class(), refined->xattr_base());
         }},
        {"all pieces of equipment strengthened",
         [&](auto& role) {
             // The tenth level brings its own growth and also lifts the last piece to the first
             // mastery step, so both bonuses are expected at once.
             hero(role).mutable_equips(HAT)->set_level(10);
             auto row = tables.getEquipQualityConfig(HAT, hero(role).equips(HAT).quality());
             return bonuses(row->attr_class(), row->attr_grow()) + firstMastery(EQUIP_NORMAL_MASTER);
         },
         [](auto& role) {
             // All pieces but the hat start at 10 and the hat at 9, which leaves the mastery bonus
             // one level away.
             for (auto& equip : *hero(role).mutable_equips())
                 equip.set_level(equip.position() == HAT ? 9 : 10);
         }},
        {"all pieces of equipment of a better quality",
         [&](auto& role) {
             auto& hat = *hero(role).mutable_equips(HAT);
             // The old row has to be read before the quality changes, since its bonus is
             // subtracted below.
             auto old = tables.getEquipQualityConfig(HAT, hat.quality());
             hat.set_quality(20);
             auto row = tables.getEquipQualityConfig(HAT, 20);
             auto level = static_cast<double>(hat.level());
             // The new quality replaces the old one at the same level. With a base of 100 that
             // becomes 150, a growth of 10 that becomes 12, and level 5, the hat gains 150 + 60 -
             // 100 - 50 = 60. The mastery bonus comes on top because the other pieces already have
             // quality 20.
             return bonuses(row->attr_class(), row->attr_base()) + bonuses(row->attr_class(), row->attr_grow(), level) +
                    bonuses(old->attr_class(), old->attr_base(), -1) +
                    bonuses(old->attr_class(), old->attr_grow(), -level) + firstMastery(EQUIP_NORMAL_QUAILITY_MASTER);
         },
         [](auto& role) {
             for (auto& equip : *hero(role).mutable_equips())
                 if (equip.position() != HAT)
                     equip.set_quality(20);
         }},
        {"both artifacts strengthened",
         [&](auto& role) {
             // The last artifact goes from 4 to 5, which is one growth, and the pair reaches the
             // first mastery step.
             owned(role).mutable_artifacts()->rbegin()->set_level(5);
             auto row = tables.getArtifactInfo(ARTIFACT);
             return bonuses(row->attr_class(), row->attr_grow()) + firstMastery(EQUIP_SPECIAL_MASTER);
         },
         [](auto& role) { addArtifacts(role, 5, 0); }},
        {"both artifacts refined",
         [&](auto& role) {
             owned(role).mutable_artifacts()->rbegin()->set_refine_level(2);
             // Refinement rows hold totals, not gains, so going from level 1 to 2 is worth the
             // difference between the two rows.
             auto old = tables.getArtifactRefineByLevel(ARTIFACT, 1),
                  row = tables.getArtifactRefineByLevel(ARTIFACT, 2);
             return bonuses(row->attr_class(), row->attr_base()) + bonuses(old->attr_class(), old->attr_base(), -1) +
                    firstMastery(EQUIP_SPECIAL_AWAKEN_MASTER);
         },
         [](auto& role) { addArtifacts(role, 0, 2); }},
        {"a level of fame",
         [&](auto& role) {
             // The role's type is deduced in this generic lambda, so the compiler needs the word
             // `template` to read the angle bracket as the start of a type argument.
             auto& fame = *role.state.template change<msg::FameQueryRes>().add_fames();
             fame.set_hero_entry(hero(role).entry());
             fame.set_fame_level(1);
             auto gain = nextFameBonus(0);
             return AttributeBonuses{{gain.kind, gain.value}};
         }},
        {"the first hole of a soul: 生命+470",
         [](auto& role) {
             return setSoul(role, 1, 0, 1), AttributeBonuses{{1001, 470}};
         }},
        {"all holes of a soul",
         [](auto& role) {
             setSoul(role, 2, 0, 8);
             return AttributeBonuses{{1001, 940}, {2001, 80}, {3001, 140}, {24001, .005}, {26001, .005}};
         }},
        {"a soul that has awakened once: 10% more, but not of its rates",
         [](auto& role) {
             setSoul(role, 2, 1, 0);
             // The holes are empty here, yet the soul is worth what all its holes gave, raised by
             // a tenth: 940 becomes 1034, 80 becomes 88 and 140 becomes 154. The two rates stay at
             // .005.
             return AttributeBonuses{{1001, 1034}, {2001, 88}, {3001, 154}, {24001, .005}, {26001, .005}};
         }},
        {"a crystal",
         [](auto& role) {
             return addCrystal(role, 1, 0), AttributeBonuses{{2001, 641}, {3001, 524}, {1001, 4200}};
         }},
        {"a crystal with stars", [](auto& role) { return bonusesOf(addCrystal(role, 40, 4)); }},
        {"a spirit",
         [](auto& role) {
             return addSpirit(role, LITTLE_LIGHT, 1), AttributeBonuses{{2001, 58}};
         }},
        {"a great spirit of a high level", [](auto& role) { return bonusesOf(addSpirit(role, 2343001, 80)); }},
        {"a spirit's jewels",
         [](auto& role) {
             // The jewels give amounts that are added after the percentages. Attribute 2 therefore
             // rises by 58 + 80 = 138 for a hero without a percentage bonus, and attribute 3 by 5.
             addSpirit(role, LITTLE_LIGHT, 1, {2610101, 2620101});
             return AttributeBonuses{{2001, 58}, {2003, 80}, {3003, 5}};
         }},
        {"a spirit's first talent, for attackers only",
         [&](auto& role) {
             addSpirit(role, LITTLE_FLAME, 1, {2680501});
             // The talent's rate is expected for one vocation only. For other heroes the 0 makes
             // the test check that attribute 20 gains nothing from it.
             bool isAttacker = tables.getHeroInfoByEntry(hero(role).entry())->vocation_id() == ATTACK_HERO;
             return AttributeBonuses{{2001, 58}, {20001, isAttacker ? .01 : 0}} +
                    bonusesOf(owned(role).element_jewel(0));
         }},
        {"the first level of the spirits' book, for all heroes",
         [](auto& role) {
             // The spirit isn't given to a hero: owning it is enough for this bonus.
             role.give(TYPE_SPRITE, LITTLE_LIGHT + 4, 1);
             return AttributeBonuses{{2001, 1000}, {3001, 500}, {1001, 5000}};
         }},
    };

    auto& role = player.role();
    for (auto& [what, step, before] : upgrades) {
        SCOPED_TRACE(what);
        // Opened ahead of `before`, so that rolling back undoes the preparation along with the
        // upgrade and the next case starts from the same role.
        server::Transaction trial;
        if (before)
            before(role);
        auto old = unitAttributes(role);
        // Taken ahead of the step, because the step may itself add or strengthen an artifact with
        // a percentage.
        std::map<int, double> percentages;
        for (int attribute : ATTRIBUTES)
            percentages[attribute] = artifactPercentage(role, attribute);
        auto bonus = step(role);
        auto now = unitAttributes(role);
        for (int attribute : ATTRIBUTES) {
            // Kinds that the step didn't name count as 0. The percentage is turned from ten
            // thousandths into a fraction.
            double plain = bonus[attribute * 1000 + 1], part = bonus[attribute * 1000 + 2] / 10000;
            double expected = bonus[attribute * 1000] + plain + bonus[attribute * 1000 + 3];
            // A value is its base times 1 plus the percentages, so the new base gains from old and
            // new percentages, and the old base from the new one. Dividing by the old percentage
            // recovers the old base. With an old value of 1100, an old percentage of .1, a new
            // base of 50 and a new percentage of .05, the gain is 50 + 50 * .15 + 1000 * .05 =
            // 107.5, and 1050 * 1.15 is indeed 1207.5.
            if (attribute <= LAST_WITH_PERCENTAGE)
                expected +=
                    plain * (percentages[attribute] + part) + old[attribute] / (1 + percentages[attribute]) * part;
            // Rates need a margin of their own, because .5 would hide a bonus such as .005. A
            // failed expectation doesn't leave the loop, so the roll-back is still reached.
            EXPECT_NEAR(now[attribute] - old[attribute], expected, attribute <= LAST_WITH_PERCENTAGE ? .5 : 1e-4)
                << "attribute " << attribute;
        }
        trial.rollBack();
    }
}

/// Training and the highest refinement teach passive skills.
TEST(Strength, IncludesLearnedSkills)
{
    constexpr int64_t LEVEL = 6, HIGHEST = 20, LAST_RESERVE = 2400102;
    Player player;
    auto& role = player.role();
    auto& grown = hero(role);
    auto vocation = app.configUtils->getHeroInfoByEntry(grown.entry())->vocation_id();
    auto skills = app.configUtils->getTable<table::TalentSkill>();
    auto skill = std::ranges::find_if(skills, [&](auto& row) {
        return row.vocation_id() == vocation && row.quality() == grown.quality() && row.level() == LEVEL;
    });
    // Ends the test when no row fits, since the iterator is dereferenced below.
    ASSERT_NE(skill, skills.end());
    // Builds a new battle for every question, so the answer reflects the records as they are at
    // that moment.
    auto knows = [&role](int64_t spell) {
        bool isKnown = false;
        withUnit(role, [&](auto& unit) {
            isKnown = std::ranges::any_of(unit.bfspells, [spell](auto known) { return known->entry == spell; });
        });
        return isKnown;
    };
    // Asked before the training as well, so that a skill which the hero had anyway can't pass for
    // a learned one.
    EXPECT_FALSE(knows(skill->skill_id()));
    grown.mutable_talent_info()->set_talent_skill_level(LEVEL);
    EXPECT_TRUE(knows(skill->skill_id()));

    auto artifacts = app.configUtils->getTable<table::ArtifactRefine>();
    auto refined = std::ranges::find_if(artifacts, [](auto& row) { return row.spell(0) == LAST_RESERVE; });
    ASSERT_NE(refined, artifacts.end());
    role.give(TYPE_ARTIFACT, refined->artifact_entry(), 1);
    auto& equipped = *owned(role).mutable_artifacts()->rbegin();
    equipped.set_hero_entry(grown.entry());
    // Wearing the artifact isn't enough: the skill must come from its refinement.
    EXPECT_FALSE(knows(LAST_RESERVE));
    equipped.set_refine_level(HIGHEST);
    EXPECT_TRUE(knows(LAST_RESERVE));
}

/// The constellations that a hero needs for an upgrade are used up by it, with all that they have granted.
TEST(Strength, RisesWithEveryStar)
{
    constexpr int MAX_HP = 1, ATTACK = 2, DEFENCE = 3;
    Player player({.level = 100});
    msg::HeroRecord before = hero(player.role());
    // Each row is compared with the one before it, so the test relies on the table listing the
    // steps in ascending order.
    for (auto& step : app.configUtils->getTable<table::HeroStarInfo>()) {
        auto now = before;
        now.set_star(step.star());
        now.set_star_level(step.level());
        // The upgrade uses up the constellations, so the new step has to be stronger without them
        // than the previous step was with all of its own.
        now.clear_star_items();
        server::updateStrength(player.role(), now);
        for (int id : {MAX_HP, ATTACK, DEFENCE})
            EXPECT_TRUE(step.entry() == 1 || server::attribute(now, id) > server::attribute(before, id))
                << "attribute " << id << " at " << step.star() << " stars, step " << step.level();
        *now.mutable_star_items() = step.star_item();
        // Fills in this step's constellations after the comparison, which makes the hero as strong
        // as possible before the next upgrade. The row with entry 1 is exempt above, because no
        // step precedes it.
        server::updateStrength(player.role(), now);
        before = now;
    }
}
