#include "app/views/escort/panels.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens/escort.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/arena/ArenaModel.h"
#include "app/rules/escort.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/countDown.h"
#include "app/views/common/heads.h"
#include "app/views/common/ignoreLateTaps.h"
#include "app/views/common/priceButton.h"
#include "app/views/common/purchases.h"
#include "app/views/escort/Carrier.h"
#include "table/contests.pb.h"
#include "table/player.pb.h"
#include "table/towers.pb.h"
#include "vz/Clock.h"

namespace escort {

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_TITLE = 2130,
    TEXT_ROB = 2148,
    TEXT_DRAW = 2153,
    TEXT_AT_ONCE = 2154,
    TEXT_BEST = 2155,
    TEXT_GO = 2156,
    TEXT_THIS = 2157,
    TEXT_WAY = 2158,
    TEXT_LEFT_TODAY = 2159,
    TEXT_FREE_DRAWS = 2160,
    TEXT_ROBBED = 2161,
    TEXT_FAILED = 2163,
    TEXT_WAS_ROBBED = 2164,
    TEXT_DEFENDED = 2165,
    TEXT_ON_THE_ROAD = 2167,
    TEXT_NONE_LEFT = 2418,
    TEXT_EXPERIENCE = 2420,
    TEXT_COSTS = 2422,
    TEXT_ONE_MORE = 2423,
    TEXT_SOMEBODY_DRINKS = 9504475,
    TEXT_ALL_THERE = 9504476,
};

constexpr int64_t LAMP_CHILD = 6011;
constexpr float CONTROLS = 72; // height of the controls for a robbery
constexpr float BUTTONS = 110; // height of the buttons below the goods
constexpr vz::Color PALE{0xb9c8ff}, GREEN{0xa8f090}, GOLD{0xffe98a};

}

// --- goods

TransportPanel::TransportPanel(std::shared_ptr<TransportModel> model)
    : LayerDialog(text(TEXT_TITLE), {1056, 540}), model_(std::move(model))
{}

void TransportPanel::build()
{
    LayerDialog::build();
    content_ = bg->add<Node>({.anchor = {0, 0}}, bg->size);
    listen(model_->events, TransportModel::TRANSPORT_STATE_CHANGE, &TransportPanel::refresh);
    listen(model_->events, TransportModel::TRANSPORT_ARRIVE_TIME_CHANGE, [this] {
        if (model_->isOnTheRoad())
            close();
    });
    refresh();
}

void TransportPanel::refresh()
{
    content_->removeChildren();
    auto& state = model_->state();
    bool isAway = model_->isOnTheRoad();
    // The transport has arrived, one escort less is left, another draw costs more, or the best goods have come.
    std::tuple offer(isAway, state.rest_gold_times(), -model_->drawPrice(), state.gold_goods_quality() < BEST_GOODS);
    if (offer < std::exchange(offer_, offer))
        ignoreLateTaps(*bg, {bg->size.w, BUTTONS});
    int64_t chosen = isAway ? state.my_quality() : state.gold_goods_quality();
    for (int64_t quality = 1; quality <= BEST_GOODS; quality++)
        showGoods(quality, quality == chosen);
    auto fact = [this](float y, const std::string& words, vz::Color color) {
        kit::label(*content_, {.at = {44, y}, .anchor = {0, .5f}}, words, style::LABEL.sized(18).colored(color));
    };
    fact(70, text(TEXT_LEFT_TODAY, {state.rest_gold_times()}), PALE);
    auto goods = app.configUtils->getTransportConfigByQuality(chosen);
    int64_t cost = goods ? goods->onekey_cost() : 0;
    if (isAway) {
        fact(42, text(TEXT_ON_THE_ROAD), GREEN);
        addActionButton(936, 210, TEXT_AT_ONCE, cost, &TransportModel::TransportDirectReq);
        return;
    }
    fact(42, text(TEXT_FREE_DRAWS, {std::max<int64_t>(0, state.refresh_times_gold())}), GREEN);
    bool mayGo = state.rest_gold_times() > 0;
    auto draw = addActionButton(337, 170, TEXT_DRAW, model_->drawPrice(), &TransportModel::TransportRefreshGoodsReq);
    if (mayGo && model_->drawPrice() == 0)
        kit::dot(*draw);
    std::vector ways{draw, addActionButton(543, 210, TEXT_AT_ONCE, cost, &TransportModel::TransportOnekeyReq)};
    if (chosen < BEST_GOODS)
        ways.push_back(
            addActionButton(749, 170, TEXT_BEST, BEST_GOODS_COST, &TransportModel::TransportRefreshBestGoodsReq));
    ways.push_back(kit::button(
        *content_, {.at = {936, 62}}, text(TEXT_GO), kit::ButtonKind::Yellow, [this] { model_->TransportBeginReq(); },
        176));
    for (auto way : ways)
        way->setEnabled(mayGo);
}

