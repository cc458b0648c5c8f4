#pragma once
#include "app/models/logic/arithmetic.h"
#include "app/models/logic/constants.h"
#include "app/models/logic/memory.h"

namespace logic {

/// Where a change of an attribute belongs. Effect rows say it by a number: in each of the layers 1 to 3, changes add
/// up; with 0 or 99 the change is an entry of its own, a percentage that multiplies. Other numbers change nothing.
class Layer
{
public:
    Layer(double number = 0) : number_(number >= 0 && number <= LAYER_PRODUCT ? static_cast<int>(number) : NONE) {}
    /// An entry that was made before. A change with this layer removes it.
    static Layer entry(int id)
    {
        Layer layer(NONE);
        layer.entryId_ = id;
        return layer;
    }

    static constexpr int SUMS = 3;
    bool isSum() const { return number_ >= 1 && number_ <= SUMS; }
    bool makesEntry() const { return number_ == 0 || number_ == LAYER_PRODUCT; }
    bool isEntry() const { return entryId_ != 0; }

    int number() const { return number_; }
    int entryId() const { return entryId_; }

private:
    static constexpr int NONE = -1;
    int number_;
    int entryId_ = 0; ///< from 1; 0: not an entry
};

/// A unit's attributes: base values, and the layers through which effects change them.
class Attributes
{
public:
    explicit Attributes(Arena& arena) : rare_(arena), arena_(arena) {}

    double base(int id) const
    {
        if (isCommon(id))
            return common_[id].base;
        const Attribute* rare = findRare(id);
        return rare ? rare->base : 0;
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
        if (isCommon(id))
            return common_[id].value;
        const Attribute* rare = findRare(id);
        return rare ? rare->value : 0;
    }
    Layer change(int id, double value, double scale, Layer layer);

private:
    /// Attributes with ids below this one are common, and stored in an array. The others are rare, and stored in a
    /// list.
    static constexpr int COMMON = 64;
    static bool isCommon(int id) { return id >= 0 && id < COMMON; }

    /// A percentage that is in force. Undoing it removes it.
    struct Entry
    {
        int id;
        Scaled factor;
    };
    struct Layers
    {
        explicit Layers(Arena& arena) : entries(arena) {}
        Scaled sums[Layer::SUMS];
        List<Entry> entries;
        int lastEntryId = 0;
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
    struct Rare
    {
        int id;
        Attribute attribute;
    };

    Attribute& at(int id) { return isCommon(id) ? common_[id] : findOrAddRare(id); }
    Attribute& findOrAddRare(int id);
    const Attribute* findRare(int id) const;

    Attribute common_[COMMON];
    List<Rare> rare_;
    Arena& arena_;
};

}
