#include "app/rules/tutorialcommands.h"

static constexpr int OP_FLAG_TUTORIAL = 3; // in addition to the engine's flags

/// Changes the fight. `value` is the attackers' new energy for `SetEnergy`, and the unit's guid for `FillAnger`.
static void apply(logic::Battle& battle, TutorialCommand kind, int64_t value)
{
    if (kind == TutorialCommand::SetEnergy)
        return battle.team(logic::SIDE_ATTACKER).setEnergy(static_cast<double>(value));
    for (auto team : battle.teams) {
        for (auto unit : team->units) {
            if (!unit)
                continue; // an empty place
            if (kind == TutorialCommand::FillAnger) {
                if (unit->guid == value)
                    unit->Set(logic::UNIT_ATTR_ANGER, unit->Get(logic::UNIT_ATTR_MAX_ANGER));
            } else { // `HoldStrikes` or `FreeStrikes`, for all units
                unit->ingoreStrike = kind == TutorialCommand::HoldStrikes;
            }
        }
    }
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
