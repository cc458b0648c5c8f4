#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"

/// Effects that revive or summon units.
namespace logic {
namespace {

/// Revives a dead ally at once or, with a duration, the target some rounds after its death.
class Revive : public Effect
{
public:
    static void cancelRevival(Unit& fallen)
    {
        for (size_t i = 0; i < fallen.effects.size(); ++i)
            if (Effect* held = fallen.effects[i];
                held->valid && held->ei->effect_type == REVIVAL && static_cast<Revive*>(held)->isWaiting_)
                held->end();
    }

private:
    enum { ROUNDS, MAXIMUM, HP_BASIS = 3, FIRST_SHOW, CHANCE = 9, HP_SHARE, HP_PLUS, ANGER };

    void Listen() override
    {
        Effect::Listen();
        if (ei->duration != 0) {
            listen(EVENT_DIED);
            listen(EVENT_AFTER_ROUND);
        }
    }

    bool IsShowWhenDied() const override { return isCounting_ && !battle->BattleDone(); }

    void apply() override
    {
        if (ei->duration != 0) // waits for the target's death
            return;
        Unit* last = nullptr; // of the dead
        for (Unit* unit : source->team()->units)
            if (unit && unit != source && unit->isDeadForGood() && (!last || unit->died_order > last->died_order))
                last = unit;
        if (last)
            revive(last);
    }

    void OnDied(event::Died& event) override
    {
        if (event.unit != target || isWaiting_ || !happen(args[CHANCE]))
            return;
        rounds_ = args[ROUNDS];
        target->state = UNIT_STATE_ZOMBIE;
        isWaiting_ = true;
        if (args[FIRST_SHOW] != 0) {
            isCounting_ = true;
            ChangeEffectShow(whole(args[FIRST_SHOW] + args[ROUNDS] - 1)); // one animation for each number
        }
    }

    void OnAfterRound(event::AfterRound&) override
    {
        if (!isWaiting_)
            return;
        if (rounds_ <= 1) {
            isCounting_ = false;
            RemoveEffectShow();
            revive(target);
        } else {
            --rounds_;
            if (isCounting_)
                ChangeEffectShow(buff_effect_id - 1);
        }
    }

    void revive(Unit* unit)
    {
        if (!unit->Died())
            return;
        const double basis = get(unit, args[HP_BASIS] == 0 ? UNIT_ATTR_MAX_HP : UNIT_ATTR_ATTACK);
        unit->Set(UNIT_ATTR_HP, std::ceil(basis * args[HP_SHARE] + args[HP_PLUS]));
        constexpr int KEEPS_ANGER = -1;
        if (args[ANGER] != KEEPS_ANGER)
            unit->Set(UNIT_ATTR_ANGER, std::floor(args[ANGER]));
        unit->state = UNIT_STATE_IDLE;
        unit->ResetPos();
        ++unit->team()->live_unit_count;
        rejoinTurnOrder(unit);
        casting->revive_unit = unit;
        env->onRevive(unit, target, this);
        isWaiting_ = false;
        if (++revivals_ == args[MAXIMUM])
            end();
        battle->ActionBeforeFight(unit); // its before-fight spells work again, as at the start of the wave
        battle->Track(event::Revive{unit});
    }

    /// A revived unit acts in this round, unless its turn in the order has passed.
    void rejoinTurnOrder(Unit* unit)
    {
        Group& order = battle->warriors;
        if (std::find(order.list.begin(), order.list.end(), unit) == order.list.end())
            order.Join(unit);
        if (battle->cur_unit && order.IsBefore(unit, battle->cur_unit))
            unit->lastRound = battle->round.round;
    }

    /// When this was the target's last pending revival, the unit is dead for good.
    void remove() override
    {
        if (!isWaiting_ || target->state != UNIT_STATE_ZOMBIE)
            return;
        isWaiting_ = false;
        for (const Effect* other : target->effects)
            if (other->valid && other->ei->effect_type == ei->effect_type &&
                static_cast<const Revive*>(other)->isWaiting_)
                return;
        target->state = UNIT_STATE_DEATH;
        battle->warriors.Leave(target);
    }

    double rounds_ = 0;
    int revivals_ = 0;
    bool isWaiting_ = false;
    bool isCounting_ = false; // the countdown is shown
};

const Register revive = effectType<Revive>(27, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    const bool isInstant = row.duration == 0;
    return hasNoFault({{row.duration < 0, "duration < 0"},
                       {isInstant && (arg[0] > 0 || arg[1] > 0), "duration == 0 and arg0/1 > 0"},
                       {isInstant && arg[2] != 1, "duration == 0 and arg2 ~= 1"},
                       {arg[3] != 0 && arg[3] != 1, "arg3 ~= 0/1"},
                       {!isChance(arg[9]), "arg9 not in (0,1]"},
                       {arg[10] <= 0, "arg10 <= 0"},
                       {arg[12] < 0 && arg[12] != -1, "arg12 < 0 and arg12 ~= -1"}},
                      report);
});

/// Summons creatures on the caster's side.
class Summoning : public Effect
{
    enum { PLACE, REPLACES, HERO, COUNT, ATTACK = 9, DEFENCE, HP, OTHERS };

    void apply() override
    {
        const int count = args[COUNT] == 0 ? 1 : whole(args[COUNT]);
        for (int i = 0; i < count; ++i)
            if (!summon())
                break;
    }

