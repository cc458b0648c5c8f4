#include "app/views/guildboss/buyFight.h"
#include "app/manager/constants/items.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/guildboss/GveModel.h"
#include "app/rules/DailyPurchase.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/purchases.h"
#include "message/login.pb.h"

namespace guildboss {

namespace {

enum Text : int64_t { TEXT_NO_MORE = 4273, TEXT_TOO_LATE = 4474, TEXT_BUY = 4475, TEXT_SOLD_OUT = 48531 };
constexpr int64_t ONE = 1;

}

void buyFight(std::function<int64_t()> bought, std::function<void()> buy)
{
    if (!GveModel::isFightTimeEnabed())
        return toast(TEXT_TOO_LATE);
    int64_t price = GUILD_BOSS_FIGHTS.cost(bought(), ONE);
    if (price <= 0) // the price list has ended: nobody can buy more today
        return toast(TEXT_SOLD_OUT);
    auto pay = [bought, buy, price] {
        int64_t before = bought();
        bool hasPriceChanged = GUILD_BOSS_FIGHTS.cost(before, ONE) != price;
        if (hasPriceChanged) // the player has bought one on another device, while this one was offline
            return buyFight(bought, buy);
        if (!diamondEnoughJudge(price)) // offers him more if he has too few
            return;
        // Players with a low VIP level can buy fewer than the price list has.
        bool isAllowed = before < GUILD_BOSS_FIGHTS.most(app.role().getVip());
        isAllowed ? buy() : toast(TEXT_NO_MORE);
    };
    // In spite of its name, this dialog is for any payment.
    vz::make<RefreshConfirm>(RefreshConfirm::Options{.costs = {{ITEM_DIAMOND_ENTRY, std::to_string(price)}},
                                                     .question = text(TEXT_BUY),
                                                     .pay = pay})
        ->open();
}

}
