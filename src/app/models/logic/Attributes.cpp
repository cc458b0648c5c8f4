#include "app/models/logic/Attributes.h"

namespace logic {

/// First come the layers in which changes have added up, then the percentages that multiply one by one.
void Attributes::Attribute::applyLayers()
{
    for (const Scaled& sum : layers->sums)
        value = sum.apply(value);
    for (const Entry& entry : layers->entries)
        value = entry.factor.apply(value);
}

const Attributes::Attribute* Attributes::findRare(int id) const
{
    for (const Rare& rare : rare_)
        if (rare.id == id)
            return &rare.attribute;
    return nullptr;
}

Attributes::Attribute& Attributes::findOrAddRare(int id)
{
    for (Rare& rare : rare_)
        if (rare.id == id)
            return rare.attribute;
    rare_.push_back({id, {}});
    return rare_.back().attribute;
}

/// Changes an attribute. To undo that, callers pass the negative amounts and the returned layer: amounts that were
/// added to a sum are taken off again, and an entry is removed, whatever the amounts are.
Layer Attributes::change(int id, double value, double scale, Layer layer)
{
    Attribute& attribute = at(id);
    if (!attribute.layers)
        attribute.layers = arena_.make<Layers>(arena_);
    Layers& layers = *attribute.layers;
    if (layer.isSum()) {
        layers.sums[layer.number() - 1].add(scale, value);
    } else if (layer.makesEntry()) {
        layer = Layer::entry(++layers.lastEntryId);
        layers.entries.push_back({.id = layer.entryId(), .factor = {.scale = 1 + scale}});
    } else if (layer.isEntry()) {
        layers.entries.drop([&](const Entry& entry) { return entry.id == layer.entryId(); });
    }
    attribute.refresh();
    return layer;
}

}
