#include "app/views/store/buying.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleModel.h"
#include "app/models/store/StoreModel.h"
#include "app/rules/amounts.h"
#include "app/views/common/BuyDialog.h"
#include "app/views/common/centerInRow.h"
#include "app/views/common/lines.h"
#include "message/login.pb.h"
#include "table/stores.pb.h"
#include "vz/zip.h"

namespace store {

namespace {

enum Text : int64_t { TEXT_OWNED = 2019, TEXT_PIECES = 2020, TEXT_BUY_BUTTON = 2032, TEXT_FOR = 2298 };

/// The price of goods in the town's stores, which cost only one currency. For other stores see `pricesOf`.
QuantityDialog::Price priceOf(const table::StoreGoodsInfo& goods)
{
    return {goods.price_item_size() ? goods.price_item(0) : 0,
            goods.price_size() ? static_cast<double>(goods.price(0)) : 0};
}

std::vector<QuantityDialog::Price> pricesOf(const table::StoreGoodsInfo& goods)
{
    std::vector<QuantityDialog::Price> prices;
    for (auto [item, price] : vz::zip(goods.price_item(), goods.price()))
        if (item)
            prices.push_back({item, static_cast<double>(price)});
    return prices;
}

/// Whether the store is in the town. Others belong to events and the mall.
bool isOnStoreScreen(const table::StoreGoodsInfo& goods)
{
    auto store = app.configUtils->getStoreInfoByEntry(goods.store());
    return store && store->is_display();
}

int64_t ownedOf(const table::StoreGoodsInfo& goods)
{
    auto among = [&](auto& records) {
        return std::ranges::count_if(records, [&](auto& record) { return record.second.entry() == goods.item(); });
    };
    switch (goods.drop_type()) {
    case TYPE_DRAGON_CRYSTAL:
        return among(app.roleModel->getDragonCrystals());
    case TYPE_SPRITE:
        return among(app.roleModel->getElementSprites());
    case TYPE_ARTIFACT:
        return app.roleModel->getArtifactCount(goods.item());
    default:
        return app.role().getItemNum(goods.item());
    }
}

/// Asks before buying a single one: what it is, how many the player has, and the price.
class StoreBuyDialog : public BaseDialog
{
public:
    StoreBuyDialog(const table::StoreGoodsInfo& goods, int64_t slot)
        : BaseDialog({400, 440}), goods_(goods), slot_(slot)
    {}

    void build() override
    {
        BaseDialog::build();
        kit::panel(*this, {.at = center(), .z = -2}, size);
        kit::card(*this, {.at = {size.w / 2, 256}, .z = -1}, {size.w - 52, 316});
        auto info = displayInfo(goods_.item(), goods_.drop_type());
        float middle = size.w / 2;
        add<Item>({.at = {middle, 348}}, Item::Data{goods_.item(), {}, goods_.drop_type()}, 92.f);
        kit::label(*this, {.at = {middle, 280}}, nameAndLevel(goods_.item(), goods_.drop_type()),
                   style::PAPER.sized(21).colored(style::qualityInk(static_cast<int>(info.quality))))
            ->shrinkTo(290);
        line(251, {{text(TEXT_OWNED), style::INK},
                   {fmt::format(" {} ", ownedOf(goods_)), style::COST},
                   {text(TEXT_PIECES), style::INK}});
        auto words =
            kit::label(*this, {.at = {middle, 194}}, info.description,
                       style::PAPER.sized(17).colored(style::INK_LABEL).wrapped(290).aligned(vz::Align::Center));
        if (words->size.h > 84)
            words->setStyle(words->style().sized(14));
        balanceLines(*words);
        auto price = priceOf(goods_);
        // "buy 10 for", followed by the price
        line(124, {{fmt::format("{} {}{} ", text(WORD_BUY), goods_.amount(), text(TEXT_FOR)), style::INK}},
             kit::price(*this, {}, displayInfo(price.entry).picture,
                        goods_.price_size() ? vz::numberText(price.num) : "",
                        style::PAPER.sized(21).colored(style::INK),
                        kit::Cost{price.entry, static_cast<int64_t>(price.num)})); // red while he has too little
        addButtons();
    }

private:
    void addButtons()
    {
        float middle = size.w / 2;
        kit::button(
            *this, {.at = {middle - 88, 56}}, text(WORD_CANCEL), kit::ButtonKind::Blue, [this] { close(); }, 164);
        kit::button(
            *this, {.at = {middle + 88, 56}}, text(TEXT_BUY_BUTTON), kit::ButtonKind::Yellow,
            [this] {
                if (isAnimating()) // still opening: a double tap in the store may have hit this button
                    return;
                StoreModel::StoreBuyGoodsReq(goods_, slot_);
                close();
            },
            164);
    }

    struct ColoredText
    {
        std::string words;
        vz::Color color;
    };
    /// A centred line of texts in several colours, and another node after them.
    void line(float y, const std::vector<ColoredText>& texts, vz::Node* last = nullptr)
    {
        std::vector<vz::Node*> nodes;
        for (auto& [words, color] : texts)
            nodes.push_back(kit::label(*this, {}, words, style::PAPER.sized(19).colored(color)));
        if (last)
            nodes.push_back(last);
        centerInRow(nodes, {size.w / 2, y}, 0);
    }

    const table::StoreGoodsInfo& goods_;
    int64_t slot_;
};

}

void buyOne(const table::StoreGoodsInfo& goods, int64_t slot)
{
    vz::make<StoreBuyDialog>(goods, slot)->open();
}

void buySeveral(const table::StoreGoodsInfo& goods, int64_t slot, int64_t sold)
{
    Item::Data good{goods.item(), goods.amount(), goods.drop_type()};
    auto buy = [&goods, slot](int64_t quantity) { StoreModel::StoreBuyGoodsReq(goods, slot, quantity); };
    bool isLimited = goods.limit() > 0;
    int64_t most = isLimited ? goods.limit() - sold : GOODS_AT_ONCE;
    if (!isOnStoreScreen(goods)) { // goods of events and the mall can cost several currencies
        vz::make<CommonBuyDialog>(
            CommonBuyDialog::Options{.goods = good, .costs = pricesOf(goods), .maxNum = most, .okFun = buy})
            ->open();
        return;
    }
    auto price = priceOf(goods);
    // The maximum in the dialog tells how many are left, or if there is no such limit, how many the player can pay for.
    if (!isLimited && price.num > 0) {
        auto owned = static_cast<double>(app.role().getItemNum(price.entry));
        most = std::min(most, static_cast<int64_t>(owned / price.num));
    }
    vz::make<BuyGoodsDialog>(BuyGoodsDialog::Options{.good = good, .price = price, .max_num = most, .callBack = buy})
        ->open();
}

}
