#include "app/views/mall/pages.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/views/common/BuyDialog.h"
#include "app/views/common/cardGrid.h"
#include "app/views/common/purchases.h"
#include "app/views/store/StoreItem.h"

namespace mall {

namespace {

constexpr int64_t TEXT_WEEK_GIFT = 99000017;

constexpr int COLUMNS = 5;
constexpr int64_t MANY = 999;

int64_t diamonds()
{
    return app.role().getDiamond();
}

/// Chooses how many to buy at a rising price: at most what the VIP level allows and the player can pay.
class VipStoreBuyDialog : public QuantityDialog
{
public:
    VipStoreBuyDialog(const table::MallGoodsInfo& goods, VipStoreModel& model)
        : QuantityDialog({goods.item_id(), goods.item_amount(), goods.category()}, {{ITEM_DIAMOND_ENTRY, 0}},
                         most(goods, model.bought(goods.entry()))),
          goods_(goods), bought_(model.bought(goods.entry())), model_(model), modelRef_(model.ownerRef())
    {}

private:
    static int64_t getCostByAmount(const table::MallGoodsInfo& goods, int64_t bought, int64_t amount)
    {
        return priceOfMore(Setting(goods.item_price()).pairs(), bought, amount);
    }
    static int64_t most(const table::MallGoodsInfo& goods, int64_t bought)
    {
        int64_t limit = VipStoreModel::getMallBuyMaxByEntry(goods.entry()), room = limit ? limit - bought : MANY;
        for (int64_t amount = 1; amount <= room; amount++)
            if (getCostByAmount(goods, bought, amount) > diamonds())
                return std::max<int64_t>(1, amount - 1); // if even one is too expensive, its price is red
        return room;
    }

    int64_t cost() const { return getCostByAmount(goods_, bought_, quantity()); }
    double costOf(const Price&, int64_t) const override { return static_cast<double>(cost()); }
    void changed() override { amounts.front()->setColor(cost() > diamonds() ? style::NOT_ENOUGH : style::COST); }
    void onOk() override
    {
        if (modelRef_.expired())
            return; // the mall was closed meanwhile, for example by a fight
        if (cost() > diamonds())
            return toast(text(WORD_NOT_ENOUGH, {displayInfo(ITEM_DIAMOND_ENTRY).name}));
        model_.MallBuyGoodsReq(goods_.entry(), quantity());
    }

