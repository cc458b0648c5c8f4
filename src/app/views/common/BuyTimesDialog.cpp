#include "app/views/common/BuyTimesDialog.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/rules/vip.h"
#include "app/views/common/purchases.h"
#include "vz/Text.h"

namespace {

constexpr vz::Size WINDOW{520, 385};
constexpr float MIDDLE = WINDOW.w / 2;

enum Text : int64_t {
    TEXT_COUNT = 1020,
    TEXT_RAISE_VIP = 1403,
    TEXT_NO_MORE = 1404,
    TEXT_COST = 2558,
    TEXT_BY_VIP = 48203,
};

}

BuyTimesDialog::BuyTimesDialog(Options options) : LayerDialog(text(options.title), WINDOW), options_(std::move(options))
{}

void BuyTimesDialog::build()
{
    LayerDialog::build();
    kit::card(*bg, {.at = {MIDDLE, 212}}, {WINDOW.w - 48, 240});
    int64_t leftToday = options_.what.most(app.role().getVip()) - options_.bought();
    int64_t most = std::min(leftToday, options_.room);
    most > 0 ? showOffer(most) : showLimit();
}

void BuyTimesDialog::showOffer(int64_t most)
{
    kit::label(*bg, {.at = {MIDDLE, 300}}, options_.textBefore + text(options_.question),
               style::PAPER.sized(19).wrapped(WINDOW.w - 80).aligned(vz::Align::Center));
    count_ = kit::label(*bg, {.at = {MIDDLE, 258}}, "", style::PAPER.sized(20));
    picker_ = bg->add<QuantityPicker>({.at = {MIDDLE, 206}, .anchor = {.5f, .5f}}, most);
    picker_->onChange = [this](int64_t) { showPrice(); };
    showPrice();
    kit::button(*bg, {.at = {MIDDLE, 52}}, text(WORD_CONFIRM), kit::ButtonKind::Yellow, [this] { buy(); });
}

int64_t BuyTimesDialog::price() const
{
    return options_.what.cost(options_.bought(), picker_->quantity());
}

void BuyTimesDialog::showPrice()
{
    shownPrice_ = price();
    count_->setText(fmt::format("{}：{}/{}", text(TEXT_COUNT), picker_->quantity(), picker_->most()));
    if (price_)
        price_->remove();
    auto line = bg->add<Node>({.at = {MIDDLE, 138}, .anchor = {.5f, .5f}}, vz::Size{180, 34});
    kit::label(*line, {.at = {70, 17}, .anchor = {1, .5f}}, text(TEXT_COST) + "：", style::PAPER.sized(20));
    kit::price(*line, {.at = {74, 17}, .anchor = {0, .5f}}, "ui/res_diamond", std::to_string(shownPrice_),
               style::PAPER.sized(21), kit::Cost{ITEM_DIAMOND_ENTRY, shownPrice_}); // red while the player has too few
    price_ = line;
}

void BuyTimesDialog::buy()
{
    if (price() != shownPrice_) // the player has bought some on another device while this one was offline
        return showPrice();
    if (!diamondEnoughJudge(shownPrice_))
        return;
    options_.buy(picker_->quantity());
    close();
}

void BuyTimesDialog::showLimit()
{
    auto raise = nextVipRaise(options_.what.privilege, app.role().getVip());
    kit::label(*bg, {.at = {MIDDLE, 212}},
               raise ? vz::format(text(TEXT_BY_VIP), raise->vip, raise->more) : text(TEXT_NO_MORE),
               style::PAPER.sized(21).wrapped(WINDOW.w - 90).aligned(vz::Align::Center));
    kit::button(*bg, {.at = {MIDDLE, 52}}, text(raise ? TEXT_RAISE_VIP : WORD_OK), kit::ButtonKind::Yellow,
                [this, isMore = raise.has_value()] {
                    if (isMore)
                        gotoRecharge(RECHARGE_VIP);
                    close();
                });
}
