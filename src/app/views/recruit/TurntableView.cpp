#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/recruit.h"
#include "app/models/home/Door.h"
#include "app/models/recruit/TurntableModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/Marquee.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/ScoreBarNode.h"
#include "app/views/common/countDown.h"
#include "app/views/common/purchases.h"
#include "app/views/recruit/StoreShelf.h"
#include "app/views/recruit/addDrawButton.h"
#include "table/functions.pb.h"
#include "vz/Clock.h"
#include "vz/Storage.h"
#include "vz/at.h"
#include <numbers>

namespace recruit {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t { TEXT_STORE_NOTE = 2524, TEXT_STORE_TITLE = 48970, TEXT_ONE = 990065, TEXT_TEN, TEXT_BOXES };

constexpr const char* SHOW_ANI = "turntable_skip"; // in spite of its name, "1" skips the animation
constexpr vz::Screen<> STORE{"TurntableStoreView"};
constexpr float FIELD = 45; // degrees per field, of eight

}

/// The wheel of fortune with its draws, points and store.
class TurntableView : public BaseView
{
public:
    void build() override;

private:
    void createWheel();
    void createSide();
    void createScoreBar(Node& panel);
    void updateUI();
    void updateFields();
    void updateScore();
    void updateButtons();
    void spin(bool ten);
    void turntableAction(const TurntableModel::Result& result);
    void turn(float degrees);

    TurntableModel model_;
    vz::Node* wheel_ = nullptr;
    vz::Node* fields_ = nullptr;
    vz::Node* buttons_ = nullptr;
    ScoreBarNode* score_ = nullptr;
    vz::Label* time_ = nullptr;
    vz::Label* rest_ = nullptr;
    bool isTurning_ = false;
};

static const vz::RegisterScreen<TurntableView> registration{TURNTABLE_VIEW};
static const Door door{FUNCTION_TUENTABLE, TURNTABLE_VIEW};

void TurntableView::build()
{
    showBg("ui/bg_wheel");
    auto header = attach(vz::make<PublicPanel>(PublicPanel::Options{
        .pageName = functionName(FUNCTION_TUENTABLE), .resType = {ITEM_LUCKY_PANEL_COIN, ITEM_DIAMOND_ENTRY}}));
    header->backPreCall = [this] { return !isTurning_; }; // no way back while the wheel turns
    header->showEnterAction();
    createWheel();
    createSide();

    // The model has asked the server for the wheel's state by itself. The reply comes as the first of these events.
    listen(model_.events, TurntableModel::UPDATE_WHOLE_PANEL, &TurntableView::updateUI);
    listen(model_.events, TurntableModel::SHOW_TURN_RESULT, &TurntableView::turntableAction);
    listen(model_.events, TurntableModel::SHOW_BOX_AWARDS, [this](const Prizes& prizes) {
        updateScore();
        RewardsPanel::show(prizes);
    });
}

void TurntableView::createSide()
{
    auto side = add<Node>({.at = {size.w - 20, 20}, .anchor = {1, 0}}, Size{560, 540});
    auto panel = kit::panel(*side, {.at = {side->size.w / 2, side->size.h}, .anchor = {.5f, 1}}, {560, 330});
    kit::title(*panel, {.at = {panel->size.w / 2, panel->size.h - 16}, .z = 1}, text(TEXT_BOXES));
    time_ = kit::label(*panel, {.at = {32, 268}, .anchor = {0, .5f}}, "", style::LABEL.sized(19));
    rest_ = kit::label(*panel, {.at = {32, 236}, .anchor = {0, .5f}}, "", style::LABEL.sized(19));
    auto store = kit::button(
        *panel, {.at = {464, 254}}, text(WORD_DRAW_STORE), kit::ButtonKind::Small, [] { app.scene->pushView(STORE); },
        150);
    store->face()->add<vz::Sprite>({.at = {24, 26}}, "ui/func_shop")->size = {38, 38};
    createScoreBar(*panel);
    kit::check(
        *panel, {.at = {32, 56}}, text(WORD_SKIP_ANIMATION), vz::Storage::get().isOn(SHOW_ANI),
        [](bool skips) { vz::Storage::get().setItem(SHOW_ANI, skips); }, style::LABEL.aligned(vz::Align::Left));
    kit::field(*side, {.at = {side->size.w / 2, 72}}, {520, 148}, .5f); // behind the buttons
    buttons_ = side->add<Node>({.anchor = {0, 0}}, Size{side->size.w, 180});
}

