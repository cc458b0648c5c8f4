#pragma once
#include "app/models/logic/Engine.h"
#include "app/models/logic/JsonInput.h"

namespace logic {

/// Computes fights for a server: one wave each, JSON in and JSON out.
class FightHost
{
public:
    explicit FightHost(const Resources& res) : res_(res) {}

    struct Answer
    {
        std::string result;
        std::string trace; ///< a list of what happened tick by tick, when asked for
        std::string log;   ///< the engine's log, when asked for
        std::string error; ///< why there is no result
    };
    Answer fight(std::string_view text);
    Answer traceFight(std::string_view text);
    Answer logFight(std::string_view text);
    /// Shows a fight's input, a JSON text, on standard error in a form that people can read. Returns what is wrong with
    /// the text, if it is no JSON.
    static std::string errdump(std::string_view text);

private:
    std::unique_ptr<Battle> run(BattleEnvironment& env, std::string_view text, bool trace, std::string& error);

    const Resources& res_;
    JsonInput input_;
};

/// Writes the engine's errors to standard error.
class BattleEnvironmentServer : public BattleEnvironment
{
public:
    using BattleEnvironment::BattleEnvironment;
    void logBattleError(std::string_view text) override;
    void dumpInput(const std::string& text) override;
};

}
