#include "app/models/logic/Group.h"

namespace logic {

size_t Group::Join(Unit* unit)
{
    size_t position = 0;
    for (; position < list.size(); ++position) {
        const Unit* other = list[position];
        if (other->place > unit->place || (other->place == unit->place && unit->side == bigger_side))
            break;
    }
    list.insert(position, unit);
    return position;
}

void Group::Leave(const Unit* unit)
{
    for (size_t i = 0; i < list.size(); ++i)
        if (list[i]->guid == unit->guid)
            return list.erase(i);
}

Unit* Group::GetFirst() const
{
    for (Unit* unit : list)
        if (!unit->Died())
            return unit;
    return nullptr;
}

Unit* Group::GetPre(const Unit* unit) const
{
    for (size_t at = 0; at < list.size(); ++at) {
        if (list[at]->guid != unit->guid)
            continue;
        for (size_t back = 1; back <= list.size(); ++back) {
            Unit* before = list[(at + list.size() - back) % list.size()];
            if (!before->Died())
                return before;
        }
        return nullptr;
    }
    return nullptr;
}

bool Group::IsBefore(const Unit* revived, const Unit* acting) const
{
    const bool isLastTurn = !list.empty() && list[list.size() - 1]->guid == acting->guid;
    if (isLastTurn) // by the game's rules, a unit that revives now still gets its turn, after all others
        return false;
    for (const Unit* unit : list) {
        if (unit->guid == revived->guid)
            return true;
        if (unit->guid == acting->guid)
            return false;
    }
    return false;
}
}
