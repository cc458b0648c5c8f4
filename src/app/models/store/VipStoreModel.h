#pragma once
#include "app/manager/events/store.h"
#include "app/models/PayingModel.h"
#include "app/rules/vip.h"

/// The VIP mall: goods whose price rises with each purchase, gifts of VIP levels, and the dragon's treasury.
class VipStoreModel : public PayingModel
{
public:
    VipStoreModel();

    // --- goods
    void MallQueryReq() { send(msg::MallQueryReq()); }
    void MallBuyGoodsReq(int64_t goods, int64_t count);
    int64_t bought(int64_t goods) const;
    /// How many the player can buy at the current VIP level; 0: no limit.
    static int64_t getMallBuyMaxByEntry(int64_t goods);

    // --- gifts, by VIP level
    static VipGift weekGift(int64_t vip);
    static VipGift vipGift(int64_t vip);
    static int64_t levels();
    void VipWeekGiftQueryReq() { send(msg::VipWeekGiftQueryReq()); }
    void BuyVipWeekGiftReq(int64_t vip) { ask(&msg::BuyVipWeekGiftReq::set_vip, vip); }
    void BuyVipGiftReq(int64_t vip) { ask(&msg::BuyVipGiftReq::set_vip, vip); }
    bool hasWeekGift(int64_t vip) const { return isMarked(gifts_.buy_vip_week_status(), vip); }
    bool hasVipGift(int64_t vip) const { return isMarked(gifts_.buy_vip_status(), vip); }

    // --- the dragon's treasury
    void DragonStoreReq();
    const std::vector<msg::StoreGoodsData>& getDragonStoreData() const { return treasury_; }

private:
    using Marks = google::protobuf::RepeatedField<bool>;
    static bool isMarked(const Marks& marks, int64_t vip) { return vip < marks.size() && marks[static_cast<int>(vip)]; }
    static void mark(Marks& marks, int64_t vip);

    void query() override;
    void onMallQueryRes(const msg::MallQueryRes& reply);
    void onMallBuyGoodsRes(const msg::MallBuyGoodsRes&, const msg::MallBuyGoodsReq& request);
    void onVipWeekGiftQueryRes(const msg::VipWeekGiftQueryRes& reply);
    void onBuyVipWeekGiftRes(const msg::BuyVipWeekGiftRes&, const msg::BuyVipWeekGiftReq& request);
    void onBuyVipGiftRes(const msg::BuyVipGiftRes&, const msg::BuyVipGiftReq& request);
    void onStoreQueryRes(const msg::StoreQueryRes& reply);
    void onStoreBuyGoodsRes(const msg::StoreBuyGoodsRes& reply);

    std::map<int64_t, int64_t> bought_; // by goods entry
    msg::VipWeekGiftQueryRes gifts_;
    std::vector<msg::StoreGoodsData> treasury_;
};
