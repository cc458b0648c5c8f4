#pragma once
#include "app/models/logic/Unit.h"

namespace logic {

/// The action order: all living units, sorted by place. At the same place the bigger side goes first.
class Group
{
public:
    explicit Group(Arena& arena) : list(arena) {}

    /// Returns the unit's index in the order.
    size_t Join(Unit* unit);
    void Leave(const Unit* unit);
    /// The living unit that acts before this one; before the first comes the last. Null when the unit isn't in the
    /// list.
    Unit* GetPre(const Unit* unit) const;
    /// Also false when the second unit is the last of the list.
    bool IsBefore(const Unit* unit1, const Unit* unit2) const;

    List<Unit*> list;
    int bigger_side = 0;
};

}
