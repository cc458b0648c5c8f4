#pragma once
#include "app/models/logic/Unit.h"

namespace logic {

/// The action order: all living units, sorted by place. At the same place `bigger_side` goes first.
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
    /// Whether a unit that revives during the turn of `acting` has missed its own one in this round.
    bool IsBefore(const Unit* revived, const Unit* acting) const;

    List<Unit*> list;
    int bigger_side = 0;
};

}
