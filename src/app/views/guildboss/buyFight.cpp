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

/// Asks whether to pay for one more fight. `bought` says how many the player has bought today, as the price can rise.
void buyFight(std::function<int64_t()> bought, std::function<void()> buy)
{
    if (!GveModel::isFightTimeEnabed())
        return toast(TEXT_TOO_LATE);
    int64_t price = GUILD_BOSS_FIGHTS.cost(bought(), ONE);
    if (price <= 0)
        return toast(TEXT_SOLD_OUT);
    auto pay = [bought, buy, price] {
        int64_t before = bought();
        if (GUILD_BOSS_FIGHTS.cost(before, ONE) != price)
            return buyFight(bought, buy); // one was bought on another device while this one was offline
        if (!diamondEnoughJudge(price))
            return;
        bool isAllowed = before < GUILD_BOSS_FIGHTS.most(app.role().getVip()); // more with a higher VIP level
        isAllowed ? buy() : toast(TEXT_NO_MORE);
    };
    vz::make<RefreshConfirm>(RefreshConfirm::Options{.costs = {{ITEM_DIAMOND_ENTRY, std::to_string(price)}},
                                                     .question = text(TEXT_BUY),
                                                     .pay = pay})
        ->open();
}

}
