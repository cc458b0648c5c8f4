#include "app/views/battle/RoleAction.h"
#include "app/views/battle/BattleField.h"
#include "app/views/battle/BattleRole.h"

namespace battle {

using vz::Vec2;

namespace {

constexpr int POSES = 4736;                   // tag of the victory poses
constexpr const char* HIT_STILL = "hitStill"; // the reason why a figure pauses

/// Whether the unit sleeps. Effects that put to sleep are known by the animation over the sleeper's head.
bool isAsleep(const logic::Unit& unit)
{
    constexpr int SLEEP_ANIMATION = 9;
    return std::ranges::any_of(unit.effects, [](const logic::Effect* effect) {
        return effect->valid && effect->buff_effect_id == SLEEP_ANIMATION;
    });
}

/// Whether a spell of its own keeps the unit in one pose: it holds an enemy, or has thorns.
bool holdsPose(const logic::Unit& unit)
{
    bool hasThorns = unit.IsBounce();
    return unit.IsYokeSource() || hasThorns;
}

/// The animation of a fighter who waits.
const char* restingPose(const logic::Unit& unit)
{
    if (holdsPose(unit))
        return "hold";
    if (unit.IsFocoEnergia()) // gathers strength for a strike
        return "skillbs";
    if (unit.IsControlled() || unit.IsYoke())
        return isAsleep(unit) ? "asleep" : "weak";
    return "fidle"; // ready to fight
}

/// Stands at ease and strikes a victory pose, again and again.
class CheerAction : public RoleAction
{
public:
    explicit CheerAction(float interval) : RoleAction(Cheer), interval_(interval) {}

    void exe(BattleRole& role) override
    {
        if (role.actionName() != "idle")
            role.playAction("idle", vz::LOOPS);
        auto pose = [&role] { role.playAction("style", vz::ONCE, [&role] { role.playAction("idle", vz::LOOPS); }); };
        role.run(vz::forever(vz::seq(vz::call(pose), vz::wait(interval_))), POSES);
    }
    void dispose(BattleRole& role) override { role.stop(POSES); }

private:
    float interval_; // seconds from one pose to the next
};

/// Stands ready to fight. Falls when the unit is dead.
class ReadyAction : public RoleAction
{
public:
    ReadyAction() : RoleAction(Ready) {}

    void exe(BattleRole& role) override { role.playAction(restingPose(*role.unit()), vz::LOOPS); }
    void updateAction(BattleRole& role) override
    {
        bool getsMoreHits = role.standStiff; // of the same spell: the dead fall after the last one
        if (role.unit()->Died() && !getsMoreHits)
            role.setAction(die());
        else if (auto pose = restingPose(*role.unit()); role.actionName() != pose)
            role.playAction(pose, vz::LOOPS);
    }
};

class SkillAction : public RoleAction
{
public:
    SkillAction(const logic::Casting& casting, FrameEvents events)
        : RoleAction(Skill), casting_(casting), events_(std::move(events))
    {}

    void exe(BattleRole& role) override
    {
        role.stopMove();
        role.stopSlide();
        auto mark = casting_.mark;
        if (mark && mark != role.unit() && mark->side != role.unit()->side)
            role.faceAt(mark->side);
        role.playAction(BattleRole::getActionName(casting_.spell->show.action_name), vz::ONCE,
                        whileRunning(role, [&role] { role.setDefaultAction(); }), events_);
    }
    bool canReplace(const RoleAction&) const override { return true; }
    bool canHelpBack() const override { return false; }

private:
    const logic::Casting& casting_;
    FrameEvents events_;
};

/// The reaction to a hit. While more hits of the same spell follow, the figure stays in this pose and shakes.
class HitAction : public RoleAction
{
public:
    explicit HitAction(const logic::Effect* effect) : RoleAction(Hit), effect_(effect) {}

    void exe(BattleRole& role) override
    {
        bool hasThorns = role.unit()->IsBounce();
        role.playAction(hasThorns ? "hit2" : "hit", vz::ONCE, whileRunning(role, [&role] {
                            role.stopShudder();
                            role.setDefaultAction();
                        }));
        if (!role.canShudder())
            return;
        if (effect_)
            role.setPauseFlag(HIT_STILL, effect_->ei->show.many_hit == 1);
        if (role.hasPauseFlag(HIT_STILL))
            role.shudder();
    }
    void updateAction(BattleRole& role) override
    {
        bool getsMoreHits = role.standStiff;
        if (!getsMoreHits)
            release(role);
    }
    bool canReplace(const RoleAction& installed) const override
    {
        switch (installed.type) {
        case Cheer:
        case Ready:
        case Hit:
        case Transback: // the way back from a strike: it ends at once, at the fighter's place
            return true;
        case Transfer: // the way to a strike, which must follow
        case Skill:
        case Move: // the figure would glide on in the pose of the hit
        case Die:
        case Nothing: // a story controls the fighter
            break;
        }
        return false;
    }
    void dispose(BattleRole& role) override { release(role); }

private:
    /// Lets the figure move again.
    static void release(BattleRole& role)
    {
        role.setPauseFlag(HIT_STILL, false);
        role.stopShudder();
    }

    const logic::Effect* effect_;
};

/// Falls and fades out. A unit that can still be revived stays until the wave is over.
class DieAction : public RoleAction
{
public:
    DieAction() : RoleAction(Die) {}

