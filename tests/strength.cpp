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

/// The first hero as the battle engine has him when the fight begins.
void asFought(server::Player& role, const std::function<void(const logic::Unit&)>& look)
{
    server::updateStrength(role);
    auto fight = server::fightBetween(role, FIGHT_TYPE_LEVEL, LINEUP_TYPE_MAIN, role, LINEUP_TYPE_MAIN);
    logic::BattleEnvironment silent(battleResources());
    logic::Engine engine(silent);
    std::string error;
    auto battle = createBattle(engine, fight.attackers(0), fight.defenders(0), fight.options(0), error);
    if (!battle)
        throw std::runtime_error(error);
    for (auto unit : battle->team(logic::SIDE_ATTACKER).units)
        if (unit)
            return look(*unit);
    throw std::runtime_error("nobody fights");
}

constexpr int LAST_OF_THREE_KINDS = 3, ATTRIBUTES[] = {1, 2, 3, 20, 21, 23, 24, 26, 27};

std::map<int, double> fought(server::Player& role)
{
    std::map<int, double> values;
    asFought(role, [&](auto& unit) {
        for (int attribute : ATTRIBUTES)
            values[attribute] = unit.Get(attribute);
    });
    return values;
}

auto& owned(server::Player& role)
{
    return role.state.change<msg::QueryMyselfHeroRes>();
}
msg::HeroRecord& hero(server::Player& role)
{
    return *owned(role).mutable_heroes(0);
}

template<class Classes, class Values>
AttributeBonuses gains(const Classes& classes, const Values& values, double factor = 1)
{
    AttributeBonuses sum;
    for (int i = 0; i < std::min(static_cast<int>(classes.size()), static_cast<int>(values.size())); i++)
        if (classes[i])
            sum[classes[i]] += values[i] * factor;
    return sum;
}

AttributeBonuses operator+(AttributeBonuses sum, const AttributeBonuses& more)
{
    for (auto [kind, value] : more)
        sum[kind] += value;
    return sum;
}

/// What a group of pieces brings together when all of them have reached the first step.
AttributeBonuses firstMastery(MasterTrack track)
{
    auto row = app.configUtils->getMasterInfo()[track][0];
    return gains(row.attr_class(), row.attr_value());
}

/// Two artifacts on the first hero, of which the second lags one step behind.
msg::ArtifactRecord& lagging(server::Player& role, int64_t level, int64_t refined)
{
    for (int place = 0; place < 2; place++) {
        role.give(TYPE_ARTIFACT, 23000, 1);
        auto& worn = *owned(role).mutable_artifacts()->rbegin();
        worn.set_hero_entry(hero(role).entry());
        worn.set_position(place);
        worn.set_level(std::max<int64_t>(0, level - place));
        worn.set_refine_level(std::max<int64_t>(0, refined - place));
    }
    return *owned(role).mutable_artifacts()->rbegin();
}

/// The part of the plain amounts that artifacts add to an attribute already.
double shareOf(server::Player& role, int attribute)
{
    double share = 0;
    for (auto& artifact : owned(role).artifacts()) {
        auto row = app.configUtils->getArtifactInfo(artifact.entry());
        auto grown = gains(row->attr_class(), row->attr_base()) +
                     gains(row->attr_class(), row->attr_grow(), static_cast<double>(artifact.level()));
        share += artifact.hero_entry() ? grown[attribute * 1000 + 2] / 10000 : 0;
    }
    return share;
}

/// A soul with its first holes filled.
void soul(server::Player& role, int entry, int64_t level, int filled)
{
    auto& soul = *role.state.change<msg::QueryMyselfRes>().mutable_info(entry - 1);
    soul.set_dragon_soul_level(level);
    for (int hole = 0; hole < soul.hole_info_size(); hole++)
        soul.mutable_hole_info(hole)->set_item_id(hole < filled ? 212001 : 0);
}

msg::DragonCrystalRecord& crystal(server::Player& role, int64_t level, int64_t stars)
{
    role.give(TYPE_DRAGON_CRYSTAL, 1001, 1);
    auto& made = *owned(role).mutable_dragon_crystal()->rbegin();
    made.set_position(1);
    made.set_level(level);
    made.set_star_level(stars);
    return made;
}

/// On the first hero, with such jewels.
msg::ElementSpriteRecord& spirit(server::Player& role, int64_t entry, int64_t level, std::vector<int64_t> jewels = {})
{
    role.give(TYPE_SPRITE, entry, 1);
    auto& worn = *owned(role).mutable_element_sprite()->rbegin();
    worn.set_hero_entry(hero(role).entry());
    worn.set_level(level);
    for (int64_t jewel : jewels) {
        role.give(TYPE_ELEMENT_JEWEL, jewel, 1);
        auto& made = *owned(role).mutable_element_jewel()->rbegin();
        made.set_sprite_id(worn.id());
        made.set_position(owned(role).element_jewel_size());
    }
    return worn;
}

}

