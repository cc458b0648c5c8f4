#pragma once
#include "app/models/logic/Unit.h"

namespace logic {

/// The action order: all living units by place; at the same place the bigger side goes first.
class Group
{
public:
    explicit Group(Arena& arena) : list(arena) {}

    /// Answers the place in the order, from 0.
    size_t Join(Unit* unit);
    void Leave(const Unit* unit);
    /// The nearest living unit before this one, round the end of the list; none when the unit isn't listed.
    Unit* GetPre(const Unit* unit) const;
    /// False, too, when the second unit is the last one.
    bool IsBefore(const Unit* unit1, const Unit* unit2) const;
    Unit* GetFirst() const;

    List<Unit*> list;
    int bigger_side = 0;
};

}
