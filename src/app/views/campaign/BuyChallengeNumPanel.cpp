/*
 * Dialog for buying more challenges for the daily tower that is current in the level model. The
 * picker's quantity drives the text and the price through onChange, and confirming checks the
 * diamonds, sends the request and closes. If the player's VIP level allows no purchase, a button
 * to the recharge view takes the picker's place.
 */
#include "app/views/campaign/BuyChallengeNumPanel.h"
#include "app/manager/constants/items.h"
#include "app/manager/texts.h"
#include "app/models/RoleModel.h"
#include "app/models/campaign/LevelModel.h"
#include "app/views/common/QuantityPicker.h"
#include "app/views/common/purchases.h"
#include "message/login.pb.h"

namespace campaign {

namespace {

enum Text : int64_t {
    TEXT_OK = 48110,
    TEXT_BUY = 990202,
    TEXT_TIMES = 990212,
    TEXT_MORE_BY_VIP = 990213,
};

}

BuyChallengeNumPanel::BuyChallengeNumPanel() : LayerDialog(text(TEXT_BUY), {520, 330}) {}

/// Later purchases of a day cost more.
int64_t BuyChallengeNumPanel::costOf(int64_t times) const
{
    auto& model = *app.levelModel;
    // Adds up the price of each purchase by its number in the day: with 2 bought and 3 wanted, it
    // sums the prices of purchases 3, 4 and 5.
    int64_t bought = app.roleModel->getDailyChapters()[model.curChapterEntry].buy_cnt(), cost = 0;
    for (int64_t purchase = bought + 1; purchase <= bought + times; purchase++)
        cost += model.getDailyCostByNum(purchase);
    return cost;
}

void BuyChallengeNumPanel::build()
{
    LayerDialog::build();
    auto& model = *app.levelModel;
    float middle = bg->size.w / 2;
    auto card = kit::card(*bg, {.at = {middle, 178}}, {bg->size.w - 64, 168});
    if (auto more = model.isCanUpNumByUpVIP(); more.more > 0)
        kit::label(*card, {.at = {card->size.w / 2, 18}}, text(TEXT_MORE_BY_VIP, {more.vip, more.more}),
                   style::PAPER.sized(16).colored(style::INK_LABEL));
    int64_t most = model.getMaxChallengeNumByVip(app.roleModel->getVip());
    // Returning here keeps the picker from being made with a maximum of 0.
    if (most == 0) { // a higher VIP level would allow it
        kit::button(*bg, {.at = {middle, 54}}, "VIP", kit::ButtonKind::Yellow, [] { gotoRecharge(RECHARGE_VIP); });
        return;
    }
    auto times = kit::label(*card, {.at = {card->size.w / 2, 142}}, "", style::PAPER.sized(21));
    auto cost = card->add<vz::Node>({.at = {card->size.w / 2, 48}});
    auto picker = vz::make<QuantityPicker>(most);
    card->add({.at = {card->size.w / 2, 98}, .anchor = {.5f, .5f}}, picker);
    picker->onChange = [this, times, cost](int64_t quantity) {
        times->setText(text(TEXT_TIMES, {quantity}));
        // The former price is removed first, or the new one would be drawn over it.
        cost->removeChildren();
        kit::price(*cost, {}, "ui/res_diamond", std::to_string(costOf(quantity)), style::PAPER.sized(21),
                   app.roleModel->getDiamond() >= costOf(quantity));
    };
    // Comes after onChange is set, so that the first choice can fill in the empty text and price.
    picker->choose(1);
    kit::button(*bg, {.at = {middle, 54}}, text(TEXT_OK), kit::ButtonKind::Yellow, [this, picker] {
        // The cost is worked out anew at the click. If the diamonds fall short, nothing is
        // requested and the dialog stays open.
        if (!diamondEnoughJudge(costOf(picker->quantity())))
            return;
        app.levelModel->requestDailyBuyTimes(app.levelModel->curChapterEntry, picker->quantity());
        close();
    });
}

}
