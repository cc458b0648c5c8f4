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
    /// The first living unit, or null.
    Unit* GetFirst() const;
    /// False when the second unit is the last of the list, so that a unit which revives then still has its turn.
    bool IsBefore(const Unit* first, const Unit* second) const;

    List<Unit*> list;
    int bigger_side = 0;
};

}
