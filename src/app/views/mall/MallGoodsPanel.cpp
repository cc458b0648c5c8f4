#include "app/views/mall/MallGoodsPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/views/common/BuyDialog.h"
#include "app/views/common/cardGrid.h"
#include "app/views/common/kit.h"
#include "app/views/store/StoreItem.h"
#include "message/store.pb.h"

namespace mall {

namespace {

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

static void showGoodsOn(vz::Node& cell, const table::MallGoodsInfo& goods)
{
    float middle = cell.size.w / 2;
    auto info = displayInfo(goods.item_id(), goods.category());
    kit::label(cell, {.at = {middle, 194}}, info.name,
               style::PAPER.colored(style::qualityInk(static_cast<int>(info.quality))))
        ->shrinkTo(cell.size.w - 16, 11);
    cell.add<Item>({.at = {middle, 133}}, Item::Data{goods.item_id(), goods.item_amount(), goods.category()}, 90.f);
}

/// A card with goods, how many are left today, and a button to buy them. If they are sold out, or the player's level is
/// too low, words say so instead of the button.
vz::Ptr<vz::Node> MallGoodsPanel::goodsCell(const table::MallGoodsInfo& goods)
{
    constexpr vz::Size SIZE = store::StoreItem::SIZE;
    float middle = SIZE.w / 2;
    int64_t bought = model_.bought(goods.entry()), limit = VipStoreModel::getMallBuyMaxByEntry(goods.entry());
    bool isSoldOut = limit > 0 && bought >= limit;
    auto cell = vz::make<vz::Node>(SIZE);
    kit::row(*cell, {.at = cell->center()}, SIZE, isSoldOut ? kit::Row::Done : kit::Row::Plain);
    showGoodsOn(*cell, goods);
    auto look = style::PAPER.sized(16).colored(style::INK_LABEL);
    if (limit > 0)
        kit::label(*cell, {.at = {middle, 68}}, text(WORD_STOCK_LEFT, {std::max<int64_t>(limit - bought, 0), limit}),
                   look);
    bool isLocked = app.role().getRoleLevel() < goods.level_limit();
    if (isSoldOut || isLocked) {
        kit::label(*cell, {.at = {middle, 30}},
                   isSoldOut ? text(WORD_SOLD_OUT) : text(WORD_LV_OF, {goods.level_limit()}), look.sized(20));
        return cell;
    }
    addBuyButton(*cell, goods);
    if (goods.vip_notice())
        kit::tag(*cell, {.at = {0, 168}, .anchor = {0, .5f}}, "VIP", "violet");
    return cell;
}

void MallGoodsPanel::addBuyButton(Node& cell, const table::MallGoodsInfo& goods)
{
    auto buy = kit::button(
        cell, {.at = {cell.size.w / 2, 30}}, "", kit::ButtonKind::Small,
        [this, &goods] { vz::make<VipStoreBuyDialog>(goods, model_)->open(); }, cell.size.w - 20);
    constexpr int ONE = 1;
    auto price = priceOfMore(Setting(goods.item_price()).pairs(), model_.bought(goods.entry()), ONE);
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
}

}