vz::Button* TransportPanel::addActionButton(float x, float width, int64_t words, int64_t cost,
                                            void (TransportModel::*ask)())
{
    return priceButton(
        *content_, {.at = {x, 60}}, text(words), {cost}, kit::ButtonKind::Blue,
        [this, cost, ask] {
            if (diamondEnoughJudge(cost))
                (*model_.*ask)();
        },
        width);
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
    card->add<vz::Sprite>({.at = {middle - 74, 59}, .z = 5}, displayInfo(goods->item()).picture)->size = {28, 28};
    int64_t amount = isChosen && model_->isOnTheRoad() ? model_->state().my_number()
                                                       : goods->number() * TransportModel::prizeFactor();
    kit::label(*card, {.at = {middle - 40, 59}, .z = 5}, fmt::format("×{}", amount), style::LABEL.sized(19));
    kit::label(*card, {.at = {middle + 44, 59}, .z = 5}, fmt::format("{}{}", text(TEXT_EXPERIENCE), goods->exp()),
               style::LABEL.sized(16).colored(GREEN))
        ->shrinkTo(110, 11);
    kit::label(*card, {.at = {middle, 28}, .z = 5},
               fmt::format("{} {:02}:{:02}", text(TEXT_WAY), goods->duration() / 60, goods->duration() % 60),
               style::LABEL.sized(16).colored(PALE));
    if (isChosen)
        kit::tag(*card, {.at = {60, size.h - 28}, .anchor = {.5f, .5f}, .z = 6}, text(TEXT_THIS), "gold");
}

// --- details of a transport

void buyRobbery(const std::shared_ptr<TransportModel>& model)
{
    int64_t price = model->state().cost_next();
    vz::make<AlertDialog>(
        ConfirmDialogData{.titleTxt = text(WORD_BUY),
                          .alertTxt = fmt::format("{}{}{}{}", text(TEXT_COSTS), price,
                                                  displayInfo(ITEM_DIAMOND_ENTRY).name, text(TEXT_ONE_MORE)),
                          .okFun =
                              [model, price] {
                                  if (model->state().cost_next() != price)
                                      return buyRobbery(model); // it has changed while this question was open
                                  if (diamondEnoughJudge(price))
                                      model->TransportBuyRobTimesReq();
                              }})
        ->open();
}

TransportPlayerDialog::TransportPlayerDialog(std::shared_ptr<TransportModel> model, Data data)
    : LayerDialog(text(TEXT_TITLE), {520, data.isSelf ? 512 - CONTROLS : 512}), model_(std::move(model)),
      data_(std::move(data))
{}

void TransportPlayerDialog::build()
{
    LayerDialog::build();
    card_ = bg->add<Node>({.at = {0, data_.isSelf ? -CONTROLS : 0}, .anchor = {0, 0}}, Size{520, 512});
    auto sky = card_->add<Node>({.at = {22, 222}, .anchor = {0, 0}}, Size{476, 268});
    sky->clips = true;
    auto ground = sky->add<vz::Sprite>({.at = sky->center()}, fmt::format("ui/card_ground_{}", data_.quality));
    ground->size = {500, 500};
    card_->add<Carrier>({.at = {150, 392}, .z = 1}, data_.quality, .9f);
    auto plate = card_->add<vz::NinePatch>({.at = {176, 249}, .z = 2}, "ui/ribbon_toast", Size{300, 42});
    kit::label(*plate, {.at = plate->center()}, text(WORD_LV_OF, {data_.level}) + data_.name,
               style::TITLE.sized(22).colored(style::quality(static_cast<int>(data_.quality))))
        ->shrinkTo(230, 13);
    showGuards();
    card_->add<vz::Sprite>({.at = {356, 206}, .z = 2}, "ui/func_power")->size = {36, 36};
    kit::label(*card_, {.at = {424, 206}, .z = 2}, std::to_string(data_.ability), style::LABEL.sized(20).colored(GOLD));

    auto card = kit::card(*card_, {.at = {260, 143}}, {468, 78});
    auto goods = app.configUtils->getTransportConfigByQuality(data_.quality);
    kit::label(*card, {.at = {24, 39}, .anchor = {0, .5f}}, text(WORD_GAINS),
               style::PAPER.sized(20).colored(style::INK_LABEL));
    if (goods) {
        card->add<Item>({.at = {108, 39}, .anchor = {.5f, .5f}}, Item::Data{goods->item()}, 60.f);
        auto experience =
            data_.isSelf ? static_cast<double>(goods->exp()) : static_cast<double>(goods->exp()) * goods->rob_rate();
        kit::label(*card, {.at = {290, 39}, .anchor = {0, .5f}},
                   fmt::format("{}{}", text(TEXT_EXPERIENCE), static_cast<int64_t>(experience)),
                   style::PAPER.sized(20));
    }
    kit::label(*card, {.at = {148, 39}, .anchor = {0, .5f}}, fmt::format("{}{}", text(WORD_TIMES_SIGN), data_.num),
               style::PAPER.sized(25).colored(vz::Color(0xb4481c)));
    if (data_.isSelf)
        return;
    auto time =
        kit::label(*card_, {.at = {478, 468}, .anchor = {1, .5f}, .z = 3}, "", style::LABEL.sized(18).colored(GOLD));
    countDown(*time, data_.arrives + 1, "%{1}" + text(WORD_ESCORT_ARRIVES), [this] { close(); });
    times_ = kit::label(*card_, {.at = {36, 60}, .anchor = {0, .5f}}, "", style::LABEL.sized(19).colored(PALE));
    auto more = card_->add<vz::Button>({.at = {232, 60}}, vz::Button::Options{.picture = "ui/plus", .size = {44, 44}});
    more->onClick = [this] { buyRobbery(model_); };
    kit::button(
        *card_, {.at = {382, 62}}, text(TEXT_ROB), kit::ButtonKind::Yellow,
        [this] {
            bool mayRob = model_->state().rest_rob_times() > 0;
            setClosedCall([model = model_, data = data_, mayRob] {
                mayRob ? model->TransportRobReq(data.guid, data.quality) : toast(TEXT_NONE_LEFT);
            });
            close();
        },
        200);
    listen(model_->events, TransportModel::TRANSPORT_STATE_CHANGE, &TransportPlayerDialog::showTimes);
    showTimes();
}

