#pragma once
#include "app/config/ConfigUtils.h"
#include "app/manager/VantorSdk.h"
#include "app/manager/events/store.h"
#include "app/models/ModelBase.h"
#include "app/rules/displayInfo.h"
#include "message/common.pb.h"
#include <functional>

namespace table {
class RechargeInfo;
}

/// Payments and the gifts of VIP levels. Lives with the recharge screen, or while the player is in a team's room.
class RechargeModel : public ModelBase
{
public:
    RechargeModel();

    void requestRechargeData() { send(msg::QueryRechargeInfoReq()); }
    /// Buys the gift of a VIP level. `prizes` are shown afterwards.
    void requestBuyVIPGifs(int64_t vip, Prizes prizes);

    /// The only way to buy something for real money: through the publisher or, on a development server, by a request.
    /// The server sends the goods later.
    static void buyProduct(double price, const std::string& product);
    static bool isDevelopmentServer();

    static bool isMaxVIP(int64_t vip);
    /// The VIP experience that a level requires; 0 for an unknown level.
    static int64_t getNextVipExp(int64_t vip);
    /// The products of the player's channel.
    const std::vector<const table::RechargeInfo*>& products() const { return products_; }

    /// Set while the player is in a team's room: the function that leaves it, and the question before that.
    struct Question
    {
        std::string alertTxt;
        std::string okTxt;
    };
    std::function<void()> callBackBeforJudge;
    Question beforJudgeData;

private:
    void onQueryRechargeInfoRes(const msg::QueryRechargeInfoRes& reply);
    void onQueryDevRechargeRes(const msg::QueryDevRechargeRes& reply);
    void onDevRechargeRes(const msg::DevRechargeRes& reply);
    void onRechargeNotify(const msg::RechargeNotify&) { requestRechargeData(); }
    void onBuyVipGiftRes(const msg::BuyVipGiftRes& reply);

    std::vector<const table::RechargeInfo*> products_;
    bool hasBoughtAsDeveloper_ = false;
    VipGiftBought gift_;
};

/// The rows for the player's sales channel; if there are none, the general ones.
template<class Row>
std::vector<const Row*> rowsOfChannel()
{
    auto inZone = [](int64_t zone) {
        std::vector<const Row*> found;
        for (auto& row : app.configUtils->getTable<Row>())
            if (row.zone() == zone)
                found.push_back(&row);
        return found;
    };
    auto own = inZone(app.vantorsdk->opid);
    return own.empty() ? inZone(0) : own;
}
