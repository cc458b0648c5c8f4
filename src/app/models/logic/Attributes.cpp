#include "app/models/logic/Attributes.h"

namespace logic {

void Attributes::Attribute::refresh()
{
    value = base;
    if (!layers)
        return;
    for (const Scaled& layer : layers->fixed)
        value = layer.apply(value);
    for (const Entry& entry : layers->entries)
        value = Scaled{entry.scale, 0}.apply(value);
}

const Attributes::Attribute* Attributes::find(int id) const
{
    if (id >= 0 && id < NAMED)
        return &named_[id];
    for (const Other& other : others_)
        if (other.id == id)
            return &other.attribute;
    return nullptr;
}

Attributes::Attribute& Attributes::at(int id)
{
    if (const Attribute* found = find(id))
        return const_cast<Attribute&>(*found);
    others_.push_back({id, {}});
    return others_.back().attribute;
}

double Attributes::base(int id) const
{
    const Attribute* attribute = find(id);
    return attribute ? attribute->base : 0;
}

double Attributes::value(int id) const
{
    const Attribute* attribute = find(id);
    return attribute ? attribute->value : 0;
}

void Attributes::setBase(int id, double value)
{
    Attribute& attribute = at(id);
    attribute.base = value;
    attribute.refresh();
}

Layer Attributes::change(int id, double value, double scale, Layer layer)
{
    Attribute& attribute = at(id);
    if (!attribute.layers)
        attribute.layers = arena_.make<Layers>(arena_);
    Layers& layers = *attribute.layers;
    if (layer.asksForEntry()) {
        layer = Layer::entry(++layers.positions);
        layers.entries.push_back({layer.number(), 1 + scale});
    } else if (layer.isEntry()) {
        layers.entries.drop([&](const Entry& entry) { return entry.position == layer.number(); });
    } else if (layer.number() >= 1 && layer.number() <= 3) {
        layers.fixed[layer.number() - 1].add(scale, value);
    }
    attribute.refresh();
    return layer;
}

void Attributes::clearLayers(int id)
{
    Attribute& attribute = at(id);
    attribute.layers = nullptr;
    attribute.refresh();
}

}
