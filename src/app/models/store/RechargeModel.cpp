#include "app/models/store/RechargeModel.h"
#include "app/config/texts.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/rules/vip.h"
#include "table/stores.pb.h"
#include "vz/Text.h"

RechargeModel::RechargeModel() : products_(rowsOfChannel<table::RechargeInfo>())
{
    onReply(&RechargeModel::onQueryRechargeInfoRes);
    onReply(&RechargeModel::onQueryDevRechargeRes);
    onReply(&RechargeModel::onBuyVipGiftRes);
    onMessage(&RechargeModel::onDevRechargeRes); // `buyProduct` doesn't send its request in this model's name
    onMessage(&RechargeModel::onRechargeNotify);
}

bool RechargeModel::isMaxVIP(int64_t vip)
{
    return !nextVipRaise(VIP_EXPERIENCE, vip);
}

int64_t RechargeModel::getNextVipExp(int64_t vip)
{
    return privilegeAt(VIP_EXPERIENCE, vip);
}

void RechargeModel::requestBuyVIPGifs(int64_t vip, Prizes prizes)
{
    gift_ = {vip, std::move(prizes)};
    ask(&msg::BuyVipGiftReq::set_vip, vip);
}

void RechargeModel::onBuyVipGiftRes(const msg::BuyVipGiftRes&)
{
    app.events.dispatch(UPDATE_UI_AFTER_BUY_VIP_GIFT, gift_);
}

// --- payments

bool RechargeModel::isDevelopmentServer()
{
    return app.isDevelopment || app.vantorsdk->isDevPlatform;
}

void RechargeModel::buyProduct(double price, const std::string& product)
{
    constexpr int POINT_RATE = 10; // the SDK always gets this one; how many diamonds a product gives is in the tables
    if (isDevelopmentServer()) {
        msg::DevRechargeReq request;
        request.set_money(price);
        request.set_product_id(product);
        // Any screen can buy, also without a `RechargeModel`: so the role, which always exists, owns the request.
        app.sockets->send(SOCKET_GAME, request, app.role().ownerRef());
        return;
    }
    bool canPay = app.vantorsdk->pay(price, product, "¥" + vz::numberText(price), POINT_RATE, text(WORD_DIAMONDS));
    if (!canPay)
        toast(WORD_NOT_YET_AVAILABLE);
}

void RechargeModel::onQueryRechargeInfoRes(const msg::QueryRechargeInfoRes& reply)
{
    app.events.dispatch(RECHRGE_CHANGED_RES, reply);
    // Developers' servers limit what a player can buy in a day. Asks how much is left, until he buys something: from
    // then on the reply to each purchase tells it.
    if (!hasBoughtAsDeveloper_)
        send(msg::QueryDevRechargeReq());
}

void RechargeModel::onQueryDevRechargeRes(const msg::QueryDevRechargeRes& reply)
{
    if (reply.has_rest())
        app.events.dispatch(RECHRGE_DEV_INFO_RES, reply.rest());
}

void RechargeModel::onDevRechargeRes(const msg::DevRechargeRes& reply)
{
    if (reply.has_rest())
        app.events.dispatch(RECHRGE_DEV_INFO_RES, reply.rest());
    hasBoughtAsDeveloper_ = true;
    requestRechargeData();
}
