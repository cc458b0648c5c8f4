#pragma once
#include "app/views/common/Celebration.h"

namespace wish {

/// The tree has grown.
class WishTreeLvUpPanel : public Celebration
{
public:
    WishTreeLvUpPanel(int64_t from, int64_t to) : from_(from), to_(to) {}
    void build() override;

private:
    int64_t from_, to_;
};

}
