#pragma once
#include "app/models/logic/Engine.h"
#include <gtest/gtest.h>

/// Small fights by hand, on the rows of tests/fights/data.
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

/// A team of a player. Its strikes go through any defence.
inline logic::FightTeamArg team(const std::vector<Hero>& heroes)
{
    logic::FightTeamArg team;
    team.team_info.refer = 1;
    for (const Hero& hero : heroes) {
        logic::FightUnitArg& unit = team.team_info.units.emplace_back();
        unit.refer = 501;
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

/// Between two players, every draw in the middle.
inline logic::Option options()
{
    logic::Option option;
    option.fight_env = logic::FIGHT_ENV_PVP;
    option.urandom.assign(64, 5000);
    return option;
}

/// Keeps the errors that the engine reports.
struct Environment : logic::BattleEnvironment
{
    Environment() : BattleEnvironment(rows()) {}
    void logBattleError(std::string_view line) override { errors.emplace_back(line); }
    std::vector<std::string> errors;
};

struct Fight
{
    Fight(const logic::FightTeamArg& attacker, const logic::FightTeamArg& defender,
          const logic::Option& option = options())
        : battle(engine.Fight(attacker, defender, option, error))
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

}
