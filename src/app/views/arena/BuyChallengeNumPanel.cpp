#include "app/views/arena/BuyChallengeNumPanel.h"
#include "app/manager/texts.h"
#include "app/views/common/purchases.h"
#include "vz/Text.h"

namespace arena {

namespace {

constexpr vz::Size WINDOW{520, 385};
constexpr float MIDDLE = WINDOW.w / 2;

enum Text : int64_t {
    TEXT_OK = 14,
    TEXT_COUNT = 1020,
    TEXT_TITLE = 1172,
    TEXT_MORE = 1402,
    TEXT_RAISE_VIP = 1403,
    TEXT_NO_MORE = 1404,
    TEXT_BUY = 2009,
    TEXT_COST = 2558,
    TEXT_BY_VIP = 48203
};

}

BuyChallengeNumPanel::BuyChallengeNumPanel(ArenaModel& model, int64_t bought, std::string before)
    : LayerDialog(text(TEXT_TITLE), WINDOW), model_(model), bought_(bought), before_(std::move(before))
{}

void BuyChallengeNumPanel::build()
{
    LayerDialog::build();
    kit::card(*bg, {.at = {MIDDLE, 212}}, {WINDOW.w - 48, 240});
    int64_t most = ArenaModel::getMaxNumByVip() - bought_;
    most > 0 ? offer(most) : showLimit();
}

void BuyChallengeNumPanel::offer(int64_t most)
{
    kit::label(*bg, {.at = {MIDDLE, 300}}, before_ + text(TEXT_MORE), style::PAPER.sized(19).wrapped(WINDOW.w - 80));
    count_ = kit::label(*bg, {.at = {MIDDLE, 258}}, "", style::PAPER.sized(20));
    picker_ = bg->add<QuantityPicker>({.at = {MIDDLE, 206}, .anchor = {.5f, .5f}}, most);
    picker_->onChange = [this](int64_t) { showPrice(); };
    showPrice();
    kit::button(*bg, {.at = {MIDDLE, 52}}, text(TEXT_BUY), kit::ButtonKind::Yellow, [this] { buy(); });
}

int64_t BuyChallengeNumPanel::price() const
{
    return ArenaModel::getAllCostByNums(bought_ + 1, bought_ + picker_->quantity());
}

void BuyChallengeNumPanel::showPrice()
{
    count_->setText(fmt::format("{}：{}/{}", text(TEXT_COUNT), picker_->quantity(), picker_->most()));
    if (price_)
        price_->remove();
    auto line = bg->add<Node>({.at = {MIDDLE, 138}, .anchor = {.5f, .5f}}, vz::Size{180, 34});
    kit::label(*line, {.at = {70, 17}, .anchor = {1, .5f}}, text(TEXT_COST) + "：", style::PAPER.sized(20));
    kit::price(*line, {.at = {74, 17}, .anchor = {0, .5f}}, "ui/res_diamond", std::to_string(price()),
               style::PAPER.sized(21));
    price_ = line;
}

void BuyChallengeNumPanel::buy()
{
    if (!diamondEnoughJudge(price()))
        return;
    model_.requestBuyNum(picker_->quantity());
    close();
}

void BuyChallengeNumPanel::showLimit()
{
    auto more = ArenaModel::isCanUpNumByUpVIP();
    kit::label(*bg, {.at = {MIDDLE, 212}},
               more ? vz::format(text(TEXT_BY_VIP), more->vip, more->more) : text(TEXT_NO_MORE),
               style::PAPER.sized(21).wrapped(WINDOW.w - 90));
    kit::button(*bg, {.at = {MIDDLE, 52}}, text(more ? TEXT_RAISE_VIP : TEXT_OK), kit::ButtonKind::Yellow,
                [this, isMore = more.has_value()] {
                    if (isMore)
                        gotoRecharge(RECHARGE_VIP);
                    close();
                });
}

}
