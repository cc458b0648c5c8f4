#include "app/models/logic/Engine.h"
#include "app/models/logic/JsonWriter.h"
#include <algorithm>
#include <cstdlib>
#include <fmt/format.h>
#include <map>
#include <random>

/// Random fights between the game's heroes and monsters, with random commands. A fight must always have the same
/// result: with or without a screen, computed tick by tick or at once, live or from its recorded commands, from either
/// player's side.
///     fuzz_commands [rounds] [seed]
/// The printed checksum of all results must be the same on each machine and with each build.

using namespace logic;

namespace {

using Random = std::mt19937;

int pick(Random& random, int count)
{
    return static_cast<int>(random() % static_cast<unsigned>(count));
}

/// The game's tables, with all heroes and groups of monsters that can fight.
struct Tables
{
    Tables()
    {
        if (!rows.loadFolder(TABLES_FOLDER, [](const std::string& line) { fmt::print(stderr, "{}\n", line); }))
            std::exit(2);
        constexpr int HERO = 1;
        for (auto& [entry, npc] : rows.npcs)
            if (rows.heroes.at(npc.hero_entry).heroClass == HERO && rows.heroUpgrades.contains(npc.hero_spell))
                heroes[npc.hero_entry] = std::max(heroes[npc.hero_entry], npc.hero_spell);
        for (auto& [entry, group] : rows.npcGroups)
            groups.push_back(entry);
        std::ranges::sort(groups);
    }

