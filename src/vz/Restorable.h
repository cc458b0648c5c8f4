#pragma once
#include <cstdint>

namespace vz {

/// A node in which the player chooses something, such as a tab. When its screen is built again, the new node gets the
/// choice of the old one.
class Restorable
{
public:
    virtual ~Restorable() = default;
    /// Negative: nothing.
    virtual int64_t choice() const = 0;
    virtual void restore(int64_t choice) = 0;
};

}
