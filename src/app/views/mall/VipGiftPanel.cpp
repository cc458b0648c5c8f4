#include "app/views/mall/VipGiftPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/views/common/Item.h"
#include "app/views/common/kit.h"
#include "app/views/common/purchases.h"
#include "message/store.pb.h"

namespace mall {

namespace {

constexpr int64_t TEXT_WEEK_GIFT = 99000017;

}

void VipGiftPanel::build()
{
    vz::Size row{size.w - 8, 128};
    gifts_ = add<vz::GridView<int64_t>>(
        {.anchor = {0, 0}}, vz::GridOptions{.view = size, .cell = row, .gap = {0, 8}, .margin = {.left = 4}},
        [this](int64_t vip, int) { return giftRow(vip); });
    listen(app.events, VIP_GIFT_DATA_CHANGE, &VipGiftPanel::showGifts);
    listen(app.events, PLAYER_INFO_CHANGED, &VipGiftPanel::showGifts); // a new VIP level opens its gift
    model_.VipWeekGiftQueryReq(); // the reply tells what is bought of both kinds; only then the gifts appear
}

bool VipGiftPanel::isBought(int64_t vip) const
{
    return kind_ == Weekly ? model_.hasWeekGift(vip) : model_.hasVipGift(vip);
}

/// Gifts that the player already has come last.
void VipGiftPanel::showGifts()
{
    std::vector<int64_t> levels;
    for (int64_t vip = 0; vip < VipStoreModel::levels(); vip++)
        levels.push_back(vip);
    std::ranges::stable_sort(levels, {}, [this](int64_t vip) { return isBought(vip); });
    gifts_->refill(levels);
}

static void showPrizes(vz::Node& row, const Prizes& prizes)
{
    constexpr float LEFT = 128, BUTTON = 196;
    auto count = static_cast<float>(std::max<size_t>(prizes.size(), 1));
    float step = std::min(100.f, (row.size.w - LEFT - BUTTON) / count);
    for (size_t i = 0; i < prizes.size(); i++)
        row.add({.at = {LEFT + step * (static_cast<float>(i) + .5f), row.size.h / 2}},
                itemOf(prizes[i], std::min(88.f, step - 6)));
}

vz::Ptr<vz::Node> VipGiftPanel::giftRow(int64_t vip)
{
    vz::Size row{size.w - 8, 128};
    auto gift = kind_ == Weekly ? VipStoreModel::weekGift(vip) : VipStoreModel::vipGift(vip);
    bool isOpen = vip <= app.role().getVip();
    auto cell = vz::make<vz::Node>(row);
    kit::row(*cell, {.at = cell->center()}, row,
             isBought(vip) ? kit::Row::Done
             : isOpen      ? kit::Row::Gold
                           : kit::Row::Plain);
    auto crown = cell->add<vz::Sprite>({.at = {62, 72}}, "ui/func_vip");
    crown->size = {76, 76};
    kit::label(*cell, {.at = {62, 24}}, text(kind_ == Weekly ? TEXT_WEEK_GIFT : WORD_VIP_GIFT, {vip}),
               style::PAPER.sized(16))
        ->shrinkTo(112, 10);
    showPrizes(*cell, app.role().getItemsByDropId(gift.drop));
    if (isBought(vip))
        kit::label(*cell, {.at = {row.w - 104, row.h / 2}}, text(WORD_BOUGHT),
                   style::PAPER.sized(22).colored(style::INK_LABEL));
    else
        addBuyButton(*cell, vip, gift);
    return cell;
}

void VipGiftPanel::addBuyButton(Node& cell, int64_t vip, const VipGift& gift)
{
    bool isOpen = vip <= app.role().getVip();
    float right = cell.size.w - 104;
    if (gift.formerPrice > gift.price)
        kit::label(cell, {.at = {right, 96}}, text(WORD_FORMER_PRICE, {gift.formerPrice}),
                   style::PAPER.sized(16).colored(style::INK_LABEL));
    auto buy = kit::button(
        cell, {.at = {right, 50}}, "", isOpen ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small,
        [this, vip, price = gift.price] {
            if (diamondEnoughJudge(price))
                kind_ == Weekly ? model_.BuyVipWeekGiftReq(vip) : model_.BuyVipGiftReq(vip);
        },
        160);
    kit::price(*buy->face(), {.at = buy->face()->center()}, "ui/res_diamond", std::to_string(gift.price),
               (isOpen ? style::YELLOW_BUTTON : style::BLUE_BUTTON).sized(20));
    buy->setEnabled(isOpen);
}

}
