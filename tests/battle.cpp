#include "app/models/logic/JsonWriter.h"
#include "app/models/logic/fights.h"
#include "app/models/logic/numbers.h"
#include "battle_fixture.h"

using namespace logic;
using namespace fights;

// --- random numbers

TEST(BattleRandom, TableRepeatsAfter63Draws)
{
    std::vector<double> table;
    for (int i = 0; i < 64; ++i)
        table.push_back(i * 100);
    Alogrithm source;
    ASSERT_TRUE(source.Init(table));
    for (int i = 0; i < 63; ++i)
        EXPECT_EQ(source.random(), i / 100.0);
    EXPECT_EQ(source.random(), 0);

    table.assign(64, 3);
    source.Init(table);
    EXPECT_EQ(source.Intn(10000), 2); // 3 / 10000 * 10000 lies just below 3
    EXPECT_FALSE(source.Init(std::vector<double>(63, 1)));
    EXPECT_TRUE(source.Init({}));
}

TEST(BattleRandom, CertainOutcomesUseNoRandomNumber)
{
    Alogrithm source;
    source.Init(std::vector<double>(64, 5698));
    EXPECT_TRUE(source.Happen(1));
    EXPECT_FALSE(source.Happen(0));
    EXPECT_EQ(source.position(), 0);
    EXPECT_TRUE(source.Happen(0.57)); // 5699 of the 10000 outcomes
    source.Init(std::vector<double>(64, 5699));
    EXPECT_FALSE(source.Happen(0.57));
    EXPECT_EQ(source.position(), 2);
}

// --- numbers

TEST(BattleNumbers, RoundsExactlyLikeOtherEngines)
{
    struct Case
    {
        double x, rounded, truncated;
    };
    for (const Case& c : {Case{2.5, 3, 2.5},
                          {-2.5, -3, -2.5},
                          {0.49999999999999994, 1, 0.4999},
                          {0.57, 1, 0.5699},
                          {-1.23456, -1, -1.2346},
                          {1.13, 1, 1.1299}}) {
        EXPECT_EQ(roundHalf(c.x), c.rounded) << c.x;
        EXPECT_EQ(toFourDecimals(c.x), c.truncated) << c.x;
    }
}

TEST(BattleNumbers, AppliesDamageLayersInOrder)
{
    DamageDelta hit;
    hit.base = 1000;
    hit.change(1, 0.2, 0);
    hit.change(3, 0, 50);
    EXPECT_EQ(hit.damage({}), 1250);
    hit.change(LAYER_PRODUCT, -0.5, 0);
    hit.percent = 0.3;
    EXPECT_EQ(hit.damage({}), 187.5);
    EXPECT_EQ(hit.damage({0, 40}), 12); // a scale of 0 leaves only the casting's own value
    hit.change(LAYER_PRODUCT, -1, 0);
    EXPECT_EQ(hit.damage({}), 0);
}

TEST(BattleNumbers, UndoesAttributeLayersOneByOne)
{
    Fight fight(team({{}}), team({{}}));
    Unit& unit = *fight.battle->team(SIDE_ATTACKER).at(1);
    const Layer half = unit.Update(UNIT_ATTR_ATTACK, 0, 0.5, LAYER_PRODUCT);
    const Layer twice = unit.Update(UNIT_ATTR_ATTACK, 0, 1, 0);
    unit.Update(UNIT_ATTR_ATTACK, 10, 0, 2);
    EXPECT_EQ(unit.Get(UNIT_ATTR_ATTACK), 330);
    unit.Update(UNIT_ATTR_ATTACK, 0, -0.5, half);
    EXPECT_EQ(unit.Get(UNIT_ATTR_ATTACK), 220);
    for (int i = 0; i < 200; ++i) // more often than there are layers below that one
        unit.Update(UNIT_ATTR_ATTACK, 0, 0.5, unit.Update(UNIT_ATTR_ATTACK, 0, 0.5, LAYER_PRODUCT));
    EXPECT_EQ(unit.Get(UNIT_ATTR_ATTACK), 220);
    unit.Update(UNIT_ATTR_ATTACK, 0, 0, twice);
    EXPECT_EQ(unit.Get(UNIT_ATTR_ATTACK), 110);

    // The share of hp survives a new maximum.
    unit.Set(UNIT_ATTR_HP, 333);
    unit.Update(UNIT_ATTR_MAX_HP, 500, 0, 1);
    EXPECT_EQ(unit.Get(UNIT_ATTR_HP), 500);
}

// --- targets

struct TargetCase
{
    int code;
    int place;             // of the caster, who is an attacker; 0: the leader
    std::vector<int> dead; // defenders by place, attackers from 11 on
    std::vector<int> expected;
    int draws; // random numbers used
};

