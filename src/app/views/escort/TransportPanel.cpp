#include "app/views/escort/TransportPanel.h"
#include "app/models/arena/ArenaModel.h"
#include "app/rules/escort.h"
#include "app/views/common/priceButton.h"
#include "app/views/common/purchases.h"
#include "app/views/escort/Carrier.h"
#include "table/contests.pb.h"

namespace escort {

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_TITLE = 2130,
    TEXT_DRAW = 2153,
    TEXT_AT_ONCE = 2154,
    TEXT_BEST = 2155,
    TEXT_GO = 2156,
    TEXT_THIS = 2157,
    TEXT_WAY = 2158,
    TEXT_LEFT_TODAY = 2159,
    TEXT_FREE_DRAWS = 2160,
    TEXT_ON_THE_ROAD = 2167,
    TEXT_EXPERIENCE = 2420,
};

constexpr vz::Color PALE{0xb9c8ff}, GREEN{0xa8f090};

std::string minutesAndSeconds(int64_t seconds)
{
    return fmt::format("{:02}:{:02}", seconds / 60, seconds % 60);
}

}

TransportPanel::TransportPanel(std::shared_ptr<TransportModel> model)
    : LayerDialog(text(TEXT_TITLE), {1056, 540}), model_(std::move(model))
{}

void TransportPanel::build()
{
    LayerDialog::build();
    content_ = bg->add<Node>({.anchor = {0, 0}}, bg->size);
    listen(model_->events, TransportModel::TRANSPORT_STATE_CHANGE, &TransportPanel::refresh);
    listen(model_->events, TransportModel::TRANSPORT_ARRIVE_TIME_CHANGE, [this] {
        if (model_->isOnTheRoad()) // the transport has just begun, so there is nothing left to choose
            close();
    });
    refresh();
}

void TransportPanel::refresh()
{
    content_->removeChildren();
    auto& state = model_->state();
    bool isAway = model_->isOnTheRoad();
    int64_t chosen = isAway ? state.my_quality() : state.gold_goods_quality();
    for (int64_t quality = 1; quality <= BEST_GOODS; quality++)
        showGoods(quality, quality == chosen);
    addFact(70, text(TEXT_LEFT_TODAY, {state.rest_gold_times()}), PALE);
    auto goods = app.configUtils->getTransportConfigByQuality(chosen);
    int64_t costAtOnce = goods ? goods->onekey_cost() : 0;
    if (!isAway)
        return showChoices(costAtOnce);
    addFact(42, text(TEXT_ON_THE_ROAD), GREEN);
    addActionButton(936, 210, TEXT_AT_ONCE, costAtOnce, &TransportModel::TransportDirectReq);
}

void TransportPanel::addFact(float y, const std::string& words, vz::Color color)
{
    kit::label(*content_, {.at = {44, y}, .anchor = {0, .5f}}, words, style::LABEL.sized(18).colored(color));
}

/// Before a transport begins, the player can draw other goods, have these delivered at once, or buy the best ones.
void TransportPanel::showChoices(int64_t costAtOnce)
{
    auto& state = model_->state();
    int64_t freeDraws = std::max<int64_t>(0, state.refresh_times_gold()); // below 0 it counts the paid ones
    addFact(42, text(TEXT_FREE_DRAWS, {freeDraws}), GREEN);
    bool mayGo = state.rest_gold_times() > 0;
    auto draw = addActionButton(337, 170, TEXT_DRAW, model_->drawPrice(), &TransportModel::TransportRefreshGoodsReq);
    if (mayGo && model_->drawPrice() == 0)
        kit::dot(*draw);
    std::vector buttons{draw, addActionButton(543, 210, TEXT_AT_ONCE, costAtOnce, &TransportModel::TransportOnekeyReq)};
    if (state.gold_goods_quality() < BEST_GOODS)
        buttons.push_back(
            addActionButton(749, 170, TEXT_BEST, BEST_GOODS_COST, &TransportModel::TransportRefreshBestGoodsReq));
    buttons.push_back(kit::button(
        *content_, {.at = {936, 62}}, text(TEXT_GO), kit::ButtonKind::Yellow, [this] { model_->TransportBeginReq(); },
        176));
    for (auto button : buttons)
        button->setEnabled(mayGo);
}