    const table::MallGoodsInfo& goods_;
    int64_t bought_;
    VipStoreModel& model_;
    vz::OwnerRef modelRef_;
};

}

// --- goods

void MallGoodsPanel::build()
{
    goods_ = add<vz::GridView<const table::MallGoodsInfo*>>(
        {.anchor = {0, 0}}, cardGrid(size, store::StoreItem::SIZE, COLUMNS),
        [this](const table::MallGoodsInfo* goods, int) { return goodsCell(*goods); });
    listen(app.events, MALL_QUERY_RES, &MallGoodsPanel::showGoods);
    listen(app.events, PLAYER_INFO_CHANGED, [this] { // a new VIP level may buy more
        if (goods_->count())                         // before, the prices aren't known
            showGoods();
    });
    model_.MallQueryReq();
}

void MallGoodsPanel::showGoods()
{
    std::vector<const table::MallGoodsInfo*> all;
    for (auto& goods : app.configUtils->getTable<table::MallGoodsInfo>())
        all.push_back(&goods);
    goods_->refill(all);
}

vz::Ptr<vz::Node> MallGoodsPanel::goodsCell(const table::MallGoodsInfo& goods)
{
    constexpr vz::Size SIZE = store::StoreItem::SIZE;
    float middle = SIZE.w / 2;
    int64_t bought = model_.bought(goods.entry()), limit = VipStoreModel::getMallBuyMaxByEntry(goods.entry());
    bool isSoldOut = limit > 0 && bought >= limit;
    auto cell = vz::make<vz::Node>(SIZE);
    kit::row(*cell, {.at = cell->center()}, SIZE, isSoldOut ? kit::Row::Done : kit::Row::Plain);
    auto info = displayInfo(goods.item_id(), goods.category());
    kit::label(*cell, {.at = {middle, 194}}, info.name,
               style::PAPER.colored(style::qualityInk(static_cast<int>(info.quality))))
        ->shrinkTo(SIZE.w - 16, 11);
    cell->add<Item>({.at = {middle, 133}}, Item::Data{goods.item_id(), goods.item_amount(), goods.category()}, 90.f);
    auto look = style::PAPER.sized(16).colored(style::INK_LABEL);
    if (limit > 0)
        kit::label(*cell, {.at = {middle, 68}}, text(WORD_STOCK_LEFT, {std::max<int64_t>(limit - bought, 0), limit}),
                   look);
    if (isSoldOut || app.role().getRoleLevel() < goods.level_limit()) {
        kit::label(*cell, {.at = {middle, 30}},
                   isSoldOut ? text(WORD_SOLD_OUT) : text(WORD_LV_OF, {goods.level_limit()}), look.sized(20));
        return cell;
    }
    auto buy = kit::button(
        *cell, {.at = {middle, 30}}, "", kit::ButtonKind::Small,
        [this, &goods] {
            if (!model_.isClaiming()) // the price may be about to rise
                vz::make<VipStoreBuyDialog>(goods, model_)->open();
        },
        SIZE.w - 20);
    auto price = priceOfMore(Setting(goods.item_price()).pairs(), bought, 1);
    auto& face = *buy->face();
    bool isCheaper = static_cast<double>(goods.original_cost()) > price;
    kit::price(face, {.at = {face.size.w * (isCheaper ? .37f : .5f), face.size.h / 2}}, "ui/res_diamond",
               vz::numberText(price), style::BLUE_BUTTON.sized(isCheaper ? 17 : 19));
    if (isCheaper) {
        constexpr vz::Color FORMER{0xc4d4ff};
        auto former = kit::label(face, {.at = {face.size.w * .79f, face.size.h / 2 + 1}},
                                 std::to_string(goods.original_cost()), style::BLUE_BUTTON.sized(12).colored(FORMER));
        former->add<vz::ColorRect>({.at = former->center()}, vz::Size{former->size.w + 2, 1.5f}, FORMER);
    }
    if (goods.vip_notice())
        kit::tag(*cell, {.at = {0, 168}, .anchor = {0, .5f}}, "VIP", "violet");
    return cell;
}

// --- gifts

void VipGiftPanel::build()
{
    vz::Size row{size.w - 8, 128};
    gifts_ = add<vz::GridView<int64_t>>(
        {.anchor = {0, 0}}, vz::GridOptions{.view = size, .cell = row, .gap = {0, 8}, .margin = {.left = 4}},
        [this](int64_t vip, int) { return giftRow(vip); });
    listen(app.events, VIP_GIFT_DATA_CHANGE, &VipGiftPanel::showGifts);
    listen(app.events, PLAYER_INFO_CHANGED, &VipGiftPanel::showGifts); // a new VIP level opens its gift
    model_.VipWeekGiftQueryReq();
}

/// Gifts that the player already has come last.
void VipGiftPanel::showGifts()
{
    std::vector<int64_t> levels;
    for (int64_t vip = 0; vip < VipStoreModel::levels(); vip++)
        levels.push_back(vip);
    std::ranges::stable_sort(
        levels, {}, [this](int64_t vip) { return kind_ == Weekly ? model_.hasWeekGift(vip) : model_.hasVipGift(vip); });
    gifts_->refill(levels);
}

vz::Ptr<vz::Node> VipGiftPanel::giftRow(int64_t vip)
{
    vz::Size row{size.w - 8, 128};
    auto gift = kind_ == Weekly ? VipStoreModel::weekGift(vip) : VipStoreModel::vipGift(vip);
    bool isBought = kind_ == Weekly ? model_.hasWeekGift(vip) : model_.hasVipGift(vip);
    bool isOpen = vip <= app.role().getVip();
    auto cell = vz::make<vz::Node>(row);
    kit::row(*cell, {.at = cell->center()}, row, isBought ? kit::Row::Done : isOpen ? kit::Row::Mine : kit::Row::Plain);
    auto crown = cell->add<vz::Sprite>({.at = {62, 72}}, "ui/func_vip");
    crown->size = {76, 76};
    kit::label(*cell, {.at = {62, 24}}, text(kind_ == Weekly ? TEXT_WEEK_GIFT : WORD_VIP_GIFT, {vip}),
               style::PAPER.sized(16))
        ->shrinkTo(112, 10);
    constexpr float LEFT = 128, BUTTON = 196;
    auto prizes = app.role().getItemsByDropId(gift.drop);
    float step = std::min(100.f, (row.w - LEFT - BUTTON) / static_cast<float>(std::max<size_t>(prizes.size(), 1)));
    for (size_t i = 0; i < prizes.size(); i++)
        cell->add({.at = {LEFT + step * (static_cast<float>(i) + .5f), row.h / 2}},
                  itemOf(prizes[i], std::min(88.f, step - 6)));
    float right = row.w - 104;
    if (isBought) {
        kit::label(*cell, {.at = {right, row.h / 2}}, text(WORD_BOUGHT),
                   style::PAPER.sized(22).colored(style::INK_LABEL));
        return cell;
    }
    if (gift.before > gift.price)
        kit::label(*cell, {.at = {right, 96}}, text(WORD_FORMER_PRICE, {gift.before}),
                   style::PAPER.sized(16).colored(style::INK_LABEL));
    auto buy = kit::button(
        *cell, {.at = {right, 50}}, "", isOpen ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small,
        [this, vip, price = gift.price] {
            if (diamondEnoughJudge(price))
                kind_ == Weekly ? model_.BuyVipWeekGiftReq(vip) : model_.BuyVipGiftReq(vip);
        },
        160);
    kit::price(*buy->face(), {.at = buy->face()->center()}, "ui/res_diamond", std::to_string(gift.price),
               (isOpen ? style::YELLOW_BUTTON : style::BLUE_BUTTON).sized(20));
    buy->setEnabled(isOpen);
    return cell;
}

// --- the dragon's treasury

void DragonStorePanel::build()
{
    goods_ = add<vz::GridView<msg::StoreGoodsData>>(
        {.anchor = {0, 0}}, cardGrid(size, store::StoreItem::SIZE, COLUMNS), [](const msg::StoreGoodsData& slot, int) {
            return vz::make<store::StoreItem>(*app.configUtils->getStoreGoodsInfo(slot.goods_entry()), slot);
        });
    listen(app.events, DRAGON_STORE_QUERY_RES, [this] {
        std::vector<msg::StoreGoodsData> slots;
        std::ranges::copy_if(model_.getDragonStoreData(), std::back_inserter(slots), [](auto& slot) {
            return app.configUtils->getStoreGoodsInfo(slot.goods_entry()) != nullptr;
        });
        goods_->refill(slots);
    });
    model_.DragonStoreReq();
}

}
