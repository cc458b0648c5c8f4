#pragma once
#include "app/views/common/Celebration.h"

namespace wish {

/// Celebrates a new level of the tree.
class WishTreeLvUpPanel : public Celebration
{
public:
    WishTreeLvUpPanel(int64_t from, int64_t to) : from_(from), to_(to) {}
    void build() override;

private:
    int64_t from_, to_;
};

}
