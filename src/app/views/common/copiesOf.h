#pragma once
#include <vector>

/// Records for a list that fills while the player looks: meanwhile the line may break, and with the new sign-in come
/// others in their place.
template<class Record>
std::vector<Record> copiesOf(const std::vector<const Record*>& pointers)
{
    std::vector<Record> copies;
    for (auto pointer : pointers)
        copies.push_back(*pointer);
    return copies;
}
