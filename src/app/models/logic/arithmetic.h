#pragma once
#include <array>

namespace logic {

/// The layers of a hit, from 1 on in the order in which they apply. Bonuses of one layer add up, those of different
/// layers multiply.
enum DamageLayer {
    LAYER_ATTRIBUTES, ///< last of all, and only its scale: the bonus of who strikes less the reduction of who is struck
    LAYER_SOURCE,     ///< by the state of who strikes
    LAYER_BASE,       ///< by the state of who is struck; here damage that isn't direct begins
    LAYER_SPELL,
    LAYER_TARGET,    ///< by what kind of unit is struck
    LAYER_CONDITION, ///< on a condition, and for so many hits
    LAYER_ROUND,     ///< from round to round
    LAYER_MODE,      ///< this one and the next two for what a mode of the game adds
};
inline constexpr int MAX_DAMAGE_LAYER = 9;
/// None of the ten: here every bonus multiplies. Among an attribute's layers it asks for a percentage of its own.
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

/// Everything that shapes one hit. Effects change the layers while `EVENT_BEFORE_DAMAGE` is passed around.
struct DamageDelta
{
    double base = 0;
    std::array<Scaled, MAX_DAMAGE_LAYER + 1> layers;
    double scale = 1;   ///< product scale, layer 99: changes multiply it
    double percent = 1; ///< the share of a hit in stages
    double crit = 0;    ///< for effects to read; changing it changes nothing
    double block = 0;

    /// How effect rows name a layer: 0 to 9 add, 99 multiplies. Other numbers do nothing.
    void change(double layer, double addScale, double addValue);
    /// The damage before crit and block, never below 0.
    double damage(const Scaled& casting) const;
};

/// Nobody attacks or defends with less.
inline double atLeastOne(double x)
{
    return x < 1 ? 1 : x;
}

/// What is left of an attack against a defence.
inline double attackAgainst(double attack, double defence, double ignoredDefence)
{
    const double ratio = defence / attack;
    return attack * (1 - (1 - ignoredDefence) * ratio / (ratio + 0.5));
}

}