vz::Button* TransportPanel::addActionButton(float x, float width, int64_t words, int64_t cost,
                                            void (TransportModel::*ask)())
{
    auto button = priceButton(
        *content_, {.at = {x, 60}}, text(words), {cost}, kit::ButtonKind::Blue,
        [this, cost, ask] {
            if (diamondEnoughJudge(cost))
                (*model_.*ask)();
        },
        width);
    auto& state = model_->state(); // the button may be for other goods now, or for the next escort
    button->about = fmt::format("{} {} {}", cost, state.gold_goods_quality(), state.rest_gold_times());
    return button;
}

/// The goods that are ready are larger and highlighted.
void TransportPanel::showGoods(int64_t quality, bool isChosen)
{
    auto goods = app.configUtils->getTransportConfigByQuality(quality);
    if (!goods)
        return;
    Size size = isChosen ? Size{222, 382} : Size{222, 362};
    auto card =
        content_->add<Node>({.at = {153 + 250 * static_cast<float>(quality - 1), 305}, .anchor = {.5f, .5f}}, size);
    if (isChosen)
        kit::glow(*card, size);
    float middle = size.w / 2;
    auto sky = card->add<Node>({.at = card->center(), .anchor = {.5f, .5f}}, Size{206, size.h - 16});
    sky->clips = true;
    sky->add<vz::Sprite>({.at = sky->center()}, fmt::format("ui/card_ground_{}", quality))->size = sky->size;
    if (!isChosen)
        sky->add<vz::ColorRect>({.at = sky->center(), .z = 1}, sky->size, vz::Color(0x14103a, 70));
    sky->add<Carrier>({.at = {sky->size.w / 2 - 8, sky->size.h - 114}, .z = 2}, quality, isChosen ? .78f : .7f);
    card->add<vz::NinePatch>({.at = {middle, 10}, .anchor = {.5f, 0}, .z = 3}, "ui/card_veil", Size{202, 130});
    card->add<vz::NinePatch>({.at = card->center(), .z = 4}, fmt::format("ui/card_hero_{}", quality), size);
    kit::label(*card, {.at = {middle, 96}, .z = 5}, text(goods->name()),
               style::TITLE.sized(22).colored(style::quality(static_cast<int>(quality))));
    showGains(*card, *goods, isChosen);
    if (isChosen)
        kit::tag(*card, {.at = {60, size.h - 28}, .anchor = {.5f, .5f}, .z = 6}, text(TEXT_THIS), "gold");
}

void TransportPanel::showGains(vz::Node& card, const table::TransportGoodsInfo& goods, bool isChosen)
{
    float middle = card.size.w / 2;
    card.add<vz::Sprite>({.at = {middle - 74, 59}, .z = 5}, displayInfo(goods.item()).picture)->size = {28, 28};
    int64_t amountNow = goods.number() * TransportModel::prizeFactor(); // some hours and activities bring more
    bool isOnTheRoad = isChosen && model_->isOnTheRoad();
    int64_t amount = isOnTheRoad ? model_->state().my_number() : amountNow;
    kit::label(card, {.at = {middle - 40, 59}, .z = 5}, fmt::format("×{}", amount), style::LABEL.sized(19));
    kit::label(card, {.at = {middle + 44, 59}, .z = 5}, fmt::format("{}{}", text(TEXT_EXPERIENCE), goods.exp()),
               style::LABEL.sized(16).colored(GREEN))
        ->shrinkTo(110, 11);
    kit::label(card, {.at = {middle, 28}, .z = 5},
               fmt::format("{} {}", text(TEXT_WAY), minutesAndSeconds(goods.duration())),
               style::LABEL.sized(16).colored(PALE));
}

}
