#pragma once

namespace server {

/// Forgets the first of a list, where the oldest stand, so that at most so many stay.
template<class List>
void keepNewest(List& list, int most)
{
    if (int surplus = list.size() - most; surplus > 0)
        list.erase(list.begin(), list.begin() + surplus);
}

}
