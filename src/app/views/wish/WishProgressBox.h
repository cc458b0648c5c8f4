#pragma once
#include "app/views/common/ScoreBarNode.h"

namespace wish {

/// The tree's progress towards the next level, with prize boxes.
class WishProgressBox : public ScoreBarNode
{
public:
    using ScoreBarNode::ScoreBarNode;
    void build() override;
    void refresh();
};

}
