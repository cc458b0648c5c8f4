#pragma once
#include "app/models/logic/arithmetic.h"
#include "app/models/logic/constants.h"
#include "app/models/logic/memory.h"

namespace logic {

/// The layer of an attribute that a change belongs to, by the number in its effect row. Layers 1 to 3 add up their
/// changes. For 0 and 99 each change is an entry of its own, a percentage. `Attributes::change` returns the layer to
/// pass when the change is undone.
class Layer
{
public:
    Layer(double number = 0) : number_(number >= 0 && number <= LAYER_PRODUCT ? static_cast<int>(number) : -1) {}
    static Layer entry(int position)
    {
        Layer layer;
        layer.number_ = position;
        layer.isEntry_ = true;
        return layer;
    }

    int number() const { return number_; }
    bool isEntry() const { return isEntry_; }
    bool appendsEntry() const { return !isEntry_ && (number_ == 0 || number_ == LAYER_PRODUCT); }

private:
    int number_;
    bool isEntry_ = false;
};

/// A unit's attributes: base values, and the layers through which effects change them.
class Attributes
{
public:
    explicit Attributes(Arena& arena) : others_(arena), arena_(arena) {}

    double base(int id) const
    {
        if (id >= 0 && id < NAMED)
            return named_[id].base;
        const Attribute* other = findOther(id);
        return other ? other->base : 0;
    }
    void setBase(int id, double value)
    {
        Attribute& attribute = at(id);
        attribute.base = value;
        attribute.refresh();
    }
    /// The base value with all layers applied, not clamped.
    double value(int id) const
    {
        if (id >= 0 && id < NAMED)
            return named_[id].value;
        const Attribute* other = findOther(id);
        return other ? other->value : 0;
    }
    Layer change(int id, double value, double scale, Layer layer);

private:
    static constexpr int NAMED = 64; ///< ids below are stored in an array; others are rare

    /// A percentage that is in force. Undoing it removes it.
    struct Entry
    {
        int position;
        double scale;
    };
    struct Layers
    {
        explicit Layers(Arena& arena) : entries(arena) {}
        Scaled fixed[3];
        List<Entry> entries;
        int lastPosition = 0;
    };
    struct Attribute
    {
        double base = 0;
        double value = 0; ///< kept up to date with every change
        Layers* layers = nullptr;
        void refresh()
        {
            value = base;
            if (layers)
                applyLayers();
        }
        void applyLayers();
    };
    struct Other
    {
        int id;
        Attribute attribute;
    };

    Attribute& at(int id) { return id >= 0 && id < NAMED ? named_[id] : other(id); }
    Attribute& other(int id);
    const Attribute* findOther(int id) const;

    Attribute named_[NAMED];
    List<Other> others_;
    Arena& arena_;
};

}