TEST(BattleTargets, SelectsUnitsByTargetCode)
{
    const std::vector<Hero> six = {{1, 600, 10}, {2, 500, 60}, {3, 400, 30}, {4, 300, 60}, {5, 200, 20}, {6, 100, 70}};
    for (const TargetCase& c : std::initializer_list<TargetCase>{
             {1105, 3, {2, 3}, {1}, 0}, // the nearest enemy, front row first
             {1105, 3, {1, 2, 3}, {6}, 0},
             {1105, 0, {1}, {2}, 0},
             {1104, 5, {5}, {1}, 0},             // the enemy at the same place, or the first one
             {2104, 5, {15}, {15}, 0},           // the caster
             {1106, 2, {5}, {2}, 0},             // the nearest enemy, back row first
             {1311, 1, {1, 2, 3}, {4, 5, 6}, 0}, // the front row, or else the other
             {1313, 1, {}, {4, 5, 6}, 0},        // the back row
             {2317, 2, {11}, {13}, 0},           // the front row without the caster
             {2317, 2, {11, 13}, {14, 15, 16}, 0},
             {1260, 1, {}, {6, 2}, 0},           // the two with the most attack
             {1162, 1, {}, {2}, 0},              // in the front row, the one with the most attack
             {1170, 1, {}, {3}, 0},              // the least hp
             {1171, 1, {1, 2, 3}, {4}, 0},       // the most hp
             {1190, 1, {3, 4, 5, 6}, {2}, 1},    // a random one
             {1290, 1, {3, 4, 5, 6}, {1, 2}, 0}, // two random ones
             {1290, 1, {5, 6}, {3, 2}, 2},
             {1191, 1, {1, 2, 3, 4, 5, 6}, {}, 1}, // a random number of them
             {1111, 1, {2, 3}, {1}, 0},            // a random one of the front row
             {1211, 1, {3}, {2, 1}, 1},
             {1220, 1, {1, 4, 2, 5}, {3, 6}, 0}, // a random column
             {1220, 1, {}, {2, 5}, 1},
             {2228, 1, {12, 15, 13, 16}, {14}, 1}, // a random column without the caster
             {1224, 2, {2, 5}, {1, 4}, 0},         // the column of the nearest enemy
             {2225, 1, {}, {14, 11}, 0},           // the caster and the unit behind it, or else a random one
             {2225, 1, {14, 12, 13, 15}, {16, 11}, 1},
             {2225, 1, {11}, {}, 0},
             {1256, 1, {}, {4, 5}, 2}, // two random ones besides the nearest
             {1256, 1, {2, 3, 4}, {5, 6}, 0},
             {3192, 1, {12, 13, 14, 15, 16}, {4}, 2}, // anybody on either side but the caster
             {2998, 3, {}, {11, 12, 14, 15, 16}, 0},  // the whole team without the caster
             {9999, 1, {1}, {2, 3, 4, 5, 6}, 0},      // all enemies
             {1181, 1, {}, {6}, 0},                   // the least anger
             {1123, 1, {}, {}, 0},                    // an unknown code
         }) {
        SCOPED_TRACE(fmt::format("code {} from place {}", c.code, c.place));
        Fight fight(team(six), team(six));
        Battle& battle = *fight.battle;
        for (int place : c.dead)
            battle.team(place > 10 ? SIDE_ATTACKER : SIDE_DEFENDER).at(place % 10)->state = UNIT_STATE_DEATH;
        Team& own = battle.team(SIDE_ATTACKER);
        std::vector<int> found;
        for (const Unit* unit : battle.Select(c.code, c.place ? own.at(c.place) : own.leader))
            found.push_back(unit->place + (unit->side == SIDE_ATTACKER ? 10 : 0));
        EXPECT_EQ(found, c.expected);
        EXPECT_EQ(battle.althm.position(), c.draws);
    }
}

// --- teams

TEST(BattleTeams, ActInOrderOfPlaceAndPower)
{
    FightTeamArg strong = team({{1}, {2}}), weak = team({{1}, {3}});
    strong.team_info.units[0].ability = 500;
    Fight fight(weak, strong);
    std::vector<std::pair<int, int>> order;
    for (const Unit* unit : fight.battle->warriors.list)
        order.emplace_back(unit->side, unit->place);
    EXPECT_EQ(order, (std::vector<std::pair<int, int>>{{2, 1}, {1, 1}, {2, 2}, {1, 3}}));

    Option against = options();
    against.fight_env = FIGHT_ENV_PVE;
    EXPECT_EQ(Fight(weak, strong, against).battle->team_list[0]->side, SIDE_ATTACKER);
}

TEST(BattleTeams, CountOneUnitForEachPlace)
{
    // Two heroes at the same place and one at an invalid place. The side can still be defeated.
    Fight fight(team({{1}}), team({{1, 100}, {1, 100}, {7, 100}}));
    EXPECT_EQ(fight.battle->team(SIDE_DEFENDER).live_unit_count, 1);
    EXPECT_EQ(fight.run().result, FIGHT_WIN);

    EXPECT_EQ(Fight(team({{1}}), team({})).error, "attacker OK=true, err=, defender OK=false, err=side 2 has no unit");
}

