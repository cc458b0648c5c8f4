#pragma once
#include <vector>

/// Copies records for a list that creates its cells later. The originals may be replaced at the day change.
template<class Record>
std::vector<Record> copiesOf(const std::vector<const Record*>& pointers)
{
    std::vector<Record> copies;
    for (auto pointer : pointers)
        copies.push_back(*pointer);
    return copies;
}
