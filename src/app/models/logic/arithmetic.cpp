#include "app/models/logic/arithmetic.h"

namespace logic {

/// Changes one of the layers that a hit's damage goes through. Effect rows name it by its number: a double, like all
/// their arguments.
void DamageDelta::change(double layer, double addScale, double addValue)
{
    if (layer == LAYER_PRODUCT) // has no fixed value, only a scale
        scale *= 1 + addScale;
    else if (layer >= 0 && layer <= MAX_DAMAGE_LAYER)
        layers[static_cast<size_t>(layer)].add(addScale, addValue);
}

/// Layers 1 to 9 change the base one after the other. Then the scales of the units' attributes, of the product and of
/// the casting multiply it, and the casting's fixed damage is added. `percent` is the share that this stage of the hit
/// deals.
double DamageDelta::damage(const Scaled& casting) const
{
    double damage = base;
    for (int layer = 1; layer <= MAX_DAMAGE_LAYER; ++layer)
        damage = layers[layer].apply(damage);
    const double attributes = layers[LAYER_ATTRIBUTES].scale; // layer 0
    if (attributes <= 0 || scale <= 0 || casting.scale <= 0)  // only the fixed damage of the casting is left
        damage = casting.value * percent;
    else
        damage = (damage * attributes * scale * casting.scale + casting.value) * percent;
    return damage > 0 ? damage : 0;
}

}
