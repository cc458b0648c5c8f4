#pragma once
#include "app/rules/engine.h"

/// How the tutorial changes a running fight. Each change is recorded among the wave's commands. The engine ignores this
/// kind, but whoever computes the fight again applies the same changes at the same ticks.
enum class Lesson {
    FillAnger = 1, ///< the unit with this guid
    HoldStrikes,   ///< units don't attack by themselves
    FreeStrikes,
    SetEnergy ///< the attackers' team
};

/// Applies a change and returns its command, to be recorded.
msg::Op applyLesson(logic::Battle& battle, Lesson lesson, int64_t value = 0);
bool isLesson(const msg::Op& command);
/// Applies the recorded changes for the battle's next tick.
void replayLessons(logic::Battle& battle, const google::protobuf::RepeatedPtrField<msg::Op>& commands);