    Resources rows;
    std::map<int64_t, int64_t> heroes; ///< and the variant with the hero's spells
    std::vector<int64_t> groups;
};

FightUnitArg randomHero(const Tables& tables, Random& random, int64_t entry, int place)
{
    const int64_t variant = tables.heroes.at(entry);
    const HeroSpellRow& spells = tables.rows.heroSpells.at(variant);
    FightUnitArg unit;
    unit.refer = entry;
    unit.vocation_id = tables.rows.heroes.at(entry).vocation_id;
    unit.gender = tables.rows.heroes.at(entry).gender;
    unit.level = 1 + pick(random, 100);
    unit.grade = pick(random, 12);
    unit.quality = 1 + pick(random, 6);
    unit.ability = unit.level * 100 + pick(random, 100);
    unit.position = place;
    unit.strike = spells.normal_attack_spell;
    unit.aureole = spells.aureole;
    unit.tran = spells.tran_spell;
    unit.spell1_rate = 100;
    for (int64_t spell : spells.spell)
        if (spell)
            unit.spells.push_back({spell, unit.level});
    if (const auto* grade = tables.rows.heroUpgrade(variant, static_cast<int64_t>(unit.grade))) {
        for (const SpellPair& spell : grade->spells)
            unit.spells.push_back({spell.entry, spell.level});
        if (grade->tran_spell.entry)
            unit.tran = grade->tran_spell.entry;
    }
    const auto between = [&](double least, double most) { return least + (most - least) * pick(random, 10000) / 9999; };
    unit.attrs = {{UNIT_ATTR_MAX_HP, unit.level * between(200, 2000)},
                  {UNIT_ATTR_ATTACK, unit.level * between(30, 120)},
                  {UNIT_ATTR_DEFENCE, unit.level * between(10, 60)},
                  {UNIT_ATTR_INITIAL_ANGER, between(0, 1000)},
                  {UNIT_ATTR_CRIT_PROB, between(0, .5)},
                  {UNIT_ATTR_BLOCK_PROB, between(0, .5)},
                  {UNIT_ATTR_DODGE_PROB, between(0, .2)},
                  {UNIT_ATTR_GIVE_DMG_MUL, between(0, .3)}};
    return unit;
}

FightTeamArg randomTeam(const Tables& tables, Random& random, int refer)
{
    FightTeamArg team;
    team.team_info.source = TEAM_SOURCE_SPECIFY;
    team.team_info.refer = refer;
    team.team_info.level = 1 + pick(random, 100);
    std::vector<int64_t> heroes;
    for (auto& [entry, variant] : tables.heroes)
        heroes.push_back(entry);
    std::ranges::shuffle(heroes, random);
    for (int place = 1; place <= TEAM_MAX_UNIT_SIZE; ++place)
        if (place == 1 || pick(random, 5))
            team.team_info.units.push_back(randomHero(tables, random, heroes[place], place));
    for (const FightUnitArg& unit : team.team_info.units)
        team.team_info.super_pris.push_back(unit.refer);
    std::ranges::shuffle(team.team_info.super_pris, random);
    return team;
}

FightTeamArg randomMonsters(const Tables& tables, Random& random)
{
    FightTeamArg team;
    team.team_info.source = TEAM_SOURCE_NPC_GROUP;
    team.team_info.refer = static_cast<double>(tables.groups[pick(random, static_cast<int>(tables.groups.size()))]);
    return team;
}

// --- ways to compute a fight

struct Fight
{
    FightTeamArg attacker, defender;
    Option option;
};

/// Calls what the battle screen calls in each frame. It must not change the fight.
void updateScreen(Battle& battle)
{
    for (Team* team : battle.teams) {
        battle.round.CurrentSuperUnit(*team);
        for (const Unit* unit : team->units) {
            if (!unit)
                continue;
            for (int slot : {SPELL_INDEX_SKILL, SPELL_INDEX_SUPER})
                if (const SpellInfo* spell = unit->spell(slot))
                    battle.round.canCast(unit, spell);
            for (const Casting* casting : battle.pending)
                casting->IsProbableTarget(unit);
        }
    }
    battle.getAttackerSuperValue();
}

using TickHandler = std::function<void(Battle&)>;

/// Computes the fight tick by tick with `everyTick`, or at once without it. Returns nothing if the teams can't fight.
std::optional<FightResult> compute(const Tables& tables, const Fight& fight, const TickHandler& everyTick)
{
    BattleEnvironment silent(tables.rows);
    Engine engine(silent);
    std::string error;
    const auto battle = engine.Fight(fight.attacker, fight.defender, fight.option, error);
    if (!battle)
        return {};
    if (everyTick)
        do
            everyTick(*battle);
        while (!engine.tick(*battle));
    else
        engine.run(*battle);
    return battle->result;
}

/// The result as text, without the commands, which a replay doesn't record.
std::string textOf(std::optional<FightResult> result)
{
    if (!result)
        return {};
    result->commands.clear();
    return toJson(*result);
}

/// The part of a live fight's result that must be the same for both players.
std::string sharedText(const std::optional<FightResult>& result, int ownSide)
{
    if (!result)
        return {};
    const bool isAttacker = ownSide == SIDE_ATTACKER;
    std::string text = fmt::format("tick {}, {}", result->tick, (result->result == FIGHT_WIN) == isAttacker);
    for (const auto* side :
         {isAttacker ? &result->attacker : &result->defender, isAttacker ? &result->defender : &result->attacker})
        for (const FightUnitStat& unit : side->stats)
            text += fmt::format("; {}: {} hp, {} damage", unit.pos, unit.hp, unit.damage);
    return text;
}

Fight replayOf(Fight fight, const std::vector<Op>& commands)
{
    fight.option.reporter_mode = true;
    fight.option.commands = commands;
    return fight;
}

/// A player who casts random spells, sometimes turns the automatic mode on or off, and may skip the rest of the fight.
TickHandler manualPlay(Random random)
{
    const int skipped = pick(random, 3) ? MAX_TICK * 2 : pick(random, 1500);
    return [random, skipped](Battle& battle) mutable {
        if (pick(random, 2))
            updateScreen(battle);
        if (battle.ticks >= skipped)
            return battle.SetToAuto();
        if (!pick(random, 200))
            battle.round.isAuto = pick(random, 2) == 0;
        if (pick(random, 15))
            return;
        for (Unit* unit : battle.team(SIDE_ATTACKER).units)
            if (unit && pick(random, 2))
                if (SpellInfo* spell = unit->spell(pick(random, 2) ? SPELL_INDEX_SKILL : SPELL_INDEX_SUPER))
                    battle.round.addManualOption(unit, spell);
    };
}

/// Random commands of both players in a live fight, at most one for each tick.
std::vector<Op> liveCommands(Random& random)
{
    std::vector<Op> ops;
    for (int tick = 0; tick < MAX_TICK; tick += 1 + pick(random, pick(random, 4) ? 60 : 2)) {
        const int team = 1 + pick(random, 2);
        if (!pick(random, 20))
            ops.push_back({tick, team, team, OP_FLAG_MODE, 1 + pick(random, 2)});
        else if (!pick(random, 1000))
            ops.push_back({tick, team, 0, OP_FLAG_SURRENDER, 0});
        else
            ops.push_back({tick, 1 + pick(random, 12), 1 + pick(random, 2), OP_FLAG_SPELL, team});
    }
    return ops;
}

TickHandler sendCommands(const std::vector<Op>& ops)
{
    return [&ops](Battle& battle) {
        const auto now = std::ranges::lower_bound(ops, battle.ticks, {}, &Op::tick);
        if (now != ops.end() && now->tick == battle.ticks)
            battle.round.addRealtimeOp(*now);
    };
}

// --- one round

class Round
{
public:
    Round(const Tables& tables, unsigned seed) : tables_(tables), random_(seed), seed_(seed) {}

