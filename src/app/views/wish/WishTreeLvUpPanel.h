#pragma once
#include "vz/Node.h"

namespace wish {

/// The tree has grown, over the whole screen until the player taps.
class WishTreeLvUpPanel : public vz::Node
{
public:
    WishTreeLvUpPanel(int64_t from, int64_t to);
    void build() override;

private:
    int64_t from_, to_;
};

}
