#pragma once
#include <iterator>

namespace server {

/// Deletes the oldest entries, at the front of a list, if there are more than `most`.
template<class List>
void keepNewest(List& list, int most)
{
    if (int surplus = list.size() - most; surplus > 0)
        list.erase(list.begin(), list.begin() + surplus);
}

/// Adds a record at the front of a list, and deletes the oldest ones at its end when there are more than `most`.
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

/// Deletes the entries of a protobuf map for which the test is true.
template<class Map>
void eraseIf(Map& map, auto test)
{
    for (auto one = map.begin(); one != map.end();)
        one = test(*one) ? map.erase(one) : std::next(one);
}

}
