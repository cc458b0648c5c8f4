/*
 * Collects a record for each tick: the state of both teams, the operations and an error.
 * `NewRecord` has to come first once tracing is open, since the other methods write to the last
 * record and don't check that there is one.
 */
#include "app/models/logic/Tracer.h"
#include "app/models/logic/Team.h"
#include "app/models/logic/numbers.h"
#include <fmt/format.h>

namespace logic {

static Tracer::Side stateOf(const Team& team)
{
    // The team's energy is kept unrounded, unlike the units' values below.
    Tracer::Side side{{}, team.energy, team.maxEnergy};
    for (const Unit* unit : team.units)
        if (unit)
            side.units.push_back({unit->guid, unit->place, unit->refer, roundHalf(unit->Get(UNIT_ATTR_HP)),
                                  roundHalf(unit->Get(UNIT_ATTR_MAX_HP)), roundHalf(unit->Get(UNIT_ATTR_ANGER)),
                                  roundHalf(unit->Get(UNIT_ATTR_MAX_ANGER))});
    return side;
}

void Tracer::NewRecord(int tick)
{
    if (open_)
        records.push_back({tick});
}

void Tracer::RecordTeams(const Team& attacker, const Team& defender)
{
    if (!open_)
        return;
    Record& record = records.back();
    record.hasTeams = true;
    record.attacker = stateOf(attacker);
    record.defender = stateOf(defender);
}

void Tracer::RecordOp(const Op& op)
{
    if (open_)
        records.back().ops.push_back(
            fmt::format("flag:{},guid:{},spell:{},mode:{}", op.flag, op.guid, op.spell, op.mode));
}

void Tracer::RecordError(std::string_view text)
{
    // A later error in the same record replaces the earlier one.
    if (open_)
        records.back().error = text;
}

}
