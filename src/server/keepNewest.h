#pragma once
#include <iterator>

namespace server {

/// Forgets the first of a list, where the oldest stand, so that at most so many stay.
template<class List>
void keepNewest(List& list, int most)
{
    if (int surplus = list.size() - most; surplus > 0)
        list.erase(list.begin(), list.begin() + surplus);
}

/// A new record in a list where the newest stand first, of which at most so many stay.
template<class List>
auto& addFirst(List& list, int most)
{
    list.Add();
    for (int place = list.size() - 1; place > 0; place--)
        list.SwapElements(place, place - 1);
    if (list.size() > most)
        list.DeleteSubrange(most, list.size() - most);
    return list[0];
}

/// Those of a saved map that a test is true for.
template<class Map>
void forgetIf(Map& map, auto test)
{
    for (auto one = map.begin(); one != map.end();)
        one = test(*one) ? map.erase(one) : std::next(one);
}

}
