#pragma once
#include "app/models/logic/Battle.h"
#include "app/views/battle/FrameEvents.h"
#include "vz/Node.h"
#include <optional>

namespace battle {

class BattleRole;

/// Drives a fighter for a while. He has one action at a time; a new one asks whether it may take the place of the old.
class RoleAction : public std::enable_shared_from_this<RoleAction>
{
public:
    enum Type { Idle, Fidle, Skill, Hit, Die, Dispose, Transback, Transfer, Move, Help, Act };

    explicit RoleAction(Type type) : type(type) {}
    virtual ~RoleAction() = default;

    const Type type;
    virtual void exe(BattleRole& role) = 0;
    /// Every frame.
    virtual void updateAction(BattleRole&) {}
    virtual bool canReplace(const RoleAction& installed) const { return installed.type != type; }
    /// Whether a helper who does this may be put back at his place.
    virtual bool canHelpBack() const { return true; }
    /// Another action takes its place.
    virtual void dispose(BattleRole&) {}

    /// Where a dash leads.
    virtual std::optional<vz::Vec2> destination() const { return {}; }

protected:
    /// For callbacks that may come when another action has taken over.
    std::function<void()> whileRunning(BattleRole& role, std::function<void()> call);
};
using Action = std::shared_ptr<RoleAction>;

/// Stands at ease; with an interval he strikes a victory pose every so many seconds.
Action idle(std::optional<float> interval = {});
/// Ready to fight, in the pose of his unit's state. Falls when the unit is dead.
Action fidle();
/// The strike itself.
Action skill(const logic::Casting& casting, FrameEvents events);
Action hit(const logic::Effect* effect);
/// Falls and fades. Whoever waits to be revived stays until `removeDead`.
Action die();
/// The wave is over: the dead go now.
void removeDead(BattleRole& role);
Action fadeAway();
Action walk(vz::Vec2 to);

/// A story says what he does.
Action act();

struct TransferOptions
{
    vz::Vec2 to;
    float time = 0;
    int face = 0; // the side that he faces at the end; 0 leaves it
    bool isBack = false;
    bool walks = false; // else he slides
    bool keepsPose = false;
    bool stays = false; // doesn't rest at the end
    const logic::Casting* casting = nullptr;
    FrameEvents events = {};
};
/// On the way to where he strikes.
Action transfer(TransferOptions options);
/// On the way home.
Action transferBack(const BattleRole& role, const logic::Casting* casting, float time = .11f, bool walks = false);

}
