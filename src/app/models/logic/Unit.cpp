#include "app/models/logic/Unit.h"
#include "app/models/logic/Battle.h"
#include "app/models/logic/numbers.h"

namespace logic {

void Stats::countDamage(double hp, int spellClass)
{
    if (spellClass == SPELL_CLASS_SUPER)
        super_damage += hp;
    else if (spellClass == SPELL_CLASS_SKILL)
        skill_damage += hp;
    else if (spellClass == SPELL_CLASS_AUX)
        aux_damage += hp;
    damage += hp;
}

Unit::Unit(Battle* battle)
    : battle(battle), bfspells(battle->arena), leader_round_spells(battle->arena), effects(battle->arena),
      is_auto(&auto_), attributes_(battle->arena)
{}

Team* Unit::team() const
{
    return &battle->team(side);
}

std::string Unit::text() const
{
    return fmt::format("guid:{}, refer:{}, side:{}, place:{}, vocation:{}, round:{}, max_hp:{:f}, hp:{:f}, "
                       "max_anger:{:f}, anger:{:f}",
                       guid, refer, side, place, vocation_id, lastRound, Get(UNIT_ATTR_MAX_HP), Get(UNIT_ATTR_HP),
                       Get(UNIT_ATTR_MAX_ANGER), Get(UNIT_ATTR_ANGER));
}

// --- attributes

/// An attribute's value with all changes by effects, and with those that only count for `casting`.
double Unit::Get(int attribute, const Casting* casting) const
{
    switch (attribute) { // effects change hp and anger directly, and the shares follow from other attributes
    case UNIT_ATTR_HP:
    case UNIT_ATTR_ANGER:
        return attributes_.base(attribute);
    case UNIT_ATTR_HP_PERCENT:
        return Get(UNIT_ATTR_HP) / Get(UNIT_ATTR_MAX_HP);
    case UNIT_ATTR_HP_LOST_PERCENT: {
        const double most = Get(UNIT_ATTR_MAX_HP);
        return (most - Get(UNIT_ATTR_HP)) / most;
    }
    case UNIT_ATTR_LOST_ANGER: {
        const double most = Get(UNIT_ATTR_MAX_ANGER);
        return most == 0 ? 0 : (most - Get(UNIT_ATTR_ANGER)) / most;
    }
    default:
        break;
    }

    double value = attributes_.value(attribute);
    if (casting)
        if (const Scaled* layer = casting->delta(this, attribute))
            value = layer->apply(value);

    switch (attribute) {
    case UNIT_ATTR_MAX_HP:
        return value <= 0 ? 1 : value;
    case UNIT_ATTR_GIVE_DMG_MUL: // bonuses, which can be negative
    case UNIT_ATTR_GET_DMG_MUL:
    case UNIT_ATTR_GIVE_HEAL_MUL:
    case UNIT_ATTR_GET_HEAL_MUL:
    case UNIT_ATTR_ANGER_ADD_MUL:
    case UNIT_ATTR_ANGER_SUB_MUL:
        return value;
    default: // of all others, only attributes from `UNIT_ATTR_USER_DEFINE` on can be negative
        return value <= 0 && attribute < UNIT_ATTR_USER_DEFINE ? 0 : value;
    }
}

void Unit::Set(int attribute, double value)
{
    attributes_.setBase(attribute, toFourDecimals(value));
}

static double clampToRange(double value, double most)
{
    return value < 0 ? 0 : value > most ? most : value;
}

void Unit::changeHp(double change)
{
    attributes_.setBase(UNIT_ATTR_HP, clampToRange(Get(UNIT_ATTR_HP) + change, Get(UNIT_ATTR_MAX_HP)));
}

void Unit::changeAnger(double change)
{
    attributes_.setBase(UNIT_ATTR_ANGER, clampToRange(Get(UNIT_ATTR_ANGER) + change, Get(UNIT_ATTR_MAX_ANGER)));
}

Layer Unit::Update(int attribute, double value, double scale, Layer layer)
{
    // Hp and anger have no layers, and only `value` changes them.
    if (attribute == UNIT_ATTR_HP) {
        changeHp(value);
        return {};
    }
    if (attribute == UNIT_ATTR_ANGER) {
        changeAnger(value);
        return {};
    }
    if (attribute != UNIT_ATTR_MAX_HP)
        return attributes_.change(attribute, value, scale, layer);

    // When the maximum hp changes, hp keeps its percentage.
    const double before = Get(UNIT_ATTR_MAX_HP);
    layer = attributes_.change(attribute, value, scale, layer);
    const double after = Get(UNIT_ATTR_MAX_HP);
    if (after != before)
        Set(UNIT_ATTR_HP, std::ceil(Get(UNIT_ATTR_HP) * after / before));
    return layer;
}

/// Hp and anger are scaled as shares of their maximum, all other attributes by themselves.
static int attributeToScale(int attribute)
{
    switch (attribute) {
    case UNIT_ATTR_HP:
        return UNIT_ATTR_MAX_HP;
    case UNIT_ATTR_ANGER:
        return UNIT_ATTR_MAX_ANGER;
    default:
        return attribute;
    }
}

void Unit::FixAttr(const std::vector<AttributeDelta>& deltas)
{
    const auto isMaximum = [](int attribute) {
        return attribute == UNIT_ATTR_MAX_HP || attribute == UNIT_ATTR_MAX_ANGER;
    };
    const auto valueOf = [this](const AttributeDelta& delta) {
        return roundHalf(Get(attributeToScale(delta.attr)) * delta.scale + delta.value);
    };
    // The maxima first: setting one also fills up the value that it limits.
    for (const AttributeDelta& delta : deltas) {
        if (isMaximum(delta.attr)) {
            const double value = valueOf(delta);
            Set(delta.attr, value);
            Set(delta.attr == UNIT_ATTR_MAX_HP ? UNIT_ATTR_HP : UNIT_ATTR_ANGER, value);
        }
    }
    for (const AttributeDelta& delta : deltas)
        if (!isMaximum(delta.attr))
            Set(delta.attr, valueOf(delta));
}

// --- what it can do now

int& Unit::silences(int spellClass)
{
    // Basic attacks, whose class is 100, have the last place.
    return silence_[std::min(static_cast<size_t>(spellClass), silence_.size() - 1)];
}

bool Unit::CanAction(const SpellInfo* spell) const
{
    return !IsControlled() && !IsSilence(spell) && !IsFocoEnergia() && !IsYoke() && !IsExile() && !IsBounce();
}

/// Some spells can only be cast when hp is low. For all others `hp_under` is 1.
bool Unit::hpAllows(const SpellInfo& spell) const
{
    return spell.hp_under == 1 || Get(UNIT_ATTR_HP_PERCENT) <= spell.hp_under;
}

bool Unit::CanSkill() const
{
    const SpellInfo* skill = spell(SPELL_INDEX_SKILL);
    return skill && Get(UNIT_ATTR_ANGER) >= skill->energy && CanAction(skill) && hpAllows(*skill);
}

/// Whether the unit can cast its ultimate. That takes the full energy of its team. The `energy` of a skill is something
/// else: its price in the unit's own anger.
bool Unit::CanSuper() const
{
    const SpellInfo* super = spell(SPELL_INDEX_SUPER);
    return super && CanAction(super) && hpAllows(*super) && team()->energy >= team()->maxEnergy;
}

/// The probability of an aux spell, by how often in a row it wasn't cast.
static double chanceAfter(int failures, std::span<const RateStep> steps)
{
    for (const RateStep& step : steps) // each holds up to its number of failures
        if (failures <= step.failures)
            return step.probability;
    return 0; // by the game's rules, the spell is never cast again after the last step
}

bool Unit::CanAux()
{
    SpellInfo* aux = spell(SPELL_INDEX_AUX);
    if (!aux || !CanAction(aux) || battle->round.round < aux->firstRound)
        return false;
    // By the game's rules, this is drawn even if the hp doesn't allow the spell.
    const bool isDrawn = battle->althm.Happen(chanceAfter(aux->fail_cnt, aux->chance));
    if (isDrawn && hpAllows(*aux)) {
        aux->fail_cnt = 0;
        return true;
    }
    ++aux->fail_cnt;
    return false;
}

bool Unit::CanLeaderRound(const SpellInfo& spell) const
{
    const int now = battle->round.round;
    return now >= spell.firstRound && now < spell.firstRound + spell.duration;
}

SpellInfo* Unit::roundSpell() const
{
    for (SpellInfo* spell : leader_round_spells)
        if (CanLeaderRound(*spell))
            return spell;
    return nullptr;
}

}
