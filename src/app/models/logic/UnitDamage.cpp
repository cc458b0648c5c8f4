#include "app/models/logic/Battle.h"
#include "app/models/logic/numbers.h"

/// How units lose and gain hp and anger, and die.
namespace logic {

static double roundUpAmount(double amount)
{
    return amount < 0 ? 0 : std::ceil(amount);
}

static double chanceAgainst(double chance, double resistance)
{
    return chance > resistance ? chance - resistance : 0;
}

/// The bonus of a critical hit; 0 for an ordinary one. Drawn once for all hits of an effect.
static double critBonus(const Unit& target, const Unit& source, const Casting* casting, Effect& effect)
{
    if (!effect.crited) { // not drawn yet
        effect.crited = true;
        effect.isCrit = target.battle->althm.Happen(
            chanceAgainst(source.Get(UNIT_ATTR_CRIT_PROB, casting), target.Get(UNIT_ATTR_ANTI_CRIT_PROB, casting)));
        effect.s_cm = effect.isCrit ? source.Get(UNIT_ATTR_CRIT_MUL, casting) : 0;
    }
    return effect.s_cm;
}

/// The reduction of a blocked hit; 0 for one that isn't blocked. Drawn once, too.
static double blockReduction(const Unit& target, const Unit& source, const Casting* casting, Effect& effect)
{
    if (!effect.isBlockDrawn) {
        effect.isBlockDrawn = true;
        effect.isBlocked = target.battle->althm.Happen(
            chanceAgainst(target.Get(UNIT_ATTR_BLOCK_PROB, casting), source.Get(UNIT_ATTR_ANTI_BLOCK_PROB, casting)));
        effect.t_bm = effect.isBlocked ? target.Get(UNIT_ATTR_BLOCK_MUL, casting) : 0;
    }
    return effect.t_bm;
}

void Unit::showDamage(double damage, Casting* casting, Effect* effect, const Hit& hit, const Outcome& outcome)
{
    if (hit.not_show_num) // then the screen shows nothing at all of the hit
        return;
    battle->env.showHpChangeEff({.unit = this,
                                 .num = -damage,
                                 .effect = effect,
                                 .crit = outcome.crit,
                                 .block = outcome.block,
                                 .isDamage = true,
                                 .isShield = outcome.shield,
                                 .isDodge = outcome.dodged,
                                 .is_link = hit.is_link});
    if (!hit.not_show_hit && damage != 0)
        battle->env.showRoleHit(this, casting, effect);
}

/// Lets the unit die if it has no hp left. Effects that hear of it may still save it, or kill it themselves.
void Unit::dieWithoutHp(Unit* source, Casting* casting, bool overTime)
{
    const auto isDying = [this] { return !Died() && Get(UNIT_ATTR_HP) <= 0; };
    if (isDying())
        battle->Track(event::BeforeUnitDied{this});
    if (isDying()) {
        WhenDied(source, casting, overTime);
        source->rewardKill(casting);
    }
}

void Unit::Damage(double damage, Unit* source, Casting* casting, Effect* effect, const Hit& hit)
{
    if (isLeader()) // leaders aren't on the board, so nothing can hurt them
        return;
    if (Died()) { // the screen still shows that it is hit
        battle->env.showRoleHit(this, casting, effect);
        return;
    }
    Battle::ChainGuard chain(*battle); // stops effects that trigger one another without end
    if (battle->TimeDone() || !chain.mayContinue())
        return;

    Outcome outcome;
    const bool isSourceBlind = casting->can_dodged && effect->source->is_blind > 0; // then it misses
    outcome.dodged = casting->isDodgedBy(this) || isSourceBlind;
    const bool isInvincible = is_invincible > 0 && !hit.is_link; // it still takes its share of linked units' damage
    if (outcome.dodged || isInvincible)
        damage = 0;
    else
        damage = modifyDamage(damage, source, casting, effect, hit, outcome);
    damage = roundUpAmount(damage);

    showDamage(damage, casting, effect, hit, outcome);
    const double lost = loseHp(damage, source, casting);
    event::AfterDamage after{.source = source,
                             .target = this,
                             .damage = damage,
                             .casting = casting,
                             .overTime = hit.overTime,
                             .last_stage = hit.last_stage,
                             .stage_percent = hit.stage_percent,
                             .effect = effect,
                             .hp_delta = lost};
    battle->Track(after);
    if (Died()) // killed by an effect that heard of the hit: everything that follows a death has already happened
        return;
    if (outcome.crit)
        battle->Track(event::Crit{source, this});
    dieWithoutHp(source, casting, hit.overTime);
    battle->Track(event::AfterFinalDamage{after}); // now that the unit has survived the hit or died of it
}

/// The layers of a hit's damage, before effects change them. The damage goes through one after the other; each
/// multiplies it and adds to it. Direct damage begins as `base`, before the first layer. Other damage is added by
/// `LAYER_BASE`, so that the scales of the layers before that one only change direct damage.
static DamageDelta layersOf(double damage, const Unit& target, const Unit& source, const Casting& casting,
                            const Effect& effect)
{
    DamageDelta delta;
    if (effect.ei->effect_type == DIRECT_DAMAGE)
        delta.base = damage;
    else
        delta.layers[LAYER_BASE].value = damage;
    if (casting.spell->clas != SPELL_CLASS_SUPER) // ultimates ignore the units' own bonuses and reductions
        delta.layers[LAYER_ATTRIBUTES].scale += source.Get(UNIT_ATTR_GIVE_DMG_MUL) - target.Get(UNIT_ATTR_GET_DMG_MUL);
    return delta;
}

/// Applies the damage layers, crit, block, shields and links to the damage.
double Unit::modifyDamage(double damage, Unit* source, Casting* casting, Effect* effect, const Hit& hit,
                          Outcome& outcome)
{
    const bool isUltimate = casting->spell->clas == SPELL_CLASS_SUPER;
    const bool canCrit = hit.crit && !isUltimate, canBlock = hit.block && !isUltimate;
    const double crit = canCrit ? critBonus(*this, *source, casting, *effect) : 0;
    const double block = canBlock ? blockReduction(*this, *source, casting, *effect) : 0;
    outcome.crit = canCrit && effect->isCrit;
    outcome.block = canBlock && effect->isBlocked;

    if (!hit.skip_damage_layer) {
        DamageDelta delta = layersOf(damage, *this, *source, *casting, *effect);
        delta.percent = hit.stage_percent; // `damage` is that of all stages of the hit, and this one deals its share
        delta.crit = crit;                 // only for effects to read, as is the block: both are applied below
        delta.block = block;
        battle->Track(event::BeforeDamage{source, this, casting->spell, delta, casting, effect});
        damage = delta.damage(casting->damage);
    }

    constexpr double BLOCK_WEIGHT = 1.3; // how strongly it reduces the damage if the block is stronger than the crit
    const double surplus = crit - block;
    damage = surplus >= 0 ? damage * (1 + surplus) : damage / (1 - BLOCK_WEIGHT * surplus);

    if (!hit.skip_absorb)
        damage = absorb(damage, source, casting, effect, outcome);
    if (!hit.is_link) {
        event::LinkHp link{-damage, source, this, casting, effect};
        battle->Track(link);
        damage = -link.value;
    }
    return damage;
}

/// Takes off the damage that shields absorb, that other units share, and that is paid with anger.
double Unit::absorb(double damage, Unit* source, Casting* casting, Effect* effect, Outcome& outcome)
{
    event::Shield shield{source, this, casting, damage};
    battle->Track(shield);
    outcome.shield = shield.is_shield;
    event::Aoe aoe{source, this, casting, effect, shield.damage};
    battle->Track(aoe);
    event::DamageToAnger toAnger{source, this, casting, effect, aoe.damage};
    battle->Track(toAnger);
    return toAnger.damage;
}

/// Returns how much hp was really lost, and gives the unit anger for it.
double Unit::loseHp(double damage, Unit* source, Casting* casting)
{
    const double before = Get(UNIT_ATTR_HP);
    changeHp(-damage);
    const double lost = before - Get(UNIT_ATTR_HP);
    if (lost > 0) {
        if (source->side != side)
            source->stats.countDamage(lost, casting->spell->clas);
        stats.injure += lost;
        const double ratio = Get(UNIT_ATTR_HURT_ANGER_RATIO, casting);
        AngerUpdate(std::floor(lost / Get(UNIT_ATTR_MAX_HP) * ratio), casting);
    }
    return lost;
}

void Unit::rewardKill(Casting* casting)
{
    const double anger = std::floor(Get(UNIT_ATTR_KILL_ANGER, casting));
    if (anger != 0) {
        AngerUpdate(anger, casting);
        battle->env.showAttrChange(this, UNIT_ATTR_ANGER, anger > 0, nullptr);
    }
    const double energy = std::floor(Get(UNIT_ATTR_KILL_TEAM_ANGER, casting));
    if (energy != 0)
        team()->RecoverAnger(energy);
    ++stats.kill;
}

/// The bonus of critical healing; 0 for ordinary one. The chance counts less than for hits.
static double critBonusOfHealing(const Unit& source, const Casting* casting, Effect& effect)
{
    if (!effect.crited) { // not drawn yet
        const double chance = source.Get(UNIT_ATTR_CRIT_PROB, casting);
        effect.crited = true;
        effect.isCrit = chance > 0 && source.battle->althm.Happen(chance / (2 * chance + 1));
        effect.s_cm = effect.isCrit ? source.Get(UNIT_ATTR_CRIT_MUL, casting) : 0;
    }
    return effect.s_cm;
}

void Unit::Heal(double heal, Unit* source, Casting* casting, Effect* effect, const Healing& how)
{
    Battle::ChainGuard chain(*battle);
    if (Died() || battle->TimeDone() || !chain.mayContinue())
        return;
    bool isCrit = false;
    if (!how.is_exact) {
        if (how.crit && casting->spell->clas != SPELL_CLASS_SUPER) {
            heal *= 1 + critBonusOfHealing(*source, casting, *effect);
            isCrit = effect->isCrit;
        }
        event::LinkHp link{heal, source, this, casting, effect};
        battle->Track(link);
        heal = link.value;
    }
    heal = roundUpAmount(heal);
    if (!how.not_show_num)
        battle->env.showHpChangeEff({.unit = this, .num = heal, .effect = effect, .crit = isCrit});

    const double before = Get(UNIT_ATTR_HP);
    changeHp(heal);
    const double gained = Get(UNIT_ATTR_HP) - before;
    if (gained > 0)
        source->stats.heal += gained;
    battle->Track(event::AfterHeal{source, this, heal, casting, how.overTime, how.last_stage, effect});
}

/// Adds anger, or takes some away. The unit's bonuses for gains or losses change the amount. What it gains by round
/// actions also gets a bonus of its own, `UNIT_ATTR_ANGER_CUS_MUL`.
void Unit::AngerUpdate(double anger, const Casting* casting, const AngerBonus& bonus)
{
    if (Died() || battle->TimeDone())
        return;
    if (!bonus.skip_mul) {
        if (anger > 0) {
            const double ofRoundAction = bonus.round_action ? 1 + Get(UNIT_ATTR_ANGER_CUS_MUL, casting) : 1;
            anger = std::ceil(anger * (1 + Get(UNIT_ATTR_ANGER_ADD_MUL, casting)) * ofRoundAction);
        } else {
            anger = std::ceil(anger * (1 + Get(UNIT_ATTR_ANGER_SUB_MUL, casting)));
        }
    }
    changeAnger(anger);
}

void Unit::RecoverAngerByCast(Casting* casting)
{
    if (!casting->not_recover_anger && casting->ctype == CASTING_TYPE_ROUND)
        AngerUpdate(std::floor(Get(UNIT_ATTR_STRIKE_ANGER, casting)), casting, {.round_action = true});
}

void Unit::Interrupt(int intr_state)
{
    if (casting_ins)
        casting_ins->Interrupt(intr_state);
}

void Unit::WhenDied(Unit* source, Casting* casting, bool overTime)
{
    state = UNIT_STATE_DEATH;
    died_order = battle->counter();
    killer = source;
    Interrupt(INTERRUPT_STATE_IDLE);
    ClearAllEffectsWhenDied();
    --team()->live_unit_count;
    battle->env.showKillUnit(this, source, casting);
    killed_by_casting = casting;
    battle->Track(event::Died{this, source, casting, overTime});
    // A unit that will revive stays in the action order. Others are removed only now, because the events above still
    // need their position.
    if (state == UNIT_STATE_DEATH)
        battle->warriors.Leave(this);
}

void Unit::KilledForce(Unit* source, Casting* casting, const KillReward& reward)
{
    if (battle->TimeDone())
        return;
    if (reward.need_stats) { // the unit's whole hp counts as damage
        const double hp = Get(UNIT_ATTR_HP);
        source->stats.countDamage(hp, casting->spell->clas);
        stats.injure += hp;
        ++source->stats.kill;
    }
    attributes_.setBase(UNIT_ATTR_HP, 0);
    state = UNIT_STATE_DEATH; // before the event, or linked units would kill one another again and again
    battle->Track(event::DiedForce{this, source, casting});
    WhenDied(source, casting, /*overTime=*/false);
    if (reward.need_anger) {
        const double anger = std::floor(source->Get(UNIT_ATTR_KILL_ANGER, casting));
        source->AngerUpdate(anger, casting);
        if (anger > 0)
            battle->env.showAttrChange(source, UNIT_ATTR_ANGER, true, nullptr);
    }
}

}
