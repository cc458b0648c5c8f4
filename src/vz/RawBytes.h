#pragma once
#include <cstdint>
#include <memory>
#include <vector>

namespace vz {

/// Leaves new elements as the memory is: to clear a page of pictures takes as long as to fill it.
template<class Type>
struct Uncleared : std::allocator<Type>
{
    template<class Other>
    struct rebind
    {
        using other = Uncleared<Other>;
    };
    template<class Other>
    void construct(Other* place)
    {
        ::new (static_cast<void*>(place)) Other;
    }
};

using RawBytes = std::vector<uint8_t, Uncleared<uint8_t>>;

}