/// What a screen says that a step gives, and what the engine makes of it. Attributes come in kinds: a plain amount, a
/// part of the plain amounts in ten thousandths, and an amount on top; rates have only the first and the last.
TEST(Strength, IsFoughtWithAsTheScreensPromise)
{
    constexpr int64_t LITTLE_LIGHT = 2371001, LITTLE_FLAME = 2321001;
    struct Growth
    {
        const char* what;
        std::function<AttributeBonuses(server::Player&)> step;
        std::function<void(server::Player&)> before = {};
    };
    Player player;
    auto& tables = *app.configUtils;
    const std::vector<Growth> growths{
        {"a level of the hero",
         [&](auto& role) {
             auto& grown = hero(role);
             grown.set_level(grown.level() + 1);
             return gains(tables.getHeroGrowthClass(),
                          tables
                              .getHeroUpgradeInfo(
                                  tables.getHeroQualityInfo(grown.entry(), grown.quality())->sub_entry(), grown.grade())
                              ->attr_grow());
         }},
        {"a breakthrough",
         [&](auto& role) {
             hero(role).set_advance_level(1);
             auto row = tables.getAdvanceByLevel(1);
             return gains(row->attr_class(), row->attr_value());
         }},
        {"a level of his hat",
         [&](auto& role) {
             auto& hat = *hero(role).mutable_equips(1);
             hat.set_level(hat.level() + 1);
             auto row = tables.getEquipQualityConfig(hat.position(), hat.quality());
             return gains(row->attr_class(), row->attr_grow());
         }},
        {"the first polish of his weapon",
         [&](auto& role) {
             hero(role).mutable_equips(0)->set_refine_level(1);
             auto row = tables.getEquipNormalRefineConfig(0, 1);
             return gains(row->attr_class(), row->attr_base());
         }},
        {"an artifact",
         [&](auto& role) {
             role.give(TYPE_ARTIFACT, 23000, 1);
             owned(role).mutable_artifacts()->rbegin()->set_hero_entry(hero(role).entry());
             auto row = tables.getArtifactInfo(23000);
             auto refined = tables.getArtifactRefineByLevel(23000, 0);
             return gains(row->attr_class(), row->attr_base()) + gains(refined->attr_class(), refined->attr_base()) +
                    gains(refined->xattr_class(), refined->xattr_base());
         }},
        {"all his pieces strengthened",
         [&](auto& role) {
             hero(role).mutable_equips(1)->set_level(10);
             auto row = tables.getEquipQualityConfig(1, hero(role).equips(1).quality());
             return gains(row->attr_class(), row->attr_grow()) + firstMastery(EQUIP_NORMAL_MASTER);
         },
         [](auto& role) {
             for (auto& equip : *hero(role).mutable_equips())
                 equip.set_level(equip.position() == 1 ? 9 : 10);
         }},
        {"all his pieces of a better quality",
         [&](auto& role) {
             auto& hat = *hero(role).mutable_equips(1);
             auto old = tables.getEquipQualityConfig(1, hat.quality());
             hat.set_quality(20);
             auto row = tables.getEquipQualityConfig(1, 20);
             auto level = static_cast<double>(hat.level());
             return gains(row->attr_class(), row->attr_base()) + gains(row->attr_class(), row->attr_grow(), level) +
                    gains(old->attr_class(), old->attr_base(), -1) +
                    gains(old->attr_class(), old->attr_grow(), -level) + firstMastery(EQUIP_NORMAL_QUAILITY_MASTER);
         },
         [](auto& role) {
             for (auto& equip : *hero(role).mutable_equips())
                 if (equip.position() != 1)
                     equip.set_quality(20);
         }},
        {"both artifacts strengthened",
         [&](auto& role) {
             owned(role).mutable_artifacts()->rbegin()->set_level(5);
             auto row = tables.getArtifactInfo(23000);
             return gains(row->attr_class(), row->attr_grow()) + firstMastery(EQUIP_SPECIAL_MASTER);
         },
         [](auto& role) { lagging(role, 5, 0); }},
        {"both artifacts refined",
         [&](auto& role) {
             owned(role).mutable_artifacts()->rbegin()->set_refine_level(2);
             auto old = tables.getArtifactRefineByLevel(23000, 1), row = tables.getArtifactRefineByLevel(23000, 2);
             return gains(row->attr_class(), row->attr_base()) + gains(old->attr_class(), old->attr_base(), -1) +
                    firstMastery(EQUIP_SPECIAL_AWAKEN_MASTER);
         },
         [](auto& role) { lagging(role, 0, 2); }},
        {"a level of fame",
         [&](auto& role) {
             auto& fame = *role.state.template change<msg::FameQueryRes>().add_fames();
             fame.set_hero_entry(hero(role).entry());
             fame.set_fame_level(1);
             auto gain = nextFameBonus(0);
             return AttributeBonuses{{gain.kind, gain.value}};
         }},
        {"the first hole of a soul: 生命+470",
         [](auto& role) {
             return soul(role, 1, 0, 1), AttributeBonuses{{1001, 470}};
         }},
        {"all holes of a soul",
         [](auto& role) {
             soul(role, 2, 0, 8);
             return AttributeBonuses{{1001, 940}, {2001, 80}, {3001, 140}, {24001, .005}, {26001, .005}};
         }},
        {"a soul that has awakened once: 10% more, but not of its rates",
         [](auto& role) {
             soul(role, 2, 1, 0);
             return AttributeBonuses{{1001, 1034}, {2001, 88}, {3001, 154}, {24001, .005}, {26001, .005}};
         }},
        {"a crystal",
         [](auto& role) {
             return crystal(role, 1, 0), AttributeBonuses{{2001, 641}, {3001, 524}, {1001, 4200}};
         }},
        {"a crystal with stars", [](auto& role) { return bonusesOf(crystal(role, 40, 4)); }},
        {"a spirit",
         [](auto& role) {
             return spirit(role, LITTLE_LIGHT, 1), AttributeBonuses{{2001, 58}};
         }},
        {"a great spirit of a high level", [](auto& role) { return bonusesOf(spirit(role, 2343001, 80)); }},
        {"its jewels",
         [](auto& role) {
             spirit(role, LITTLE_LIGHT, 1, {2610101, 2620101});
             return AttributeBonuses{{2001, 58}, {2003, 80}, {3003, 5}};
         }},
        {"its first talent, for attackers only",
         [&](auto& role) {
             spirit(role, LITTLE_FLAME, 1, {2680501});
             auto mine = tables.getHeroInfoByEntry(hero(role).entry())->vocation_id();
             return AttributeBonuses{{2001, 58}, {20001, mine == 1 ? .01 : 0}} +
                    bonusesOf(owned(role).element_jewel(0));
         }},
        {"the first level of the book, for everybody",
         [](auto& role) {
             role.give(TYPE_SPRITE, LITTLE_LIGHT + 4, 1);
             return AttributeBonuses{{2001, 1000}, {3001, 500}, {1001, 5000}};
         }},
    };

    auto& role = player.role();
    for (auto& [what, step, before] : growths) {
        SCOPED_TRACE(what);
        server::Transaction trial;
        if (before)
            before(role);
        auto old = fought(role);
        std::map<int, double> shares;
        for (int attribute : ATTRIBUTES)
            shares[attribute] = shareOf(role, attribute);
        auto promised = step(role);
        auto now = fought(role);
        for (int attribute : ATTRIBUTES) {
            double plain = promised[attribute * 1000 + 1], part = promised[attribute * 1000 + 2] / 10000;
            double rise = promised[attribute * 1000] + plain + promised[attribute * 1000 + 3];
            if (attribute <= LAST_OF_THREE_KINDS)
                rise += plain * (shares[attribute] + part) + old[attribute] / (1 + shares[attribute]) * part;
            EXPECT_NEAR(now[attribute] - old[attribute], rise, attribute <= LAST_OF_THREE_KINDS ? .5 : 1e-4)
                << "attribute " << attribute;
        }
        trial.rollBack();
    }
}

