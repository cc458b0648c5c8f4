/*
 * Short fights played by the engine check single effects against hp, anger and energy worked out
 * by hand. The helpers build effect rows, `Spells` stores them as the strike of a new spell and
 * returns its number, and that number goes into a unit's arguments. The fight then reads the rows
 * from `spells.res`, so spells are registered and adjusted before it is built. The plain tests
 * follow a unit tick by tick, while the fixture below plays a fixed number of rounds with the same
 * four units, so that a difference from the fight without effects comes from the rows under test.
 */
#include "battle_fixture.h"

/// Effects that the sample fights don't cover.

using namespace logic;
using namespace fights;

namespace {

// 1105 takes the nearest living enemy, front row first, so a strike moves on to the neighbour once
// the unit opposite is dead.
constexpr int SELF = 2104, TEAM = 2999, OPPOSITE = 1105, ENEMIES = 1999; // target codes
constexpr int EXILE = 92;                                                // type of effect

/// Lets the unit rise with all its hp, so many rounds after its death. `times` limits how often; 0 doesn't.
EffectRow revival(int duration, double rounds, double times, double firstNumber = 0)
{
    constexpr double ALWAYS = 1, ALL_HP = 1, KEEPS_ANGER = -1;
    // Arguments go by position: the rounds until the revival are number 0, the limit is 1 and the
    // first countdown number is 4. A value inserted in between would shift the chance, hp and
    // anger at 9, 10 and 12.
    EffectRow row = Spells::effect(REVIVAL, SELF, duration,
                                   {rounds, times, 1, 0, firstNumber, 0, 0, 0, 0, ALWAYS, ALL_HP, 0, KEEPS_ANGER});
    // The effect has work to do only after its unit has died, so it must outlast the death.
    row.dead_keep = 1;
    return row;
}

}

TEST(BattleEffects, ResultListsExiledUnits)
{
    Spells spells;
    // The exile lasts 99, longer than this fight of at most 60 ticks, so the unit isn't back when
    // the result is made.
    const int64_t exile = spells.strike({Spells::effect(EXILE, OPPOSITE, 99, {})});
    Option option = options();
    option.max_tick = 60;
    Fight fight(team({{.place = 1, .strike = exile, .ability = 900}}), team({{.place = 1}, {.place = 2}}), option,
                spells.res);
    // Half of the ticks are played by hand to look at the team while the unit is away; `run` then
    // finishes the same battle.
    for (int tick = 0; tick < 30; ++tick)
        fight.engine.tick(*fight.battle);
    // An exiled unit leaves its place empty, unlike a dead one, which can still be looked up
    // there.
    EXPECT_EQ(fight.battle->team(SIDE_DEFENDER).at(1), nullptr);
    const FightResult& result = fight.run();
    ASSERT_EQ(result.defender.stats.size(), 2);
    // The team no longer holds the unit, yet the result still has its entry, with the full 1000 hp
    // because it was exiled before any damage.
    EXPECT_EQ(result.defender.stats[0].hp, 1000);
}

TEST(BattleEffects, StopsEffectsThatTriggerThemselves)
{
    Spells spells;
    // This relies on how `Spells` numbers its effects and on this strike being registered first.
    // With another effect before it, the number would point to that one and the loop would not
    // arise.
    constexpr int OWN_ENTRY = 50001; // that of the first effect in `spells`
    // Argument 3 names the effect to trigger. Here it is the effect's own number, so each answer
    // would call for the next.
    const int64_t endless = spells.strike({Spells::effect(DAMAGE_OVER_TIME, OPPOSITE, 2, {1, 0, 0, OWN_ENTRY})});
    Option option = options();
    option.max_tick = 100;
    Fight fight(team({{.strike = endless}}), team({{}}), option, spells.res);
    fight.run();
    // `at(0)` also fails the test if no error was reported, where indexing an empty vector would
    // be undefined.
    EXPECT_EQ(fight.env.errors.at(0), "effects answer one another without end");
}