void TurntableView::createScoreBar(Node& panel)
{
    score_ = panel.add<ScoreBarNode>({.at = {44, 118}, .anchor = {0, 0}}, 450.f);
    // The score bar counts the boxes from 1.
    auto boxAt = [this](int box) { return vz::at(model_.state().lt_data().process_awards(), box - 1); };
    score_->onClaim = [this, boxAt](int box) { model_.getBoxByIndex(boxAt(box).index()); };
    score_->onPreview = [boxAt](int box) {
        auto prizes = boxAt(box).awards();
        vz::make<BoxRewardsDialog>(text(WORD_BOX_PRIZES), Prizes(prizes.begin(), prizes.end()))->open();
    };
}

void TurntableView::createWheel()
{
    constexpr Size STAND{460, 600};
    constexpr float AXIS_FROM_TOP = 270; // where the stand holds the wheel
    constexpr float SIDE = 576;          // width of what is beside the wheel
    float zoom = std::min(.88f, (size.w - SIDE) / STAND.w);
    Vec2 middle{size.w / 2 - 296, 322};
    add<vz::Sprite>({.at = middle + Vec2{0, (AXIS_FROM_TOP - STAND.h) * zoom}, .anchor = {.5f, 0}, .scale = zoom},
                    "ui/wheel_stand");
    wheel_ = add<Node>({.at = middle, .anchor = {.5f, .5f}, .scale = zoom}, Size{STAND.w, STAND.w});
    wheel_->add<vz::Sprite>({.at = wheel_->center()}, "ui/wheel");
    fields_ = wheel_->add<Node>({.anchor = {0, 0}}, wheel_->size);
    auto hub = add<vz::Sprite>({.at = middle, .z = 1}, "ui/round");
    hub->size = {88, 88};
    add<vz::Sprite>({.at = middle, .z = 2}, "ui/star_big_on")->size = {62, 62};
    add<vz::Sprite>({.at = middle + Vec2{0, 239 * zoom}, .z = 2, .scale = .9f}, "ui/wheel_pointer");
    add<NoMarqueeArea>({.at = middle, .anchor = {.5f, .5f}}, STAND * zoom); // the news mustn't cover the wheel
}

void TurntableView::updateUI()
{
    updateFields();
    updateScore();
    updateButtons();
    countDown(*time_, model_.state().lt_data().end_time(), text(WORD_TIME_LEFT));
}

void TurntableView::updateFields()
{
    constexpr float RADIUS = 136;
    fields_->removeChildren();
    for (auto& slot : model_.state().lt_data().check_awards()) {
        if (slot.awards().empty()) // the field stays empty
            continue;
        float degrees = FIELD * static_cast<float>(slot.position() - 1);
        float radians = degrees * std::numbers::pi_v<float> / 180;
        Vec2 direction{std::sin(radians), std::cos(radians)};
        fields_->add({.at = fields_->center() + direction * RADIUS, .anchor = {.5f, .5f}}, itemOf(slot.awards(0), 76));
    }
    turn(wheel_->rotation); // only sets the new prizes upright
}

/// Turns the wheel; the prizes on it stay upright.
void TurntableView::turn(float degrees)
{
    wheel_->rotation = degrees;
    for (auto& prize : fields_->children())
        prize->rotation = -degrees;
}

