#pragma once
#include "app/rules/engine.h"

/// What a lesson does to a fight from outside. It goes among the wave's commands: the engine passes over their kind,
/// but whoever computes the fight again does the same at the same ticks.
enum class Lesson {
    FillAnger = 1, ///< of the unit with this guid
    HoldStrikes,   ///< nobody attacks by himself
    FreeStrikes,
    SetEnergy ///< of the attackers
};

/// Answers the command.
msg::Op teach(logic::Battle& battle, Lesson lesson, int64_t value = 0);
bool isLesson(const msg::Op& command);
/// Those that came before the battle's next tick.
void teachAgain(logic::Battle& battle, const google::protobuf::RepeatedPtrField<msg::Op>& commands);