    bool isFree(int place) const
    {
        const Unit* unit = source->team()->at(place);
        return (!unit || unit->isDeadForGood()) && !source->team()->isReservedForExile(place);
    }

    /// A free place: the one that the row names, or the next free one after it. If the row names none (0), a random
    /// free place. 0 when all are taken.
    int choosePlace()
    {
        // The free places, from the named one on. After place 6 follows place 1.
        std::array<int, TEAM_MAX_UNIT_SIZE> free{};
        size_t count = 0;
        const int first = std::max(1, whole(args[PLACE]));
        for (int step = 0; step < TEAM_MAX_UNIT_SIZE; ++step)
            if (const int place = (first - 1 + step) % TEAM_MAX_UNIT_SIZE + 1; isFree(place))
                free[count++] = place;
        if (count == 0)
            return 0;
        const bool isRandom = args[PLACE] == 0 && count > 1;
        return free[isRandom ? battle->althm.index(count) : 0];
    }

    Unit* weakestOwnSummon() const
    {
        Unit* weakest = nullptr;
        for (Unit* unit : source->team()->units)
            if (unit && unit->type == UNIT_TYPE_SUMMONING && unit->caller == source && !unit->Died() &&
                (!weakest || unit->Get(UNIT_ATTR_HP) < weakest->Get(UNIT_ATTR_HP)))
                weakest = unit;
        return weakest;
    }

    bool summon()
    {
        Battle::ChainGuard chain(*battle); // the new unit's first spells can summon others, and so on without end
        if (!chain.mayContinue())
            return false;
        int place = choosePlace();
        Unit* replaced = nullptr;
        if (place == 0 && args[REPLACES] == 1) { // all places are taken: an earlier summoned unit gives up its own
            replaced = weakestOwnSummon();
            place = replaced ? replaced->place : 0;
        }
        if (place == 0) {
            battle->logBattle("[EFFECT SUMMONING NO POSITION]: unit:{}", target->guid);
            return false;
        }
        Unit* unit = create(place);
        if (!unit)
            return false;
        takePlace(unit, replaced);
        joinTurnOrder(unit);
        env->callUnit(unit, this);
        battle->ActionBeforeFight(unit);
        battle->Track(event::Summoning{unit});
        return true;
    }

    Unit* create(int place)
    {
        Unit* unit = battle->arena.make<Unit>(battle);
        if (!unit->InitBySummoning(entryOf(args[HERO]), place, source->side, source->level, source->quality,
                                   source->grade, source)) {
            battle->logBattleError("[EFFECT SUMMONING ERROR]: unit:entry:{}", numberText(args[HERO]));
            return nullptr;
        }
        unit->guid = battle->counter();
        unit->is_auto = &source->team()->is_auto;
        inheritAttributes(unit);
        return unit;
    }

    /// Puts the unit on its place, instead of another summoned unit or a fallen one.
    void takePlace(Unit* unit, Unit* replaced)
    {
        Team& team = *source->team();
        if (replaced) {
            replaced->KilledForce(source, casting);
            Revive::cancelRevival(*replaced);
        } else if (Unit* fallen = team.at(unit->place); fallen && fallen->type != UNIT_TYPE_SUMMONING) {
            team.benches.push_back(fallen); // comes back for the fight's result, where summoned units don't count
        }
        team.at(unit->place) = unit;
        ++team.live_unit_count;
    }

    void inheritAttributes(Unit* unit) const
    {
        for (int id = 1; id < UNIT_ATTR_END; ++id) {
            const double base = source->GetBase(id);
            if (id == UNIT_ATTR_ATTACK)
                unit->Set(id, base * args[ATTACK]);
            else if (id == UNIT_ATTR_DEFENCE)
                unit->Set(id, base * args[DEFENCE]);
            else if (id == UNIT_ATTR_MAX_HP)
                unit->Set(id, std::floor(base * args[HP]));
            else
                unit->Set(id, id == UNIT_ATTR_ANGER ? 0 : base * args[OTHERS]);
        }
        unit->Set(UNIT_ATTR_HP, unit->Get(UNIT_ATTR_MAX_HP));
    }

    /// A summoned unit acts in this round, unless its turn has passed. By the game's rules, that is so at the beginning
    /// of the order, and between two units that have acted.
    void joinTurnOrder(Unit* unit)
    {
        const int now = battle->round.round;
        const size_t at = battle->warriors.Join(unit);
        const auto& order = battle->warriors.list;
        const auto hasActed = [&](size_t position) { return order[position]->lastRound == now; };
        const bool isFirst = at == 0, isLast = at + 1 == order.size();
        const bool hasTurnPassed = !isLast && (isFirst || (hasActed(at - 1) && hasActed(at + 1)));
        if (hasTurnPassed)
            unit->lastRound = now;
    }
};

const Register summoning = effectType<Summoning>(53, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault({{row.duration != 0, "duration ~= 0"},
                       {arg[0] < 0 || arg[0] > 6, "arg0 invalid"},
                       {arg[1] != 0 && arg[1] != 1, "arg1 ~= 0/1"},
                       {arg[2] == 0, "arg2 == 0"},
                       {arg[11] == 0, "arg11 == 0"}},
                      report);
});

}
}