/// Training and the highest refinement teach skills that work from the start of a fight.
TEST(Strength, LearnedSkillsAreFoughtWith)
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
    ASSERT_NE(skill, skills.end());
    auto knows = [&role](int64_t spell) {
        bool isKnown = false;
        asFought(role, [&](auto& unit) {
            isKnown = std::ranges::any_of(unit.bfspells, [spell](auto known) { return known->entry == spell; });
        });
        return isKnown;
    };
    EXPECT_FALSE(knows(skill->skill_id()));
    grown.mutable_talent_info()->set_talent_skill_level(LEVEL);
    EXPECT_TRUE(knows(skill->skill_id()));

    auto artifacts = app.configUtils->getTable<table::ArtifactRefine>();
    auto refined = std::ranges::find_if(artifacts, [](auto& row) { return row.spell(0) == LAST_RESERVE; });
    ASSERT_NE(refined, artifacts.end());
    role.give(TYPE_ARTIFACT, refined->artifact_entry(), 1);
    auto& worn = *owned(role).mutable_artifacts()->rbegin();
    worn.set_hero_entry(grown.entry());
    EXPECT_FALSE(knows(LAST_RESERVE));
    worn.set_refine_level(HIGHEST);
    EXPECT_TRUE(knows(LAST_RESERVE));
}
