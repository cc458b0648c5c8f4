#pragma once
#include "app/models/store/StoreModel.h"
#include "vz/GridView.h"

namespace recruit {

/// The goods of an activity's own store.
class StoreShelf : public vz::Node
{
public:
    StoreShelf(int64_t store, vz::Size size) : Node(size), store_(store) {}
    void build() override;

private:
    void showGoods();

    int64_t store_;
    StoreModel model_;
    vz::GridView<msg::StoreGoodsData>* goods_ = nullptr;
};

}
