#pragma once
#include "app/models/store/VipStoreModel.h"
#include "app/views/common/kit.h"
#include "message/store.pb.h"
#include "vz/GridView.h"

namespace table {
class MallGoodsInfo;
}

/// The pages of the VIP mall. Each requests its data when it opens.
namespace mall {

/// Goods for diamonds. The price rises with each purchase of the day.
class MallGoodsPanel : public vz::Node
{
public:
    MallGoodsPanel(vz::Size size, VipStoreModel& model) : Node(size), model_(model) {}
    void build() override;

private:
    vz::Ptr<vz::Node> goodsCell(const table::MallGoodsInfo& goods);
    void showGoods();

    VipStoreModel& model_;
    vz::GridView<const table::MallGoodsInfo*>* goods_ = nullptr;
};

/// A gift for each VIP level, once or every week.
class VipGiftPanel : public vz::Node
{
public:
    enum Kind { Weekly, Once };
    VipGiftPanel(vz::Size size, VipStoreModel& model, Kind kind) : Node(size), model_(model), kind_(kind) {}
    void build() override;

private:
    vz::Ptr<vz::Node> giftRow(int64_t vip);
    void showGifts();

    VipStoreModel& model_;
    Kind kind_;
    vz::GridView<int64_t>* gifts_ = nullptr;
};

/// Goods for dragon coins.
class DragonStorePanel : public vz::Node
{
public:
    DragonStorePanel(vz::Size size, VipStoreModel& model) : Node(size), model_(model) {}
    void build() override;

private:
    VipStoreModel& model_;
    vz::GridView<msg::StoreGoodsData>* goods_ = nullptr;
};

}
