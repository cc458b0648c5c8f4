#include "app/views/escort/TransportPlayerDialog.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/fight.h"
#include "app/manager/toast.h"
#include "app/models/arena/ArenaModel.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/countDown.h"
#include "app/views/common/heads.h"
#include "app/views/common/purchases.h"
#include "app/views/escort/Carrier.h"
#include "table/contests.pb.h"

namespace escort {

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_TITLE = 2130,
    TEXT_ROB = 2148,
    TEXT_NONE_LEFT = 2418,
    TEXT_EXPERIENCE = 2420,
    TEXT_COSTS = 2422,
    TEXT_ONE_MORE = 2423,
};

constexpr float CONTROLS = 72; // height of the controls for a robbery

constexpr vz::Color PALE{0xb9c8ff}, GOLD{0xffe98a};

}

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
                                      return buyRobbery(model); // bought on another device while this one was offline
                                  if (diamondEnoughJudge(price))
                                      model->TransportBuyRobTimesReq();
                              }})
        ->open();
}

TransportPlayerDialog::TransportPlayerDialog(std::shared_ptr<TransportModel> model, Data data)
    : LayerDialog(text(TEXT_TITLE), {520, data.isSelf ? 512 - CONTROLS : 512}), model_(std::move(model)),
      data_(std::move(data))
{}

/// Shows the owner's dragon and name, the guards, the power, and what the transport brings; below them the controls for
/// a robbery, unless the transport is the player's own. Then the window is lower, and everything in it moves down.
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
    showGains();
    if (!data_.isSelf)
        showRobbery();
}

/// What the transport brings: all of it to its owner, a part to a robber. The server has already reduced the number of
/// goods to that part, but not the experience.
void TransportPlayerDialog::showGains()
{
    auto card = kit::card(*card_, {.at = {260, 143}}, {468, 78});
    auto goods = app.configUtils->getTransportConfigByQuality(data_.quality);
    kit::label(*card, {.at = {24, 39}, .anchor = {0, .5f}}, text(WORD_GAINS),
               style::PAPER.sized(20).colored(style::INK_LABEL));
    if (goods) {
        card->add<Item>({.at = {108, 39}, .anchor = {.5f, .5f}}, Item::Data{goods->item()}, 60.f);
        double part = data_.isSelf ? 1 : goods->rob_rate();
        auto experience = static_cast<int64_t>(static_cast<double>(goods->exp()) * part);
        kit::label(*card, {.at = {290, 39}, .anchor = {0, .5f}}, fmt::format("{}{}", text(TEXT_EXPERIENCE), experience),
                   style::PAPER.sized(20));
    }
    kit::label(*card, {.at = {148, 39}, .anchor = {0, .5f}}, fmt::format("{}{}", text(WORD_TIMES_SIGN), data_.num),
               style::PAPER.sized(25).colored(vz::Color(0xb4481c)));
}

/// The time until the transport has arrived, the robberies that are left today, and the button for one.
void TransportPlayerDialog::showRobbery()
{
    auto time =
        kit::label(*card_, {.at = {478, 468}, .anchor = {1, .5f}, .z = 3}, "", style::LABEL.sized(18).colored(GOLD));
    int64_t closes = data_.arrives + 1; // a second after the arrival, another transport takes its place
    countDown(*time, closes, "%{1}" + text(WORD_ESCORT_ARRIVES), [this] { close(); });
    times_ = kit::label(*card_, {.at = {36, 60}, .anchor = {0, .5f}}, "", style::LABEL.sized(19).colored(PALE));
    kit::plus(*card_, {.at = {232, 60}}, 44, [this] { buyRobbery(model_); });
    kit::button(
        *card_, {.at = {382, 62}}, text(TEXT_ROB), kit::ButtonKind::Yellow,
        [this] {
            bool mayRob = model_->state().rest_rob_times() > 0;
            // This dialog goes first, because the fight or the notice takes its place on the screen.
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

}
