#pragma once
#include "app/views/common/ScoreBarNode.h"

namespace wish {

/// How far the tree is on its way to the next level, with the chests that wait there.
class WishProgressBox : public ScoreBarNode
{
public:
    using ScoreBarNode::ScoreBarNode;
    void build() override;
    void refresh();
};

}
