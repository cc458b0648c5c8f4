#pragma once
#include "app/models/logic/FightInput.h"
#include <simdjson.h>

namespace logic {

/// Reads fight inputs. Missing members are 0, empty or their default. Members of the wrong type make the input invalid.
class JsonInput
{
public:
    struct Fight
    {
        FightTeamArg attacker;
        FightTeamArg defender;
        Option option;
    };
    /// False when the input is invalid; `error` then says why.
    bool read(std::string_view text, Fight& fight, std::string& error);

private:
    simdjson::dom::parser parser_;
};

}
