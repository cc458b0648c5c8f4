/*
 * Changes a running battle for the tutorial and packs each change into a command, from which a
 * replay can repeat it. Live use and replay go through the same function, so both have the same
 * effect.
 */
#include "app/rules/lessons.h"

static constexpr int OP_FLAG_LESSON = 3; // in addition to the engine's flags

static void apply(logic::Battle& battle, Lesson lesson, int64_t value)
{
    // Here the value is an amount of energy, for FillAnger it is a unit's guid.
    if (lesson == Lesson::SetEnergy)
        return battle.team(logic::SIDE_ATTACKER).setEnergy(static_cast<double>(value));
    for (auto team : battle.teams) {
        for (auto unit : team->units) {
            if (unit && lesson != Lesson::FillAnger)
                unit->ingoreStrike = lesson == Lesson::HoldStrikes;
            else if (unit && unit->guid == value)
                unit->Set(logic::UNIT_ATTR_ANGER, unit->Get(logic::UNIT_ATTR_MAX_ANGER));
        }
    }
}

msg::Op applyLesson(logic::Battle& battle, Lesson lesson, int64_t value)
{
    apply(battle, lesson, value);
    msg::Op command;
    command.set_tick(battle.ticks);
    // The guid field carries the value whatever the lesson, and the replay reads it back from
    // there.
    command.set_guid(value);
    command.set_flag(OP_FLAG_LESSON);
    command.set_mode(static_cast<int>(lesson));
    return command;
}

bool isLesson(const msg::Op& command)
{
    return command.flag() == OP_FLAG_LESSON;
}

void replayLessons(logic::Battle& battle, const google::protobuf::RepeatedPtrField<msg::Op>& commands)
{
    // Only commands with exactly the current tick apply, so a tick that is passed without this
    // call loses its changes.
    for (auto& command : commands)
        if (isLesson(command) && command.tick() == battle.ticks)
            apply(battle, static_cast<Lesson>(command.mode()), command.guid());
}