TEST(BattleEffects, UnitStaysDeadWhenItsRevivalEffectEnds)
{
    Spells spells;
    // The unit would revive four rounds after its death, but the effect lasts only two rounds.
    EffectRow tooShort = revival(2, 4, 0);
    // Makes the duration run by rounds like the revival delay, so that 2 against 4 is a fair
    // comparison.
    tooShort.duration_end_type = EFFECT_DURATION_END_BY_ROUND;
    const int64_t reviving = spells.strike({tooShort});
    Option option = options();
    option.max_tick = 600;
    // The attacker needs two hits of 100 for the 150 hp. The second defender has far too much hp
    // to fall and hits for 1, so the fight goes on long after the death.
    Fight fight(team({{.hp = 9000, .attack = 100}}),
                team({{.place = 1, .hp = 150, .strike = reviving}, {.place = 2, .hp = 90000, .attack = 1}}), option,
                spells.res);
    // Fetched before the first tick and kept, so that the same unit is watched through all its
    // states.
    const Unit* unit = fight.battle->team(SIDE_DEFENDER).at(1);
    int waited = 0;
    // `tick` returns true when the fight is over, at the latest at tick 600. The loop counts the
    // ticks the unit spent waiting for its revival.
    while (!fight.engine.tick(*fight.battle))
        waited += unit->state == UNIT_STATE_ZOMBIE;
    // Without this check, a unit that died at once and never waited would pass the test too.
    EXPECT_GT(waited, 0);
    EXPECT_EQ(unit->state, UNIT_STATE_DEATH);
}

TEST(BattleEffects, OnlyACountdownChangesTheShownRevivalEffect)
{
    struct RecordingEnvironment : Environment
    {
        using Environment::Environment;
        // Called by the engine during the fight. Repeats of the same animation are dropped, so
        // `shown` lists changes only and doesn't depend on how often an effect is reported.
        void onUnitAddEffect(Unit*, Effect* effect) override
        {
            if (effect->ei->effect_type == REVIVAL && (shown.empty() || shown.back() != effect->buff_effect_id))
                shown.push_back(effect->buff_effect_id);
        }
        std::vector<int> shown;
    };
    // Animation 5 belongs to the living unit, and 20 to 22 are the numbers of a countdown over three rounds.
    for (const auto& [firstNumber, shown] :
         {std::pair(0., std::vector{5}), std::pair(20., std::vector{5, 22, 21, 20})}) {
        Spells spells;
        // The same revival with and without a first number. With 20, the rounds left are added to
        // it, counting down: 22, 21, 20. With 0 there is no countdown, and animation 5 stays.
        EffectRow afterThreeRounds = revival(99, 3, 1, firstNumber);
        afterThreeRounds.show.buff_effect_id = 5;
        const int64_t reviving = spells.strike({afterThreeRounds});
        // The engine reports to this object while it runs, so it is declared before the engine and
        // outlives it.
        RecordingEnvironment env(spells.res);
        Engine engine(env);
        std::string error;
        const auto battle = engine.Fight(team({{.hp = 9000, .attack = 100}}),
                                         team({{.place = 1, .hp = 150, .strike = reviving}, {.place = 2, .hp = 90000}}),
                                         options(), error);
        const Unit* unit = battle->team(SIDE_DEFENDER).at(1);
        // Stops at the wanted state or at the end of the fight, whichever comes first, so a unit
        // that never gets there can't hang the test.
        const auto tickUntil = [&](int state) {
            while (unit->state != state && !engine.tick(*battle))
                ;
        };
        tickUntil(UNIT_STATE_ZOMBIE);
        tickUntil(UNIT_STATE_IDLE);
        // The wait above may also have ended with the fight, so this confirms that the unit really
        // came back.
        EXPECT_FALSE(unit->Died());
        EXPECT_EQ(env.shown, shown);
    }
}

namespace {

/// An effect with these arguments, given by their numbers; all others are 0.
EffectRow effect(int type, int target, int duration, std::initializer_list<std::pair<size_t, double>> arguments)
{
    EffectRow row = Spells::effect(type, target, duration, {});
    // The index isn't checked against the size of `arg`; numbers start at 0.
    for (const auto& [argument, value] : arguments)
        row.arg[argument] = value;
    return row;
}

EffectRow lasting(int type, int target, std::initializer_list<std::pair<size_t, double>> arguments)
{
    // 99 is longer than the one to three rounds played below, so these effects don't run out
    // during a case.
    return effect(type, target, 99, arguments);
}

EffectRow stun(int duration)
{
    EffectRow row = effect(24, OPPOSITE, duration, {});
    // Marks the row as control, the state that cases 87 and 93 are about.
    row.control = 1;
    return row;
}

EffectRow weakness()
{
    // Takes a flat 25 from the attack. Two of them stack, so an attack of 100 falls to 50, and to
    // 75 when one is removed.
    EffectRow row = lasting(13, SELF, {{0, UNIT_ATTR_ATTACK}, {3, 1}, {10, -25}});
    row.max_stack = 2;
    // The dispel in case 19 needs effects that are harmful and may be removed.
    row.debuff = row.can_cleanup = 1;
    return row;
}

EffectRow delayed(EffectRow row)
{
    // `row` is a copy, so the caller's row keeps its own delay.
    row.delay = 1;
    return row;
}

/// A fight of two against two, who each hit the unit opposite for 100. The first one has 1600 hp, the others 1000.
class BattleEffectTypes : public testing::Test
{
protected:
    struct Outcome
    {
        std::array<double, 4> hp; // first unit, its ally, their opponents
        double anger, energy;     // of the first unit, and of its team
    };

