#pragma once
#include "app/models/logic/FightInput.h"
#include <simdjson.h>

namespace logic {

/// Reads fight inputs. What is missing counts as 0, empty or its default; what has the wrong form refuses the input.
class JsonInput
{
public:
    struct Fight
    {
        FightTeamArg attacker;
        FightTeamArg defender;
        Option option;
    };
    /// False when it is none; `error` then says why.
    bool read(std::string_view text, Fight& fight, std::string& error);

private:
    simdjson::dom::parser parser_;
};

}