/// The front row is on the right.
void TransportPlayerDialog::showGuards()
{
    for (int place = 0; place < 6; place++) {
        vz::Vec2 at{place < 3 ? 451.f : 373.f, 407 - 72 * static_cast<float>(place % 3)};
        auto& heroes = data_.lineup.hero();
        auto hero = std::ranges::find(heroes, place, &msg::ClientSimpleHero::position);
        if (hero == heroes.end())
            kit::field(*card_, {.at = at, .z = 2}, {60, 60}, .8f);
        else
            card_->add<HeroIcon>({.at = at, .anchor = {.5f, .5f}, .z = 2},
                                 HeroIcon::Data{.entry = hero->entry(), .star = hero->star(), .level = hero->level()},
                                 66.f);
    }
}

void TransportPlayerDialog::showTimes()
{
    times_->setText(text(WORD_ESCORT_ROBBERIES_LEFT) + std::to_string(model_->state().rest_rob_times()));
    times_->setColor(model_->state().rest_rob_times() > 0 ? PALE : style::NOT_ENOUGH_DARK);
}

// --- the log

TransportLogPanel::TransportLogPanel(msg::TransportLogRes log)
    : ReportPanel(text(WORD_ESCORT_REPORTS), LAMP_CHILD, 3.5f), log_(std::move(log))
{}

void TransportLogPanel::build()
{
    ReportPanel::build();
    struct Line
    {
        msg::EscortLogEntry entry;
        bool isMine; // the robbery was the player's own
    };
    std::vector<Line> lines;
    for (auto& entry : log_.log_atk())
        lines.push_back({entry, true});
    for (auto& entry : log_.log_def())
        lines.push_back({entry, false});
    std::ranges::stable_sort(lines, std::greater(), [](auto& line) { return line.entry.time(); });
    std::vector<ReportRow> rows;
    for (auto& [entry, isMine] : lines) {
        bool isGood = isMine == entry.is_win();
        int64_t words =
            isMine ? (entry.is_win() ? TEXT_ROBBED : TEXT_FAILED) : (entry.is_win() ? TEXT_WAS_ROBBED : TEXT_DEFENDED);
        rows.push_back({.outcome = isGood ? ReportRow::WON : ReportRow::LOST,
                        .avatar = entry.avatar(),
                        .level = entry.level(),
                        .name = entry.name(),
                        .when = ArenaModel::getReportTimeTxt(vz::Clock::get().serverTime() - entry.time()),
                        .words = text(words, {entry.name()}),
                        .isGood = isGood});
        if (auto& id = entry.reporter_id(); !id.empty())
            rows.back().play = [id] {
                app.role().reportFight({id}, COMPETE_STAGE_ENTRY, {.back = {TRANSPORT_VIEW, true}});
            };
    }
    show(rows);
    bool wasRobbed = !log_.log_def().empty() && log_.log_def().rbegin()->is_win();
    setHostText(text(wasRobbed ? TEXT_SOMEBODY_DRINKS : TEXT_ALL_THERE));
}

}