    void exe(BattleRole& role) override
    {
        if (!role.field.isFirstFight) // in which nobody falls
            role.playAction("die", vz::ONCE, whileRunning(role, [this, &role] { fadeOnce(role); }));
        role.hideAllBuffs();
    }
    void updateAction(BattleRole& role) override
    {
        if (role.unit()->isDeadForGood()) // it could have been revived until now
            fadeOnce(role);
    }
    /// The wave is over, and nobody can be revived any more: fades the figure out, then removes it.
    void remove(BattleRole& role)
    {
        endsWithRemoval_ = true;
        fade(role);
    }

private:
    void fadeOnce(BattleRole& role)
    {
        bool canBeRevived = role.unit()->state == logic::UNIT_STATE_ZOMBIE;
        if (!fades_ && !canBeRevived)
            fade(role);
    }
    void fade(BattleRole& role)
    {
        fades_ = true;
        if (role.field.isFirstFight && role.unit()->side == logic::SIDE_ATTACKER) // the heroes stay visible
            return;
        role.fadeOut(whileRunning(role, [this, &role] {
            if (endsWithRemoval_)
                role.field.removeRole(role.unit()->rid);
        }));
    }

    bool fades_ = false;
    bool endsWithRemoval_ = false;
};

class MoveAction : public RoleAction
{
public:
    explicit MoveAction(Vec2 to) : RoleAction(Move), to_(to) {}
    void exe(BattleRole& role) override
    {
        role.walkTo(to_, whileRunning(role, [&role] { role.setDefaultAction(); }));
    }

private:
    Vec2 to_;
};

/// Does nothing by itself: a story controls the fighter.
class NoAction : public RoleAction
{
public:
    NoAction() : RoleAction(Nothing) {}
    void exe(BattleRole&) override {}
    void dispose(BattleRole& role) override { role.stopMove(); }
};

/// Takes the fighter to the place of a strike, or back.
class TransferAction : public RoleAction
{
public:
    TransferAction(Type type, TransferOptions options) : RoleAction(type), options_(std::move(options)) {}

    void exe(BattleRole& role) override
    {
        role.stopSlide();
        role.stopMove();
        afterimageAt_ = role.position;
        auto arrive = whileRunning(role, [this, &role] {
            dispose(role);
            if (!options_.stays)
                role.setDefaultAction();
        });
        if (options_.walks) {
            constexpr float AT_ONCE = 1e6f;
            float speed = options_.time > 0 ? (options_.to - role.position).length() / options_.time : AT_ONCE;
            role.walkTo(options_.to, arrive, speed);
        } else {
            if (!options_.keepsPose)
                role.playAction(holdsPose(*role.unit()) ? "hold" : "fidle", vz::LOOPS);
            role.slideTo(options_.to, options_.time, options_.isBack ? vz::Ease::SineOut : vz::Ease::SineIn, arrive);
        }
        runFrameEvents(role);
    }
    void updateAction(BattleRole& role) override
    {
        if (!role.isPause())
            runFrameEvents(role);
        // Some spells leave afterimages of the caster (`ghost`), at this distance from one another.
        auto distance = options_.casting ? static_cast<float>(options_.casting->spell->show.ghost) : 0;
        if (distance > 0 && (role.position - afterimageAt_).length() >= distance) {
            afterimageAt_ = role.position;
            role.leaveAfterimage();
        }
    }
    bool canReplace(const RoleAction&) const override { return true; }
    bool canHelpBack() const override { return false; }
    void dispose(BattleRole& role) override
    {
        role.stopMove();
        role.stopSlide();
        role.position = options_.to; // also if it hasn't arrived: the next action begins there
        if (options_.face)
            role.faceAt(options_.face);
    }
    std::optional<Vec2> destination() const override { return options_.to; }

private:
    void runFrameEvents(BattleRole& role)
    {
        auto events = options_.events.find(++frame_);
        if (events != options_.events.end())
            for (auto& event : events->second)
                role.field.runFrameEvent(event, role);
    }

    TransferOptions options_;
    Vec2 afterimageAt_;
    int frame_ = 0;
};

}

std::function<void()> RoleAction::whileRunning(BattleRole& role, std::function<void()> call)
{
    return [weak = weak_from_this(), &role, call = std::move(call)] {
        auto self = weak.lock();
        if (self && role.curAction() == self.get())
            call();
    };
}

Action cheer(float interval)
{
    return std::make_shared<CheerAction>(interval);
}
Action standReady()
{
    return std::make_shared<ReadyAction>();
}
Action skill(const logic::Casting& casting, FrameEvents events)
{
    return std::make_shared<SkillAction>(casting, std::move(events));
}
Action hit(const logic::Effect* effect)
{
    return std::make_shared<HitAction>(effect);
}
Action die()
{
    return std::make_shared<DieAction>();
}
Action walk(Vec2 to)
{
    return std::make_shared<MoveAction>(to);
}
Action doNothing()
{
    return std::make_shared<NoAction>();
}
Action transfer(TransferOptions options)
{
    return std::make_shared<TransferAction>(RoleAction::Transfer, std::move(options));
}

Action transferBack(const BattleRole& role, const logic::Casting* casting, float time, bool walks)
{
    auto& unit = *role.unit();
    return std::make_shared<TransferAction>(RoleAction::Transback,
                                            TransferOptions{.to = role.field.getStartPosition(unit.side, unit.place),
                                                            .time = time,
                                                            .face = unit.OtherSide(),
                                                            .isBack = true,
                                                            .walks = walks,
                                                            .casting = casting});
}

void removeDead(BattleRole& role)
{
    role.setAction(die()); // if the unit is falling already, it goes on with that
    dynamic_cast<DieAction&>(*role.curAction()).remove(role);
}

}