TEST(BattleTeams, KeepHpAngerAndEnergyInTheNextWave)
{
    FightTeamArg attacker = team({{1}, {2}});
    attacker.deltas = {{1, 501, {{UNIT_ATTR_HP, 0, 120}, {UNIT_ATTR_MAX_HP, 0, 5000}}},
                       {2, 501, {{UNIT_ATTR_HP, 0, 0}}},
                       {0, 1, {{UNIT_ATTR_ANGER, 0, 1200}}}};
    Fight fight(attacker, team({{1}}));
    const Team& team = fight.battle->team(SIDE_ATTACKER);
    EXPECT_EQ(team.at(1)->Get(UNIT_ATTR_MAX_HP), 5000);
    EXPECT_EQ(team.at(1)->Get(UNIT_ATTR_HP), 120);
    EXPECT_EQ(team.at(2), nullptr);
    EXPECT_EQ(team.energy, 1200);
}

// --- results

TEST(BattleEnd, TimeoutIsDecidedByHpOnlyBetweenPlayers)
{
    Option option = options();
    option.max_tick = 60;
    const FightTeamArg healthy = team({{1, 9000, 10}}), hurt = team({{1, 1000, 10}});
    EXPECT_EQ(Fight(healthy, hurt, option).run().result, FIGHT_WIN);
    EXPECT_EQ(Fight(hurt, healthy, option).run().result, FIGHT_FAIL);
    option.fight_env = FIGHT_ENV_PVE;
    EXPECT_EQ(Fight(healthy, hurt, option).run().result, FIGHT_FAIL);
    option.force = true;
    EXPECT_EQ(Fight(healthy, hurt, option).run().star, 3);
}

TEST(BattleEnd, DeadUnitsCostStarsAndMissTheNextWave)
{
    Option option = options();
    option.except_units = {6};
    // The defender kills the first attacker, and the second one kills the defender.
    const FightResult result = Fight(team({{1, 50, 10}, {2, 900, 400}}), team({{1, 500, 100}}), option).run();
    EXPECT_EQ(result.result, FIGHT_WIN);
    EXPECT_EQ(result.star, 2);
    EXPECT_EQ(result.except_units, (std::vector<int>{6, 1}));
}

// --- commands

TEST(BattleCommands, ReplayGivesTheSameResult)
{
    constexpr int64_t SKILL = 110;
    const FightTeamArg attacker = team({{1, 3000, 100, {{SKILL}}, {{UNIT_ATTR_INITIAL_ANGER, 900}}}});
    const FightTeamArg defender = team({{1, 3000, 90}});
    Option option = options();
    option.mode = MODE_GLOBAL_MANUAL;

    Fight live(attacker, defender, option);
    Unit* hero = live.battle->team(SIDE_ATTACKER).at(1);
    for (int tick = 0; tick < 40; ++tick)
        live.engine.tick(*live.battle);
    EXPECT_EQ(hero->stats.skill_damage, 0); // in manual mode spells aren't cast automatically
    live.battle->round.addManualOption(hero, hero->spell(SPELL_INDEX_SKILL));
    for (int tick = 0; tick < 100; ++tick)
        live.engine.tick(*live.battle);
    EXPECT_EQ(hero->stats.skill_damage, 200);
    live.battle->SetToAuto();
    const FightResult& result = live.run();
    ASSERT_EQ(result.commands.size(), 2);

    FightArg stored{0, {attacker}, {defender}, {option}};
    ASSERT_TRUE(getReporterArg(stored, {result}));
    FightResult again = Fight(attacker, defender, stored.options[0]).run();
    EXPECT_TRUE(again.commands.empty());
    again.commands = result.commands;
    EXPECT_EQ(toJson(again), toJson(result));
}

TEST(BattleCommands, InvalidCommandSwitchesToAutomaticMode)
{
    Option option = options();
    option.mode = MODE_GLOBAL_MANUAL;
    option.reporter_mode = true;
    option.commands = {{20, 9, 1, OP_FLAG_SPELL, 1}};
    Fight fight(team({{1}}), team({{1, 500}}), option);
    EXPECT_TRUE(fight.run().upload);
    EXPECT_EQ(fight.env.errors, std::vector<std::string>{"tick:20 invalid spell op[flag:0,guid:9,spell:1,mode:1]"});
    EXPECT_TRUE(fight.battle->team(SIDE_ATTACKER).is_auto);
}

TEST(BattleCommands, SurrenderLosesALiveFight)
{
    Option option = options();
    option.fight_env = FIGHT_ENV_RT;
    option.mode = MODE_GLOBAL_MANUAL;
    Fight fight(team({{1}}), team({{1}}), option);
    fight.battle->round.addRealtimeOp({0, 1, 0, OP_FLAG_SURRENDER, 0});
    const FightResult& result = fight.run();
    EXPECT_TRUE(result.surrender);
    EXPECT_EQ(result.tick, 2);
    EXPECT_EQ(result.result, fight.battle->team_list[0]->side == SIDE_ATTACKER ? FIGHT_FAIL : FIGHT_WIN);
}
