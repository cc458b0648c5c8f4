#include "app/rules/tutorialcommands.h"

static constexpr int OP_FLAG_TUTORIAL = 3; // in addition to the engine's flags

static void fillAnger(logic::Battle& battle, int64_t guid)
{
    for (auto team : battle.teams)
        for (auto unit : team->units)
            if (unit && unit->guid == guid) // null: an empty place
                unit->Set(logic::UNIT_ATTR_ANGER, unit->Get(logic::UNIT_ATTR_MAX_ANGER));
}

/// Keeps all units from making their basic attacks, or lets them go on.
static void holdBasicAttacks(logic::Battle& battle, bool areHeld)
{
    for (auto team : battle.teams)
        for (auto unit : team->units)
            if (unit) // null: an empty place
                unit->ingoreStrike = areHeld;
}

/// `value` is the attackers' new energy for `SetEnergy`, and the unit's guid for `FillAnger`.
static void apply(logic::Battle& battle, TutorialCommand kind, int64_t value)
{
    if (kind == TutorialCommand::SetEnergy)
        return battle.team(logic::SIDE_ATTACKER).setEnergy(static_cast<double>(value));
    if (kind == TutorialCommand::FillAnger)
        return fillAnger(battle, value);
    holdBasicAttacks(battle, kind == TutorialCommand::HoldStrikes); // else `FreeStrikes`
}

msg::Op applyTutorialCommand(logic::Battle& battle, TutorialCommand kind, int64_t value)
{
    apply(battle, kind, value);
    msg::Op command;
    command.set_tick(battle.ticks);
    command.set_guid(value); // read again as `value` by replayTutorialCommands
    command.set_flag(OP_FLAG_TUTORIAL);
    command.set_mode(static_cast<int>(kind));
    return command;
}

bool isTutorialCommand(const msg::Op& command)
{
    return command.flag() == OP_FLAG_TUTORIAL;
}

void replayTutorialCommands(logic::Battle& battle, const google::protobuf::RepeatedPtrField<msg::Op>& commands)
{
    for (auto& command : commands)
        if (isTutorialCommand(command) && command.tick() == battle.ticks)
            apply(battle, static_cast<TutorialCommand>(command.mode()), command.guid());
}
