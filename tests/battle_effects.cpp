#include "battle_fixture.h"

/// What rows can do to a fight beyond the sample fights.

using namespace logic;
using namespace fights;

TEST(BattleEffects, ExiledUnitsStandInTheResult)
{
    Spells spells;
    const int64_t exile = spells.strike({Spells::effect(92, 1105, 99, {})});
    Option option = options();
    option.max_tick = 60;
    Fight fight(team({{.place = 1, .strike = exile, .ability = 900}}), team({{.place = 1}, {.place = 2}}), option,
                spells.res);
    for (int tick = 0; tick < 30; ++tick)
        fight.engine.tick(*fight.battle);
    EXPECT_EQ(fight.battle->team(SIDE_DEFENDER).at(1), nullptr);
    const FightResult& result = fight.run();
    ASSERT_EQ(result.defender.stats.size(), 2);
    EXPECT_EQ(result.defender.stats[0].hp, 1000);
}

TEST(BattleEffects, RowsThatCallThemselvesAreCutOff)
{
    Spells spells;
    constexpr int OWN_ENTRY = 50001;
    const int64_t endless = spells.strike({Spells::effect(4, 1105, 2, {1, 0, 0, OWN_ENTRY})});
    Option option = options();
    option.max_tick = 100;
    Fight fight(team({{.strike = endless}}), team({{}}), option, spells.res);
    fight.run();
    EXPECT_EQ(fight.env.errors.at(0), "effects answer one another without end");
}

TEST(BattleEffects, WhoseRevivalEndsIsDeadForGood)
{
    Spells spells;
    // It would rise four rounds after its death, but the effect lasts only two in all.
    EffectRow revival = Spells::effect(27, 2104, 2, {4, 0, 1, 0, 0, 0, 0, 0, 0, 1, 1, 0, -1});
    revival.duration_end_type = EFFECT_DURATION_END_BY_ROUND;
    revival.dead_keep = 1;
    const int64_t rising = spells.strike({revival});
    Option option = options();
    option.max_tick = 600;
    Fight fight(team({{.hp = 9000, .attack = 100}}),
                team({{.place = 1, .hp = 150, .strike = rising}, {.place = 2, .hp = 90000, .attack = 1}}), option,
                spells.res);
    const Unit* unit = fight.battle->team(SIDE_DEFENDER).at(1);
    int waited = 0;
    while (!fight.engine.tick(*fight.battle))
        waited += unit->state == UNIT_STATE_ZOMBIE;
    EXPECT_GT(waited, 0);
    EXPECT_EQ(unit->state, UNIT_STATE_DEATH);
}

TEST(BattleEffects, WhoFallsToWhatTheBlowSetOffDiesOnce)
{
    constexpr int DAMAGE = 1, TRIGGER = 29, TRUE_DAMAGE = 72;
    constexpr int FRONT_ENEMY = 1105, SELF = 2104, CRIT = 2, OF_MAX_HP = 3;
    Spells spells;
    const int64_t second =
        spells.strike({Spells::effect(TRUE_DAMAGE, FRONT_ENEMY, 0, {OF_MAX_HP, 0, 0, 0, 0, 0, 0, 0, 0, 1, 9})});
    const auto secondBlow = static_cast<double>(second + 1);
    // What lands together lands from the last row to the first: the trigger hears the blow.
    const int64_t strike =
        spells.strike({Spells::effect(DAMAGE, FRONT_ENEMY, 0, {0, 0, 0, 0, 0, 0, 0, 0, 0, 1}),
                       Spells::effect(TRIGGER, SELF, 0, {CRIT, FRONT_ENEMY, 0, 0, 0, 0, secondBlow, 0, 0, 1})});
    Fight fight(team({{.hp = 9000, .attributes = {{UNIT_ATTR_CRIT_PROB, 1}}, .strike = strike, .ability = 900}}),
                team({{.place = 1, .hp = 150}, {.place = 2, .hp = 9000}}), options(), spells.res);
    const Team& defenders = fight.battle->team(SIDE_DEFENDER);
    while (!defenders.at(1)->Died())
        ASSERT_FALSE(fight.engine.tick(*fight.battle));
    EXPECT_EQ(defenders.live_unit_count, 1);
    EXPECT_EQ(fight.battle->team(SIDE_ATTACKER).at(1)->stats.kill, 1);
}
