#pragma once
#include "app/models/store/VipStoreModel.h"
#include "vz/GridView.h"

namespace table {
class MallGoodsInfo;
}

namespace mall {

/// Goods for diamonds. The price rises with each purchase of the day.
class MallGoodsPanel : public vz::Node
{
public:
    MallGoodsPanel(vz::Size size, VipStoreModel& model) : Node(size), model_(model) {}
    void build() override;

private:
    vz::Ptr<vz::Node> goodsCell(const table::MallGoodsInfo& goods);
    void addBuyButton(Node& cell, const table::MallGoodsInfo& goods);
    void showGoods();

    VipStoreModel& model_;
    vz::GridView<const table::MallGoodsInfo*>* goods_ = nullptr;
};

}
