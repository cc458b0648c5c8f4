#include "app/views/store/StoreItem.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/manager/events/store.h"
#include "app/models/RoleBase.h"
#include "app/models/store/StoreModel.h"
#include "app/views/store/buying.h"

namespace store {

namespace {

enum Text : int64_t { TEXT_WANTED = 99000003, TEXT_TOMORROW };

}

StoreItem::StoreItem(const table::StoreGoodsInfo& goods, const msg::StoreGoodsData& slot)
    : Node(SIZE), goods_(goods), slot_(slot)
{}

void StoreItem::build()
{
    card_ = kit::row(*this, {.at = center()}, SIZE);
    auto info = displayInfo(goods_.item(), goods_.drop_type());
    float middle = SIZE.w / 2;
    kit::label(*this, {.at = {middle, 194}}, info.name,
               style::PAPER.colored(style::qualityInk(static_cast<int>(info.quality))))
        ->shrinkTo(SIZE.w - 16, 11);
    add<Item>({.at = {middle, 133}}, Item::Data{goods_.item(), goods_.amount(), goods_.drop_type()}, 90.f);
    left_ = kit::label(*this, {.at = {middle, 68}}, "", style::PAPER.sized(16).colored(style::INK_LABEL));
    // `sale` is the part of the price that remains, in percent. In Chinese, 85 % are "8.5折".
    if (goods_.sale() > 0 && goods_.sale() < 100)
        kit::tag(*this, {.at = {-4, 158}, .anchor = {0, .5f}, .z = 3},
                 text(WORD_DISCOUNT, {static_cast<double>(goods_.sale()) / 10}));
    buy_ = kit::button(
        *this, {.at = {middle, 30}}, "", kit::ButtonKind::Small, [this] { openDialog(); }, SIZE.w - 20);
    update();
    showPrice();
    listen(app.events, ITEM_INFO_CHANGED, &StoreItem::showPrice);
    listen(app.events, STORE_BUY_SUCESS, [this](const msg::StoreBuyGoodsRes& bought) {
        if (bought.store_entry() != goods_.store() || bought.goods_idx() != slot_.goods_idx())
            return;
        slot_.set_sell_cnt(slot_.sell_cnt() + (bought.has_quantity() ? bought.quantity() : 1));
        update();
    });
}

void StoreItem::update()
{
    bool isLimited = goods_.limit() > 0;
    int64_t left = goods_.limit() - std::min(slot_.sell_cnt(), goods_.limit());
    left_->setText(isLimited ? text(WORD_STOCK_LEFT, {left, goods_.limit()}) : "");
    bool isStamped = !buy_->visible;
    if (isSoldOut() && !isStamped)
        addSoldOutStamp();
}

/// The stamp takes the place of the button.
void StoreItem::addSoldOutStamp()
{
    buy_->visible = false;
    card_->show("ui/row_list_done");
    auto stamp = add<vz::Node>({.at = {SIZE.w / 2, 133}, .anchor = {.5f, .5f}, .z = 4, .turn = -14}, vz::Size{112, 42});
    stamp->add<vz::NinePatch>({.at = stamp->center()}, "ui/ribbon_tag_red", stamp->size);
    kit::label(*stamp, {.at = stamp->center()}, text(WORD_SOLD_OUT), style::LABEL.sized(24));
    kit::label(*this, {.at = {SIZE.w / 2, 30}}, text(TEXT_TOMORROW), style::PAPER.colored(vz::Color(0x5a4038)));
}

void StoreItem::showPrice()
{
    if (price_)
        price_->remove();
    int64_t price = goods_.price_size() ? goods_.price(0) : 0;
    int64_t money = goods_.price_item_size() ? goods_.price_item(0) : 0;
    auto letters = style::BLUE_BUTTON.sized(19);
    if (money && app.role().getItemNum(money) < price)
        letters = letters.colored(colors::LABEL_TEXT_RED);
    price_ = kit::price(*buy_->face(), {.at = buy_->face()->center() + vz::Vec2{0, 1}},
                        money ? displayInfo(money).picture : "", vz::numberSwitch(static_cast<double>(price)), letters);
}

void StoreItem::highlight(bool on)
{
    if (!isSoldOut())
        card_->show(on ? "ui/row_list_mine" : "ui/row_list_plain");
    if (on && !tag_)
        tag_ = kit::tag(*this, {.at = {-4, 158}, .anchor = {0, .5f}, .z = 4}, text(TEXT_WANTED), "green");
    else if (tag_)
        tag_->visible = on;
}

/// If only one is left, there is no need to ask how many.
void StoreItem::openDialog()
{
    int64_t left = goods_.limit() > 0 ? goods_.limit() - slot_.sell_cnt() : 0;
    left == 1 ? buyOne(goods_, slot_.goods_idx()) : buySeveral(goods_, slot_.goods_idx(), slot_.sell_cnt());
}

}
