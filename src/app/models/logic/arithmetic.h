#pragma once
#include <array>

namespace logic {

/// The layers of a hit's damage, applied in this order from 1 on. Bonuses of one layer add up, those of different
/// layers multiply.
enum DamageLayer {
    LAYER_ATTRIBUTES, ///< applied last, its scale only: the attacker's bonus less the target's reduction
    LAYER_SOURCE,     ///< by the attacker's state
    LAYER_BASE,       ///< by the target's state; damage that isn't direct begins here
    LAYER_SPELL,
    LAYER_TARGET,    ///< by the kind of the target
    LAYER_CONDITION, ///< on conditions, and for a number of hits
    LAYER_ROUND,     ///< from round to round
    LAYER_MODE,      ///< this one and the next two are for bonuses of game modes
};
inline constexpr int MAX_DAMAGE_LAYER = 9;
/// Not one of the ten layers: each bonus multiplies. As an attribute's layer it appends a percentage entry.
inline constexpr int LAYER_PRODUCT = 99;

/// One step of a layered value. A scale of 0 or less replaces everything before it.
struct Scaled
{
    double scale = 1;
    double value = 0;

    double apply(double x) const { return scale <= 0 ? value : scale * x + value; }
    void add(double moreScale, double moreValue)
    {
        scale += moreScale;
        value += moreValue;
    }
};

/// The changes of a hit's damage. Effects add theirs during `EVENT_BEFORE_DAMAGE`.
struct DamageDelta
{
    double base = 0;
    std::array<Scaled, MAX_DAMAGE_LAYER + 1> layers;
    double scale = 1;   ///< product scale, layer 99: changes multiply it
    double percent = 1; ///< the share of this stage
    double crit = 0;    ///< only for effects to read
    double block = 0;

    /// Adds to the layer with an effect row's number: 0 to 9 add, 99 multiplies. Other numbers do nothing.
    void change(double layer, double addScale, double addValue = 0);
    /// The damage before crit and block, never below 0.
    double damage(const Scaled& casting) const;
};

/// Attack and defence are at least 1.
inline double atLeastOne(double x)
{
    return x < 1 ? 1 : x;
}

inline double damageAfterDefence(double attack, double defence, double ignoredDefence)
{
    constexpr double HALVING = 0.5; // a defence of half the attack halves the damage
    const double ratio = defence / attack;
    return attack * (1 - (1 - ignoredDefence) * ratio / (ratio + HALVING));
}

}
