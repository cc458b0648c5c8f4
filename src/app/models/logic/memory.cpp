/*
 * Ends the arena's objects, the newest first, and adds its blocks.
 */
#include "app/models/logic/memory.h"
#include <algorithm>

namespace logic {

Arena::~Arena()
{
    for (size_t i = destructors_.size(); i-- > 0;)
        destructors_[i].end(destructors_[i].object);
}

void Arena::addBlock(size_t atLeast)
{
    constexpr size_t FIRST = 64 * 1024, LARGEST = 1024 * 1024;
    // Sizes double from 64 KiB to 1 MiB; a larger request gets exactly its size.
    room_ = std::max(atLeast, std::clamp(room_ * 2, FIRST, LARGEST));
    blocks_.push_back(std::make_unique_for_overwrite<std::byte[]>(room_));
    used_ = 0;
}

}
