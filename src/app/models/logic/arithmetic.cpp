#include "app/models/logic/arithmetic.h"

namespace logic {

void DamageDelta::change(double layer, double addScale, double addValue)
{
    if (layer == LAYER_PRODUCT) // has no fixed value, only a scale
        scale *= 1 + addScale;
    else if (layer >= 0 && layer <= MAX_DAMAGE_LAYER)
        layers[static_cast<size_t>(layer)].add(addScale, addValue);
}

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
