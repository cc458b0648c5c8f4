#include "app/config/ConfigUtils.h"
#include "app/manager/constants/fights.h"
#include "app/rules/engine.h"
#include "app/rules/fame.h"
#include "app/rules/sparks.h"
#include "message/fame.pb.h"
#include "message/spirit.pb.h"
#include "player.h"
#include "server/fights.h"
#include "server/growth.h"
#include "server/lineups.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include <gtest/gtest.h>

namespace {

/// An attribute of the first hero as the battle engine has it when the fight begins.
double fought(server::Player& role, int attribute)
{
    server::grow(role);
    auto fight = server::fightBetween(role, FIGHT_TYPE_LEVEL, LINEUP_TYPE_MAIN, role, LINEUP_TYPE_MAIN);
    logic::BattleEnvironment silent(fightRows());
    logic::Engine engine(silent);
    std::string error;
    auto battle = createBattle(engine, fight.attackers(0), fight.defenders(0), fight.options(0), error);
    if (!battle)
        throw std::runtime_error(error);
    for (auto unit : battle->team(logic::SIDE_ATTACKER).units)
        if (unit)
            return unit->Get(attribute);
    return 0;
}

auto& owned(server::Player& role)
{
    return role.state.get<msg::QueryMyselfHeroRes>();
}
msg::HeroRecord& hero(server::Player& role)
{
    return *owned(role).mutable_heroes(0);
}

template<class Classes, class Values>
Gains gains(const Classes& classes, const Values& values, double factor = 1)
{
    Gains sum;
    for (int i = 0; i < std::min(static_cast<int>(classes.size()), static_cast<int>(values.size())); i++)
        if (classes[i])
            sum[classes[i]] += values[i] * factor;
    return sum;
}

/// A soul with its first holes filled.
void soul(server::Player& role, int entry, int64_t level, int filled)
{
    auto& soul = *role.state.get<msg::QueryMyselfRes>().mutable_info(entry - 1);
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
        std::function<Gains(server::Player&)> step;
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
             auto all = gains(row->attr_class(), row->attr_base());
             auto refined = tables.getArtifactRefineByLevel(23000, 0);
             for (auto& more : {gains(refined->attr_class(), refined->attr_base()),
                                gains(refined->xattr_class(), refined->xattr_base())})
                 for (auto [kind, value] : more)
                     all[kind] += value;
             return all;
         }},
        {"a level of fame",
         [&](auto& role) {
             auto& fame = *role.state.template get<msg::FameQueryRes>().add_fames();
             fame.set_hero_entry(hero(role).entry());
             fame.set_fame_level(1);
             auto gain = nextFameGain(0);
             return Gains{{gain.kind, gain.value}};
         }},
        {"the first hole of a soul: 生命+470",
         [](auto& role) {
             return soul(role, 1, 0, 1), Gains{{1001, 470}};
         }},
        {"all holes of a soul",
         [](auto& role) {
             soul(role, 2, 0, 8);
             return Gains{{1001, 940}, {2001, 80}, {3001, 140}, {24001, .005}, {26001, .005}};
         }},
        {"a soul that has awakened once: 10% more, but not of its rates",
         [](auto& role) {
             soul(role, 2, 1, 0);
             return Gains{{1001, 1034}, {2001, 88}, {3001, 154}, {24001, .005}, {26001, .005}};
         }},
        {"a crystal",
         [](auto& role) {
             return crystal(role, 1, 0), Gains{{2001, 641}, {3001, 524}, {1001, 4200}};
         }},
        {"a crystal with stars", [](auto& role) { return gainsOf(crystal(role, 40, 4)); }},
        {"a spirit",
         [](auto& role) {
             return spirit(role, LITTLE_LIGHT, 1), Gains{{2001, 58}};
         }},
        {"a great spirit of a high level", [](auto& role) { return gainsOf(spirit(role, 2343001, 80)); }},
        {"its jewels",
         [](auto& role) {
             spirit(role, LITTLE_LIGHT, 1, {2610101, 2620101});
             return Gains{{2001, 58}, {2003, 80}, {3003, 5}};
         }},
        {"its first talent, for attackers only",
         [&](auto& role) {
             spirit(role, LITTLE_FLAME, 1, {2680501});
             auto mine = tables.getHeroInfoByEntry(hero(role).entry())->vocation_id();
             auto all = Gains{{2001, 58}, {20001, mine == 1 ? .01 : 0}};
             for (auto [kind, value] : gainsOf(owned(role).element_jewel(0)))
                 all[kind] += value;
             return all;
         }},
        {"the first level of the book, for everybody",
         [](auto& role) {
             role.give(TYPE_SPRITE, LITTLE_LIGHT + 4, 1);
             return Gains{{2001, 1000}, {3001, 500}, {1001, 5000}};
         }},
    };

    constexpr int LAST_OF_THREE_KINDS = 3, ATTRIBUTES[] = {1, 2, 3, 20, 21, 23, 24, 26, 27};
    auto& role = player.role();
    auto before = role.state.copy();
    std::map<int, double> old;
    for (int attribute : ATTRIBUTES)
        old[attribute] = fought(role, attribute);
    for (auto& [what, step] : growths) {
        SCOPED_TRACE(what);
        auto promised = step(role);
        for (int attribute : ATTRIBUTES) {
            double plain = promised[attribute * 1000 + 1], part = promised[attribute * 1000 + 2] / 10000;
            double rise = promised[attribute * 1000] + plain + promised[attribute * 1000 + 3];
            if (attribute <= LAST_OF_THREE_KINDS)
                rise += (old[attribute] + plain) * part;
            EXPECT_NEAR(fought(role, attribute) - old[attribute], rise, attribute <= LAST_OF_THREE_KINDS ? .5 : 1e-4)
                << "attribute " << attribute;
        }
        role.state = before.copy();
    }
}