    /// Whether all ways to compute a random fight had the same result.
    bool run()
    {
        fight_.attacker = randomTeam(tables_, random_, 1);
        Option& option = fight_.option;
        option.fight_env = 1 + pick(random_, 3);
        option.mode = option.fight_env == FIGHT_ENV_RT || pick(random_, 5) ? MODE_GLOBAL_MANUAL : MODE_GLOBAL_AUTO;
        for (int i = 0; i < 64; ++i)
            option.urandom.push_back(pick(random_, 10000));
        const bool isAgainstMonsters = option.fight_env == FIGHT_ENV_PVE && pick(random_, 3);
        fight_.defender = isAgainstMonsters ? randomMonsters(tables_, random_) : randomTeam(tables_, random_, 2);
        return option.fight_env == FIGHT_ENV_RT ? isSameForBothPlayers() : isReproducible();
    }

    std::string result; // of the first computation

private:
    bool isReproducible()
    {
        const auto live = compute(tables_, fight_, manualPlay(Random(random_())));
        return isReplayed(live, live ? live->commands : std::vector<Op>());
    }

    bool isSameForBothPlayers()
    {
        const std::vector<Op> ops = liveCommands(random_);
        const auto live = compute(tables_, fight_, sendCommands(ops));
        const Fight mirrored{fight_.defender, fight_.attacker, fight_.option};
        return isReplayed(live, ops) &&
               isSame("the other player's fight", sharedText(live, SIDE_ATTACKER),
                      sharedText(compute(tables_, mirrored, sendCommands(ops)), SIDE_DEFENDER));
    }

    bool isReplayed(const std::optional<FightResult>& live, const std::vector<Op>& commands)
    {
        result = textOf(live);
        const Fight replay = replayOf(fight_, commands);
        return isSame("the replay with a screen", result, textOf(compute(tables_, replay, updateScreen))) &&
               isSame("the replay without a screen", result, textOf(compute(tables_, replay, {})));
    }

    bool isSame(const char* name, const std::string& one, const std::string& other) const
    {
        if (one == other)
            return true;
        fmt::print("seed {}, environment {}, mode {}: {} ends differently\n{}\n{}\n", seed_, fight_.option.fight_env,
                   fight_.option.mode, name, one, other);
        return false;
    }

    const Tables& tables_;
    Random random_;
    unsigned seed_;
    Fight fight_;
};

}

int main(int count, char** arguments)
{
    const int rounds = count > 1 ? std::atoi(arguments[1]) : 1000;
    const int seed = count > 2 ? std::atoi(arguments[2]) : 1;
    const Tables tables;
    int faults = 0, fights = 0;
    uint64_t checksum = 14695981039346656037u;
    for (int i = 0; i < rounds; ++i) {
        Round round(tables, static_cast<unsigned>(seed + i));
        faults += !round.run();
        fights += !round.result.empty();
        for (const char letter : round.result)
            checksum = (checksum ^ static_cast<unsigned char>(letter)) * 1099511628211u;
    }
    fmt::print("{} of {} teams could fight, {} fights had different results, checksum {:x}\n", fights, rounds, faults,
               checksum);
    return faults > 0;
}
