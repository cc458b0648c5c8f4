#pragma once
#include "app/models/logic/Battle.h"
#include "app/views/battle/FrameEvents.h"
#include "vz/Node.h"
#include <optional>

namespace battle {

class BattleRole;

/// Controls a fighter for a while. A fighter has one action at a time; a new one checks whether it may replace the old
/// one.
class RoleAction : public std::enable_shared_from_this<RoleAction>
{
public:
    enum Type { Cheer, Ready, Skill, Hit, Die, Transback, Transfer, Move, Nothing };

    explicit RoleAction(Type type) : type(type) {}
    virtual ~RoleAction() = default;

    const Type type;
    virtual void exe(BattleRole& role) = 0;
    /// Called every frame.
    virtual void updateAction(BattleRole&) {}
    virtual bool canReplace(const RoleAction& installed) const { return installed.type != type; }
    /// Whether a unit that protects another one can be sent back to its place during this action.
    virtual bool canHelpBack() const { return true; }
    /// Called when another action replaces it, also before it has ended.
    virtual void dispose(BattleRole&) {}

    /// The destination of a dash.
    virtual std::optional<vz::Vec2> destination() const { return {}; }

protected:
    /// Wraps a callback so that it does nothing once another action has taken over.
    std::function<void()> whileRunning(BattleRole& role, std::function<void()> call);
};
using Action = std::shared_ptr<RoleAction>;

/// Strikes a victory pose every so many seconds.
Action cheer(float interval);
/// Stands ready to fight, in the pose for the unit's state. Falls when the unit is dead.
Action standReady();
/// The strike itself.
Action skill(const logic::Casting& casting, FrameEvents events);
Action hit(const logic::Effect* effect);
/// Falls and fades out. A unit that can be revived stays until `removeDead`.
Action die();
/// Removes a dead unit at the end of a wave.
void removeDead(BattleRole& role);
Action walk(vz::Vec2 to);

/// Ends what the fighter does, and leaves it to a story or a script to move it.
Action doNothing();

struct TransferOptions
{
    vz::Vec2 to;
    float time = 0;
    int face = 0; // side to face at the end; 0: unchanged
    bool isBack = false;
    bool walks = false; // otherwise slides
    bool keepsPose = false;
    bool stays = false; // doesn't return to the default action at the end
    const logic::Casting* casting = nullptr;
    FrameEvents events = {};
};
/// Moves to the place of the strike.
Action transfer(TransferOptions options);
/// Moves back to the fighter's place.
Action transferBack(const BattleRole& role, const logic::Casting* casting, float time = .11f, bool walks = false);

}
