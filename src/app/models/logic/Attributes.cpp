#include "app/models/logic/Attributes.h"

namespace logic {

void Attributes::Attribute::applyLayers()
{
    for (const Scaled& layer : layers->fixed)
        value = layer.apply(value);
    for (const Entry& entry : layers->entries)
        value = Scaled{entry.scale, 0}.apply(value);
}

const Attributes::Attribute* Attributes::findOther(int id) const
{
    for (const Other& other : others_)
        if (other.id == id)
            return &other.attribute;
    return nullptr;
}

Attributes::Attribute& Attributes::other(int id)
{
    for (Other& other : others_)
        if (other.id == id)
            return other.attribute;
    others_.push_back({id, {}});
    return others_.back().attribute;
}

/// Changes an attribute in one of its layers. To undo that, callers pass the negative values and the returned layer.
Layer Attributes::change(int id, double value, double scale, Layer layer)
{
    Attribute& attribute = at(id);
    if (!attribute.layers)
        attribute.layers = arena_.make<Layers>(arena_);
    Layers& layers = *attribute.layers;
    if (layer.appendsEntry()) { // a percentage that doesn't add up with others
        layer = Layer::entry(++layers.lastPosition);
        layers.entries.push_back({layer.number(), 1 + scale});
    } else if (layer.isEntry()) { // the layer that such a change has returned: undoes it
        layers.entries.drop([&](const Entry& entry) { return entry.position == layer.number(); });
    } else if (layer.number() >= 1 && layer.number() <= 3) {
        layers.fixed[layer.number() - 1].add(scale, value);
    }
    attribute.refresh();
    return layer;
}

}