void TurntableView::updateScore()
{
    constexpr int MOST_PRECIOUS = 5; // of the pictures of boxes, 1 to 5
    std::vector<ScoreBarNode::Box> boxes;
    for (auto& box : model_.state().lt_data().process_awards())
        boxes.push_back({.points = box.points(),
                         .isClaimed = model_.isClaimed(box.index()),
                         .picture = std::min(MOST_PRECIOUS, static_cast<int>(box.index()))});
    score_->show(model_.state().points(), boxes, text(WORD_POINTS_OF, {model_.state().points()}));
}

void TurntableView::updateButtons()
{
    buttons_->removeChildren();
    bool isLimited = model_.state().day_times_limit() > 0;
    rest_->setText(isLimited ? fmt::format("{}{}", text(WORD_DRAWS_LEFT), model_.getRestTimes()) : "");
    for (bool ten : {false, true})
        if (auto cost = model_.getCost(ten))
            addDrawButton(*buttons_, {.title = text(ten ? TEXT_TEN : TEXT_ONE),
                                      .isTen = ten,
                                      .isFree = model_.isFree(ten),
                                      .item = cost->refer(),
                                      .amount = cost->amount(),
                                      .draw = [this, ten] { spin(ten); }});
}

void TurntableView::spin(bool ten)
{
    auto cost = model_.getCost(ten);
    if (isTurning_ || !cost)
        return;
    // Beyond today's limit the server refuses, and says so. Nobody should buy diamonds for that.
    bool isBeyondLimit = model_.state().day_times_limit() > 0 && model_.getRestTimes() < (ten ? 10 : 1);
    if (isBeyondLimit || model_.isFree(ten) || diamondEnoughJudge(cost->amount())) // the wheel only costs diamonds
        model_.spin(ten);
}

/// Turns the wheel until the field that was drawn last is under the pointer, then shows the prizes.
void TurntableView::turntableAction(const TurntableModel::Result& result)
{
    constexpr float TURNS = 5 * 360, SECONDS = 3.2f;
    float target = -FIELD * static_cast<float>(result.lastIndex - 1); // fields count from 1
    auto finish = [this, result, target] {
        isTurning_ = false;
        turn(target);
        updateScore();
        updateButtons();
        RewardsPanel::show(result.awards);
    };
    bool skipsAnimation = vz::Storage::get().isOn(SHOW_ANI);
    if (skipsAnimation)
        return finish();
    isTurning_ = true;
    vz::playButtonSound(UI_EFFECT_MUSIC::UI_GUNDONG);
    float from = std::fmod(wheel_->rotation, 360.f);
    float to = target; // plus whole turns, at least five
    while (to < from + TURNS)
        to += 360;
    auto spin = vz::tween(
        SECONDS, [this, from, to](Node&, float part) { turn(from + (to - from) * part); }, vz::Ease::QuadOut);
    wheel_->run(seq(std::move(spin), vz::wait(.25f), vz::call(finish)));
}

/// The store for the wheel's coins.
class TurntableStoreView : public BaseView
{
public:
    void build() override;
};

static const vz::RegisterScreen<TurntableStoreView> storeRegistration{STORE};

void TurntableStoreView::build()
{
    showBg("ui/bg_wheel");
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(TEXT_STORE_TITLE),
                                                      .resType = {ITEM_DIAMOND_ENTRY, ITEM_LUCKY_PANEL_COIN}}))
        ->showEnterAction();
    constexpr Size ONE_ROW{1040, 292}, TWO_ROWS{554, 522}; // window sizes for six goods
    Size window = size.w - 24 < ONE_ROW.w ? TWO_ROWS : ONE_ROW;
    auto panel = kit::panel(*this, {.at = center() - Vec2{0, 30}}, window);
    panel->add<StoreShelf>({.at = {34, 30}, .anchor = {0, 0}}, std::vector<int64_t>{STORE_LUCKY_PANEL_ENTRY},
                           Size{window.w - 68, window.h - 60});
    kit::label(*this, {.at = {size.w / 2, panel->position.y - window.h / 2 - 14}}, text(TEXT_STORE_NOTE),
               style::LABEL.sized(20));
}

}
