#pragma once
#include "app/views/common/Item.h"
#include "message/store.pb.h"
#include "table/stores.pb.h"

namespace store {

/// A slot of a store: the goods, how much is left, the price, and the button to buy.
class StoreItem : public vz::Node
{
public:
    StoreItem(const table::StoreGoodsInfo& goods, const msg::StoreGoodsData& slot);
    void build() override;

    int64_t entry() const { return goods_.item(); }
    vz::Button* buyButton() const { return buy_; }
    /// Marks the goods that the player is looking for.
    void highlight(bool on);

    static constexpr vz::Size SIZE{154, 220};

private:
    bool isSoldOut() const { return goods_.limit() > 0 && slot_.sell_cnt() >= goods_.limit(); }
    void update();
    void addSoldOutStamp();
    void showPrice();
    void openDialog();

    const table::StoreGoodsInfo& goods_;
    msg::StoreGoodsData slot_;
    vz::NinePatch* card_ = nullptr;
    vz::Label* left_ = nullptr;
    vz::Button* buy_ = nullptr;
    vz::Node* price_ = nullptr;
    vz::Node* tag_ = nullptr;
};

}
