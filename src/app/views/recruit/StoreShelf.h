#pragma once
#include "app/models/store/StoreModel.h"
#include "vz/GridView.h"
#include <deque>

namespace recruit {

/// The goods of an activity's stores, the first store's first.
class StoreShelf : public vz::Node
{
public:
    StoreShelf(std::vector<int64_t> stores, vz::Size size) : Node(size), stores_(std::move(stores)) {}
    void build() override;

private:
    void showGoods();

    std::vector<int64_t> stores_;
    std::deque<StoreModel> models_; // one for each store
    vz::GridView<msg::StoreGoodsData>* goods_ = nullptr;
};

}
