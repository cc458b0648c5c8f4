#pragma once
#include "app/models/logic/Engine.h"
#include <gtest/gtest.h>

/// Helpers for tests of small fights, with the tables of tests/fights/data.
namespace fights {

inline const std::string FOLDER = FIGHTS_FOLDER;

inline const logic::Resources& rows()
{
    static const logic::Resources* rows = [] {
        auto res = new logic::Resources;
        EXPECT_TRUE(res->loadFolder(FOLDER + "/data", [](const std::string& line) { ADD_FAILURE() << line; }));
        return res;
    }();
    return *rows;
}

struct Hero
{
    int place = 1;
    double hp = 1000;
    double attack = 100;
    std::vector<logic::SpellArg> spells = {};
    std::vector<logic::AttributeArg> attributes = {};
    int64_t strike = 100;
    double ability = 100;
};

/// A player's team, whose attacks ignore defence.
inline logic::FightTeamArg team(const std::vector<Hero>& heroes)
{
    logic::FightTeamArg team;
    team.team_info.refer = 1;
    for (const Hero& hero : heroes) {
        logic::FightUnitArg& unit = team.team_info.units.emplace_back();
        unit.refer = 501; // any hero of the tables
        unit.position = hero.place;
        unit.strike = hero.strike;
        unit.spells = hero.spells;
        unit.ability = hero.ability;
        unit.attrs = {{logic::UNIT_ATTR_MAX_HP, hero.hp},
                      {logic::UNIT_ATTR_ATTACK, hero.attack},
                      {logic::UNIT_ATTR_IGNORE_DEFENCE_MUL, 1}};
        unit.attrs.insert(unit.attrs.end(), hero.attributes.begin(), hero.attributes.end());
    }
    return team;
}

/// A fight between two players, where all random numbers are in the middle of their range.
inline logic::Option options()
{
    logic::Option option;
    option.fight_env = logic::FIGHT_ENV_PVP;
    option.urandom.assign(64, 5000);
    return option;
}

/// Collects the engine's errors.
struct Environment : logic::BattleEnvironment
{
    explicit Environment(const logic::Resources& res) : BattleEnvironment(res) {}
    void logBattleError(std::string_view line) override { errors.emplace_back(line); }
    std::vector<std::string> errors;
};

struct Fight
{
    Fight(const logic::FightTeamArg& attacker, const logic::FightTeamArg& defender,
          const logic::Option& option = options(), const logic::Resources& res = rows())
        : env(res), battle(engine.Fight(attacker, defender, option, error))
    {}

    const logic::FightResult& run()
    {
        engine.run(*battle);
        return battle->result;
    }

    Environment env;
    logic::Engine engine{env};
    std::string error;
    std::unique_ptr<logic::Battle> battle;
};

/// The tables of tests/fights/data, and additional spells for one test.
struct Spells
{
    Spells()
    {
        res.loadFolder(FOLDER + "/data", [](const std::string& line) { ADD_FAILURE() << line; });
    }

    static logic::EffectRow effect(int type, int target, int duration, std::array<double, 13> arguments)
    {
        logic::EffectRow row;
        row.effect_type = type;
        row.target = target;
        row.duration = duration;
        row.chance = row.max_stack = 1;
        row.arg = arguments;
        row.stages = {{.delay = 0, .share = 1}}; // all damage at once
        return row;
    }

    /// Adds a basic attack with these effects, and returns its entry. The effects have the entries that follow it.
    int64_t strike(const std::vector<logic::EffectRow>& effects)
    {
        auto spell = std::make_unique<logic::SpellRow>();
        spell->entry = next_;
        spell->spellClass = logic::SPELL_CLASS_STRIKE;
        spell->trigger = logic::SPELL_TRIGGER_BY_ANGER;
        spell->hp_under = 1;
        for (const logic::EffectRow& effect : effects) {
            auto row = std::make_unique<logic::EffectRow>(effect);
            row->spell_id = spell->entry;
            row->entry = ++next_;
            spell->effects.push_back(row.get());
            res.effects[row->entry] = std::move(row);
        }
        const int64_t entry = spell->entry;
        res.spells[entry] = std::move(spell);
        next_ += 10;
        return entry;
    }

    logic::Resources res;

private:
    int next_ = 50000; // above all entries of the tables
};

}
