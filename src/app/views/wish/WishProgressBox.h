#pragma once
#include "app/views/common/kit.h"

namespace table {
class DipperChestInfo;
}

namespace wish {

/// How far the tree is on its way to the next level, with the chests that wait there.
class WishProgressBox : public vz::Node
{
public:
    explicit WishProgressBox(float width);
    void build() override { refresh(); }
    void refresh();

private:
    void showChest(const table::DipperChestInfo& chests, int chest, float x);
};

}
