#pragma once
#include "vz/Node.h"

namespace vz {

/// Keeps touches from what is below while that can't take them, such as while it slides in. Who taps on it means what
/// will be there.
class Shield : public Node
{
public:
    explicit Shield(Size size) : Node(size)
    {
        anchor = {0, 0};
        touchable = true;
    }
    bool touched(const Touch&) override { return true; }
};

}
