#pragma once
#include "app/rules/engine.h"

/// A command by which the tutorial changes a running fight. It is recorded among the wave's commands. The engine
/// ignores it; a replay and the server's check apply it again at the same tick.
enum class TutorialCommand {
    FillAnger = 1, ///< the unit with this guid
    HoldStrikes,   ///< no unit makes its basic attacks
    FreeStrikes,   ///< they make them again
    SetEnergy      ///< the attackers' team
};

/// Applies the command and returns its record.
msg::Op applyTutorialCommand(logic::Battle& battle, TutorialCommand kind, int64_t value = 0);
bool isTutorialCommand(const msg::Op& command);
/// Applies the recorded commands for the battle's next tick.
void replayTutorialCommands(logic::Battle& battle, const google::protobuf::RepeatedPtrField<msg::Op>& commands);
