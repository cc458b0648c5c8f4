#pragma once
#include <vector>

/// Records for a list that fills while the player looks: at midnight he signs in anew, and others take their place.
template<class Record>
std::vector<Record> copiesOf(const std::vector<const Record*>& pointers)
{
    std::vector<Record> copies;
    for (auto pointer : pointers)
        copies.push_back(*pointer);
    return copies;
}
