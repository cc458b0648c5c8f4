#pragma once
#include <cstddef>
#include <initializer_list>

namespace logic {

class Unit;

/// A short list of units, such as the targets of an effect row. Needs no allocation.
class Units
{
public:
    static constexpr size_t MAXIMUM = 12; ///< every place of both sides

    Units() = default;
    Units(std::initializer_list<Unit*> units)
    {
        for (Unit* unit : units)
            push_back(unit);
    }

    /// Leaves the unit out if the list is full. That hardly ever happens: the board has no more places, so units of the
    /// list must have left it.
    void push_back(Unit* unit)
    {
        if (size_ < MAXIMUM)
            units_[size_++] = unit;
    }
    Unit* take(size_t position)
    {
        Unit* taken = units_[position];
        for (size_t i = position + 1; i < size_; ++i)
            units_[i - 1] = units_[i];
        --size_;
        return taken;
    }
    /// Drops all units behind the first `count`. A shorter list stays as it is.
    void keepFirst(size_t count) { size_ = count < size_ ? count : size_; }
    bool contains(const Unit* unit) const
    {
        for (const Unit* one : *this)
            if (one == unit)
                return true;
        return false;
    }

    size_t size() const { return size_; }
    bool empty() const { return size_ == 0; }
    Unit* operator[](size_t i) const { return units_[i]; }
    Unit* front() const { return units_[0]; }
    Unit** begin() { return units_; }
    Unit** end() { return units_ + size_; }
    Unit* const* begin() const { return units_; }
    Unit* const* end() const { return units_ + size_; }

private:
    Unit* units_[MAXIMUM];
    size_t size_ = 0;
};

}
