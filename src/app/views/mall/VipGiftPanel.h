#pragma once
#include "app/models/store/VipStoreModel.h"
#include "vz/GridView.h"

namespace mall {

/// A gift for each VIP level, once or every week.
class VipGiftPanel : public vz::Node
{
public:
    enum Kind { Weekly, Once };
    VipGiftPanel(vz::Size size, VipStoreModel& model, Kind kind) : Node(size), model_(model), kind_(kind) {}
    void build() override;

private:
    bool isBought(int64_t vip) const;
    vz::Ptr<vz::Node> giftRow(int64_t vip);
    void addBuyButton(Node& cell, int64_t vip, const VipGift& gift);
    void showGifts();

    VipStoreModel& model_;
    Kind kind_;
    vz::GridView<int64_t>* gifts_ = nullptr;
};

}