    /// The first unit applies the `held` effects before the fight, and the `strike` effects with each hit.
    Outcome fight(const std::vector<EffectRow>& held, const std::vector<EffectRow>& strike, int rounds)
    {
        // The held effects become one auxiliary spell that is cast before the fight without using
        // up an action. The spell made by `strike` starts as a basic attack, so its class and
        // trigger are changed here.
        std::vector<SpellArg> known;
        if (!held.empty()) {
            known = {{spells.strike(held)}};
            SpellRow& spell = *spells.res.spells[known[0].id];
            spell.spellClass = SPELL_CLASS_AUX;
            spell.trigger = SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION;
        }
        // Every first unit gets this spell, with or without held effects, so the cases differ only
        // in the rows under test.
        known.push_back({aux});
        // An empty `strike` means the plain hit. A given one replaces that hit, so a case that
        // still wants it has to list `hit` itself.
        const int64_t own = strike.empty() ? plain : spells.strike(strike);
        // The usual hit of 100 isn't lowered by this defence, as the case "none" shows. Only
        // effects that read it, such as 110, notice: 100 - 50 = 50 damage.
        const std::vector<AttributeArg> armour = {{UNIT_ATTR_DEFENCE, 50}};
        FightTeamArg defender = team({{1, 1000, 100, {}, armour, plain}, {2, 1000, 100, {}, armour, plain}});
        for (FightUnitArg& unit : defender.team_info.units)
            unit.vocation_id = VOCATION_ATTACK;
        // The ability of 900 lets the first unit act before its opponent. Its first hit therefore
        // falls while it still has all 1600 hp, which the cases about lost hp and healing count
        // on.
        Fight fight(team({{1, 1600, 100, known, {}, own, 900}, {2, 1000, 100, {}, {}, plain}}), defender, options(),
                    spells.res);
        Battle& battle = *fight.battle;
        // Plays whole rounds: the loop ends when the counter has passed `rounds`, or earlier if
        // the fight is decided.
        while (battle.round.round <= rounds && !fight.engine.tick(battle))
            ;
        // An effect that the engine rejects would leave the usual hp and could look like a weak
        // one, so any reported error fails the case.
        EXPECT_EQ(fight.env.errors, std::vector<std::string>{});
        Outcome outcome{{}, battle.team(SIDE_ATTACKER).at(1)->Get(UNIT_ATTR_ANGER), battle.team(SIDE_ATTACKER).energy};
        // Dead units are still found at their places and have 0 hp. An effect that empties a place
        // can't be tested here, since `at` would return a null pointer.
        for (int i = 0; i < 4; ++i)
            outcome.hp[i] = battle.team(i < 2 ? SIDE_ATTACKER : SIDE_DEFENDER).at(i % 2 + 1)->Get(UNIT_ATTR_HP);
        return outcome;
    }

    /// A basic attack whose targets other effects may change.
    int64_t redirectable(const std::vector<EffectRow>& effects)
    {
        const int64_t entry = spells.strike(effects);
        spells.res.spells[entry]->can_change = 1;
        return entry;
    }

    /// An auxiliary spell, which would replace the basic attack by chance. Its chance is 0.
    int64_t neverCast()
    {
        const int64_t entry = spells.strike({effect(0, SELF, 0, {})});
        spells.res.spells[entry]->spellClass = SPELL_CLASS_AUX;
        spells.res.spells[entry]->trigger = SPELL_TRIGGER_BY_ROUND;
        return entry;
    }

    // The order of these members matters: each initializer uses the ones above it. The cases of
    // one test share this table, which grows with each strike, so effects must be referred to by
    // returned numbers and not by fixed ones.
    Spells spells;
    const EffectRow hit = effect(1, OPPOSITE, 0, {{9, 1}});
    const int64_t plain = redirectable({hit});
    const int64_t aux = neverCast();
    /// Effects that other effects refer to: 25 damage, half the damage reflected, half the attack.
    const int64_t referred = spells.strike({effect(60, SELF, 0, {{1, UNIT_ATTR_ATTACK}, {9, .25}}),
                                            lasting(18, SELF, {{0, 1}, {1, 1}, {9, .5}}),
                                            lasting(13, SELF, {{0, UNIT_ATTR_ATTACK}, {3, 1}, {9, -.5}})});
    // The effects of a strike are numbered directly after its spell, in the order of their rows.
    // They are doubles because they are passed as effect arguments.
    const double scratch = referred + 1.0, thorns = referred + 2.0, halfAttack = referred + 3.0;
};

TEST_F(BattleEffectTypes, ChangeHp)
{
    // Cases 58 and 96 name the spell to cast in an argument, and arguments are doubles.
    const auto entry = static_cast<double>(plain);
    struct Case
    {
        const char* name;
        // In the order of `Outcome::hp`. Without effects each unit loses 100 a round: 1500, 900,
        // 900, 900 after one.
        std::array<double, 4> hp; // afterwards
        std::vector<EffectRow> held = {}, strike = {};
        int rounds = 1;
    };
    // Most fractions are powers of two, which doubles hold exactly. Some traces: in 44 the first
    // unit has lost 100 of 1600 hp by round two, and 4 * 1/16 adds a quarter, so it deals 100 +
    // 125. In 68 the marks number 1, 2 and 2, at 62.5 each; the 312.5 count as 313. In 79 it pays
    // 1600 / 8 = 200 hp and half of that joins the hit: 200 damage. In 98 the first heal is lost
    // on an ally with full hp; the second brings 50.
    for (const Case& c : std::initializer_list<Case>{
             {"none", {1500, 900, 900, 900}},
             {"4 damage over time", {1500, 900, 850, 900}, {lasting(4, OPPOSITE, {{0, 1}, {9, .5}})}},
             {"8 by own hp", {1500, 900, 850, 900}, {lasting(8, SELF, {{1, 42}, {9, .5}})}},
             {"9 by the other's hp, in bands",
              {1500, 900, 850, 900},
              {lasting(9, SELF, {{0, 1}, {1, 42}, {2, .25}, {3, .5}, {4, 1}, {10, 1}, {11, 2}, {12, .5}})}},
             {"11 by an attribute, capped", {1500, 900, 875, 900}, {lasting(11, SELF, {{0, 1}, {8, .25}, {9, .125}})}},
             {"12 by a difference", {1500, 900, 825, 900}, {lasting(12, SELF, {{0, 1}, {9, .125}})}},
             {"18 reflection", {1500, 900, 850, 900}, {lasting(18, SELF, {{0, 1}, {1, 1}, {9, .5}})}},
             {"19 half a dispel removes one effect",
              {1500, 900, 925, 900},
              {weakness(), weakness()},
              {hit, effect(19, SELF, 0, {{0, 3}, {9, .5}})}},
             {"21 one hit halved",
              {1450, 800, 800, 800},
              {lasting(21, SELF, {{0, 2}, {1, 1}, {2, 1}, {6, 99}, {9, 1}, {10, -.5}})},
              {},
              2},
             {"23 chaos", {1600, 900, 900, 800}, {lasting(23, OPPOSITE, {})}},
             {"26 silence", {1600, 900, 900, 900}, {lasting(26, OPPOSITE, {{1, 1}})}},
             {"28 undying",
              {1500, 900, 250, 900},
              {lasting(28, OPPOSITE, {{0, 99}, {9, 1}, {10, .25}})},
              {effect(1, OPPOSITE, 0, {{9, 10}})}},
             {"33 strikes again at half strength",
              {1400, 800, 750, 800},
              {lasting(33, SELF, {{1, 1}, {9, .5}, {10, 1}, {11, .5}})},
              {},
              2},
             {"36 infection", {1550, 900, 950, 900}, {lasting(36, SELF, {{1, halfAttack}, {9, 1}})}},
             {"38 other targets", {1600, 800, 900, 900}, {lasting(38, OPPOSITE, {{0, 1170}})}},
             {"44 attack by lost hp", {1400, 800, 775, 800}, {lasting(44, SELF, {{0, 2}, {1, 1}, {9, 4}})}, {}, 2},
             {"45 by vocation", {1500, 900, 850, 900}, {lasting(45, SELF, {{1, .5}})}},
             {"47 damage to all linked units",
              {1444, 902, 1000, 900},
              {lasting(41, TEAM, {})},
              {effect(47, SELF, 0, {{0, scratch}})}},
             {"48 one stronger hit",
              {1400, 800, 750, 800},
              {lasting(48, SELF, {{0, 2}, {1, 1}, {2, 1}, {6, 99}, {9, 1}, {10, .5}})},
              {},
              2},
             {"51 less damage for each former hit",
              {1406, 1000, 900, 900},
              {lasting(51, SELF, {{1, 1}, {9, -1}}), lasting(66, SELF, {})}},
             {"55 shackles", {1400, 900, 900, 900}, {lasting(55, OPPOSITE, {{9, .125}, {10, .5}})}},
             {"58 charge", {1400, 800, 900, 800}, {lasting(58, SELF, {{1, entry}, {2, 1}, {9, .5}, {10, 1}})}, {}, 2},
             {"60 by an attribute", {1500, 900, 875, 900}, {}, {effect(60, OPPOSITE, 0, {{0, 1}, {1, 1}, {9, .125}})}},
             {"61 death", {1600, 900, 0, 900}, {}, {effect(61, OPPOSITE, 0, {})}},
             {"62 guard", {1450, 1000, 900, 900}, {lasting(62, SELF, {{9, 1}, {10, -.5}})}},
             {"66 mark", {1300, 1000, 900, 900}, {lasting(66, SELF, {{10, .5}})}},
             {"67, 68 damage by marks, up to two",
              {1300, 700, 687, 700},
              {},
              {effect(68, OPPOSITE, 0, {{0, .0625}, {1, 10}}), lasting(67, OPPOSITE, {{0, 2}})},
              3},
             {"69 damage after a basic attack", {1500, 900, 875, 900}, {lasting(69, SELF, {{0, 1}, {1, scratch}})}},
             {"70 attack by living units", {1500, 900, 850, 900}, {lasting(70, SELF, {{0, 2}, {2, .5}})}},
             {"73 attack taken from others",
              {1525, 925, 875, 900},
              {lasting(73, SELF, {{0, ENEMIES}, {1, 2}, {2, 2}, {3, 1}, {9, .25}, {11, -1}})}},
             {"74 against units in the front row", {1500, 900, 850, 900}, {lasting(74, SELF, {{0, 2}, {9, .5}})}},
             {"75 from units with less hp", {1550, 900, 900, 900}, {lasting(75, SELF, {{0, 4}, {9, -.5}})}},
             {"78 less protection each round",
              {1475, 800, 800, 800},
              {lasting(78, SELF, {{2, 1}, {6, 5}, {9, -.5}, {10, .25}})},
              {},
              2},
             {"79 costs hp", {1300, 900, 800, 900}, {}, {hit, effect(79, SELF, 0, {{0, 1}, {9, .125}, {10, .5}})}},
             {"80 costs anger", {1550, 900, 900, 900}, {lasting(80, SELF, {{0, .5}, {1, .5}})}},
             {"82 heals after a kill",
              {1563, 800, 0, 800},
              {lasting(82, SELF, {{1, 1}, {9, .0625}})},
              {effect(1, OPPOSITE, 0, {{9, 5}})},
              2},
             {"83 more damage each round",
              {1400, 800, 725, 800},
              {lasting(83, SELF, {{2, 1}, {6, 99}, {9, .25}, {10, .25}})},
              {},
              2},
             {"87 prolongs control by half an action",
              {1500, 700, 700, 700},
              {stun(1), delayed(effect(87, OPPOSITE, 0, {{0, 2}, {9, .5}}))},
              {},
              3},
             {"88 blindness", {1600, 900, 900, 900}, {lasting(88, OPPOSITE, {})}},
             {"93 against controlled units", {1600, 900, 850, 900}, {stun(99), lasting(93, SELF, {{9, .5}})}},
             {"94 thorns", {1500, 900, 950, 900}, {lasting(94, SELF, {{1, thorns}})}},
             {"96 dodge and counter-attack", {1600, 900, 800, 900}, {lasting(96, SELF, {{0, entry}, {9, 1}})}},
             {"98 transfusion", {1000, 850, 1000, 800}, {}, {effect(98, 2170, 0, {{9, .125}, {10, .25}})}, 2},
             {"102 heals when damaged", {1550, 900, 900, 900}, {lasting(102, SELF, {{1, 1}, {9, .5}})}},
             {"103 half the damage to a shield",
              {1500, 700, 700, 700},
              {lasting(16, SELF, {{1, 1}, {10, 100}}), lasting(103, SELF, {{9, .5}})},
              {},
              3},
             {"104 doubled shield",
              {1500, 700, 700, 700},
              {lasting(16, SELF, {{1, 1}, {10, 100}}), lasting(104, SELF, {{9, 2}})},
              {},
              3},
             {"105 heals after an attack", {1500, 800, 800, 800}, {lasting(105, SELF, {{1, 1}, {10, .0625}})}, {}, 2},
             {"110 reduced by defence", {1500, 900, 950, 900}, {lasting(110, SELF, {{0, 1}, {1, 1}, {9, -1}})}},
         })
        EXPECT_EQ(fight(c.held, c.strike, c.rounds).hp, c.hp) << c.name;
}

TEST_F(BattleEffectTypes, ChangeAngerAndEnergy)
{
    // Hits change anger and energy by themselves, so the cases state differences from this fight
    // and stay valid if the usual gains change.
    const Outcome usual = fight({}, {}, 1);
    // The fraction is dropped: 50.5 adds 50.
    const EffectRow addEnergy = effect(91, SELF, 0, {{9, 50.5}});
    struct Case
    {
        const char* name;
        std::vector<EffectRow> held, strike;
        double anger, energy;
    };
    // With energy locked, 85 gains nothing from its own strike and also misses the usual 10 at the
    // end of the round, hence -10. 108 and 109 are the same case for anger and for energy.
    for (const Case& c : std::initializer_list<Case>{
             {"6 at each action", {lasting(6, SELF, {{9, 30}})}, {}, 30, 0},
             {"80 costs anger, and the weaker hit brings less", {lasting(80, SELF, {{0, .5}, {1, .5}})}, {}, -78, 0},
             {"91 energy", {}, {addEnergy}, 0, 50},
             {"85 locks energy, also at the end of the round", {lasting(85, SELF, {})}, {addEnergy}, 0, -10},
             {"108 by casting", {lasting(108, SELF, {{0, 1}, {1, 1}, {9, 25}})}, {}, 25, 0},
             {"109 by casting", {lasting(109, SELF, {{0, 1}, {1, 1}, {9, 25}})}, {}, 0, 25},
         }) {
        const Outcome outcome = fight(c.held, c.strike, 1);
        EXPECT_EQ(outcome.anger - usual.anger, c.anger) << c.name;
        EXPECT_EQ(outcome.energy - usual.energy, c.energy) << c.name;
    }
}

}

TEST(BattleEffects, UnitKilledByATriggeredEffectDiesOnce)
{
    constexpr int TRIGGER = 29, TRUE_DAMAGE = 72, CRIT = 2, OF_MAX_HP = 3;
    Spells spells;
    // Registered first, because the trigger below needs the number of this damage effect. It is
    // far more than the 150 hp of the target.
    const int64_t second =
        spells.strike({Spells::effect(TRUE_DAMAGE, OPPOSITE, 0, {OF_MAX_HP, 0, 0, 0, 0, 0, 0, 0, 0, 1, 9})});
    const auto triggeredDamage = static_cast<double>(second + 1);
    // Effects of one hit apply from the last row to the first, so the trigger is there before the damage.
    const int64_t strike =
        spells.strike({Spells::effect(DIRECT_DAMAGE, OPPOSITE, 0, {0, 0, 0, 0, 0, 0, 0, 0, 0, 1}),
                       Spells::effect(TRIGGER, SELF, 0, {CRIT, OPPOSITE, 0, 0, 0, 0, triggeredDamage, 0, 0, 1})});
    // A crit chance of 1 makes the trigger certain. The second defender keeps the fight going
    // after the death, so the number of living units can be compared with 1.
    Fight fight(team({{.hp = 9000, .attributes = {{UNIT_ATTR_CRIT_PROB, 1}}, .strike = strike, .ability = 900}}),
                team({{.place = 1, .hp = 150}, {.place = 2, .hp = 9000}}), options(), spells.res);
    const Team& defenders = fight.battle->team(SIDE_DEFENDER);
    // The assertion ends the test if the fight is over before the unit dies; the loop would
    // otherwise go on forever.
    while (!defenders.at(1)->Died())
        ASSERT_FALSE(fight.engine.tick(*fight.battle));
    // The triggered damage kills the unit while the hit that caused it is still to be dealt. If
    // that hit counted as another death, no defender would be left in the count and the attacker
    // would have two kills.
    EXPECT_EQ(defenders.live_unit_count, 1);
    EXPECT_EQ(fight.battle->team(SIDE_ATTACKER).at(1)->stats.kill, 1);
}
