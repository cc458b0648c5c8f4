#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/manager/colors.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/recruit.h"
#include "app/manager/screens/store.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/models/recruit/AwakenBoxModel.h"
#include "app/rules/displayInfo.h"
#include "app/rules/vip.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/ItemInfoDialog.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/countDown.h"
#include "app/views/common/purchases.h"
#include "app/views/recruit/addDrawButton.h"
#include "table/functions.pb.h"
#include "table/stores.pb.h"
#include "vz/Clock.h"
#include "vz/Effect.h"

namespace recruit {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_OPEN = 4384,
    TEXT_REST,
    TEXT_STORE,
    TEXT_FREE_IN = 4424,
    TEXT_NOT_TEN = 4427,
    TEXT_SURE = 48213,
    TEXT_NONE_LEFT = 48216,
    TEXT_VIP = 48999,
    TEXT_BOUND = 990068,
    TEXT_RULES_BODY = 9504509,
};

constexpr int GUIDE_OPEN = 20850;
constexpr int64_t FIRST_GUARANTEED = ITEM_AWAKEN_STONE_ENTRY, SECOND_GUARANTEED = 412; // the guaranteed prizes
constexpr size_t CELLS = 4;
constexpr float ALTAR = 128; // height of the box on the altar

}

/// The awakening box: opened once or ten times, with a daily limit.
class AwakenBoxView : public BaseView
{
public:
    void build() override;
    double onLoseFocus() override;

private:
    void createBox();
    void createLineCell();
    void refreshAwakenCell();
    void createButtons();
    vz::Button* createButton(bool ten);
    void updateAwakenUI();
    void showGuaranteed(float y, int64_t draws, int64_t prize);
    void updateLimit();
    void onDrawButton(bool ten);
    void showNoDrawsLeft();
    void showRewards(const Prizes& prizes);
    int64_t ticketCount() const { return app.role().getItemNum(model_.getTicketItem()); }

    AwakenBoxModel model_;
    int64_t dailyLimit_ = 0; // draws a day
    vz::Label* rest_ = nullptr;
    vz::Label* time_ = nullptr;
    vz::Node* guaranteedPrizes_ = nullptr;
    vz::Node* buttons_ = nullptr;
    vz::Node* cells_[CELLS]{};
    size_t shown_ = 0; // number of goods shown so far
    vz::Timer goodsTimer_;
};

static const vz::RegisterScreen<AwakenBoxView> registration{AWAKEN_BOX_VIEW};
static const Door door{FUNCTION_AWAKEN_BOX, AWAKEN_BOX_VIEW};

void AwakenBoxView::build()
{
    showBg("ui/bg_awaken");
    dailyLimit_ = app.role().getVipTimes(AWAKE_BOX_VIP_ENTRY);
    // At the top: what the player pays with, and the stones for which he draws.
    std::vector<int64_t> amounts{ITEM_DIAMOND_ENTRY, model_.getTicketItem(), ITEM_AWAKEN_STONE_ENTRY};
    attach(
        vz::make<PublicPanel>(PublicPanel::Options{.pageName = functionName(FUNCTION_AWAKEN_BOX), .resType = amounts}))
        ->showEnterAction();
    createBox();
    createLineCell(); // goods of the store; every few seconds others take their places

    auto plate = add<vz::NinePatch>({.at = {size.w / 2, size.h - 86}}, "ui/ribbon_toast", Size{340, 44});
    rest_ = kit::label(*plate, {.at = plate->center()}, "", style::LABEL.sized(20));
    auto sure = kit::field(*this, {.at = {size.w / 2, size.h - 143}}, {288, 62}, .5f);
    guaranteedPrizes_ = add<Node>({.at = sure->position, .anchor = {.5f, .5f}}, sure->size);
    time_ = kit::label(*this, {.at = {size.w / 2, 150}}, "", style::LABEL.sized(18));
    buttons_ = add<Node>({.anchor = {0, 0}}, size);
    createButtons();

    rulesButton(*this, {.at = {41, 42}, .z = 101}, WORD_EXPLANATION, TEXT_RULES_BODY);
    auto store =
        add<vz::Button>({.at = {size.w - 76, 74}}, vz::Button::Options{.picture = "ui/round", .size = {84, 84}});
    store->face()->add<vz::Sprite>({.at = {42, 46}}, "ui/func_shop")->size = {56, 56};
    kit::label(*store->face(), {.at = {42, 4}}, text(TEXT_STORE), style::LABEL.sized(19));
    store->onClick = [] { app.scene->pushView(STORE_VIEW, STORE_AWAKEN_ENTRY); };

    listen(model_.events, AwakenBoxModel::QUERY_AWAKEN_RES, &AwakenBoxView::updateAwakenUI);
    listen(model_.events, AwakenBoxModel::AWAKEN_BOX_RES, &AwakenBoxView::showRewards);
    listen(app.events, ITEM_INFO_CHANGED, &AwakenBoxView::createButtons);
    listen(app.events, PLAYER_INFO_CHANGED, &AwakenBoxView::updateLimit);
    // A tap on the goods explains them, and stops their change until the explanation is closed.
    listen(app.events, CLOSE_ITEM_INFO_DIALOG_EVENT, [this] { refreshAwakenCell(); });
    model_.queryAwakenBoxReq();
}

double AwakenBoxView::onLoseFocus()
{
    app.guideModel->unsetCheckPoint(FUNCTION_AWAKEN_BOX); // the tutorial can't point at this screen any more
    return BaseView::onLoseFocus();
}

void AwakenBoxView::createBox()
{
    auto box = add<vz::Sprite>({.at = {size.w / 2, ALTAR}, .anchor = {.5f, 0}}, "ui/awaken_box_shut");
    // The box shakes from time to time.
    std::vector<vz::ActionPtr> shake;
    for (float way : {3.f, -3.f, 3.f, -3.f, 3.f, -3.f})
        shake.push_back(vz::rotateTo(way, .08f));
    shake.push_back(vz::rotateTo(0, .1f));
    shake.push_back(vz::wait(3));
    box->run(vz::forever(vz::sequence(std::move(shake))));
}

/// The store's goods, four at a time.
void AwakenBoxView::createLineCell()
{
    constexpr float FAR = 380;
    for (size_t i = 0; i < CELLS; i++) {
        bool isLeft = i < 2;
        float bob = isLeft ? 14.f : 8.f;
        cells_[i] = add<Node>(
            {.at = {size.w / 2 + (isLeft ? -FAR : FAR), size.h / 2 + (i % 2 ? -92.f : 92.f)}, .anchor = {.5f, .5f}},
            Size{190, 150});
        cells_[i]->run(vz::forever(
            seq(vz::moveBy({0, bob}, 1, vz::Ease::SineInOut), vz::moveBy({0, -bob}, 1, vz::Ease::SineInOut))));
    }
    refreshAwakenCell();
}

/// Shows the next goods, and again others after some seconds.
void AwakenBoxView::refreshAwakenCell()
{
    constexpr double PAUSE = 3.5;
    goodsTimer_ = after(PAUSE, [this] { refreshAwakenCell(); });
    auto goods = model_.getStoreInfo();
    for (size_t i = 0; i < CELLS && i < goods.size(); i++) {
        auto& row = *goods[shown_++ % goods.size()];
        auto& cell = *cells_[i];
        cell.removeChildren();
        auto light = cell.add<vz::Sprite>({.at = {cell.size.w / 2, 88}}, "ui/glow_soft_violet");
        light->size = {176, 176};
        Item::Data data{row.item(), row.amount(), row.drop_type()};
        auto icon = cell.add<Item>({.at = {cell.size.w / 2, 88}}, data, 88.f);
        icon->onClick = [this, data](Item& icon) {
            goodsTimer_.stop(); // so that the player can read it
            vz::make<ItemInfoDialog>(data)->open(icon.onScreen(icon.center()));
        };
        auto info = displayInfo(row.item(), row.drop_type());
        kit::label(cell, {.at = {cell.size.w / 2, 24}}, info.name,
                   style::LABEL.sized(17).colored(style::quality(static_cast<int>(info.quality))))
            ->shrinkTo(cell.size.w - 16, 11);
        cell.opacity = 0;
        cell.run(vz::fadeIn(.3f));
    }
}

// --- the draws

void AwakenBoxView::createButtons()
{
    buttons_->removeChildren();
    auto one = createButton(/*ten=*/false);
    createButton(/*ten=*/true);
    app.guideModel->setCheckPoint(GUIDE_OPEN, model_.isFree() ? one : nullptr, FUNCTION_AWAKEN_BOX);
    app.guideModel->check(GUIDE_OPEN);
}

vz::Button* AwakenBoxView::createButton(bool ten)
{
    int64_t count = ten ? 10 : 1;
    bool paysWithTickets = ticketCount() >= count;
    return addDrawButton(*buttons_, {.title = text(TEXT_OPEN, {count}),
                                     .isTen = ten,
                                     .isFree = !ten && model_.isFree(),
                                     .item = paysWithTickets ? model_.getTicketItem() : model_.getCostType(),
                                     .amount = paysWithTickets ? count : model_.getCost(ten),
                                     .draw = [this, ten] { onDrawButton(ten); }});
}

/// A line that says after how many draws a prize is certain.
void AwakenBoxView::showGuaranteed(float y, int64_t draws, int64_t prize)
{
    auto line =
        guaranteedPrizes_->add<Node>({.at = {guaranteedPrizes_->size.w / 2, y}, .anchor = {.5f, .5f}}, Size{0, 26});
    auto append = [line](const std::string& words, vz::Color color) {
        auto label =
            kit::label(*line, {.at = {line->size.w, 13}, .anchor = {0, .5f}}, words, style::LABEL.colored(color));
        line->size.w += label->size.w + 4;
    };
    auto info = displayInfo(prize);
    append(text(TEXT_SURE), style::CREAM);
    append(std::to_string(draws), colors::YELLOW);
    append(text(WORD_TIMES) + text(TEXT_BOUND), style::CREAM);
    append(nameAndLevel(prize, TYPE_ITEM), style::quality(static_cast<int>(info.quality)));
}

/// The draws that are left today, how many until each guaranteed prize, and the time of the next free one.
void AwakenBoxView::updateAwakenUI()
{
    auto& info = model_.getAwakenInfo();
    rest_->setText(text(TEXT_REST, {info.rest_times, dailyLimit_}));
    guaranteedPrizes_->removeChildren();
    showGuaranteed(46, info.rest_num_1, FIRST_GUARANTEED);
    showGuaranteed(18, info.rest_num_2, SECOND_GUARANTEED);
    createButtons();
    // When the time is over, the button offers the free draw; that needs no request to the server.
    countDown(*time_, info.free_cd_time, text(TEXT_FREE_IN), [this] { createButtons(); });
}

/// A higher VIP level adds draws at once.
void AwakenBoxView::updateLimit()
{
    int64_t limit = app.role().getVipTimes(AWAKE_BOX_VIP_ENTRY);
    int64_t more = limit - std::exchange(dailyLimit_, limit);
    if (!model_.isLoaded())
        return;
    model_.getAwakenInfo().rest_times += more;
    updateAwakenUI();
}

void AwakenBoxView::onDrawButton(bool ten)
{
    auto& info = model_.getAwakenInfo();
    if (!model_.isLoaded())
        return;
    if (info.rest_times <= 0)
        return showNoDrawsLeft();
    if (ten && info.rest_times < 10)
        return toast(TEXT_NOT_TEN);
    bool isFree = !ten && model_.isFree(), hasTickets = ticketCount() >= (ten ? 10 : 1);
    if (isFree || hasTickets || diamondEnoughJudge(model_.getCost(ten)))
        model_.awakenBoxReq(ten);
}

void AwakenBoxView::showNoDrawsLeft()
{
    auto raise = nextVipRaise(AWAKE_BOX_VIP_ENTRY, app.role().getVip());
    if (raise)
        offerRecharge(text(TEXT_VIP, {raise->vip, raise->more}));
    else
        toast(TEXT_NONE_LEFT);
}

/// The box bursts open; a tap skips that.
void AwakenBoxView::showRewards(const Prizes& prizes)
{
    updateAwakenUI();
    auto mask = add({.anchor = {0, 0}, .z = 3000}, createMaskPanel(.6f));
    auto show = [mask, prizes] {
        if (!mask->isInScene()) // shown already, after a tap
            return;
        RewardsPanel::show(prizes);
        mask->remove();
    };
    mask->onClick = [show](Vec2) { show(); };
    onBackKey(*mask, show);
    vz::playButtonSound(UI_EFFECT_MUSIC::UI_BOX2);
    auto box = mask->add<vz::Sprite>({.at = {size.w / 2, ALTAR}, .anchor = {.5f, 0}, .z = 1}, "ui/awaken_box_shut");
    box->run(seq(vz::repeat(3, seq(vz::rotateTo(4, .05f), vz::rotateTo(-4, .05f))), vz::rotateTo(0, .02f),
                 vz::call([box] { box->show("ui/awaken_box_open"); })));
    mask->add<vz::Effect>({.at = mask->center(), .scale = 2}, "effects/effect_awaken_box/skeleton")
        ->play("effect", vz::ONCE, [mask, show] {
            mask->add<vz::Effect>({.at = mask->center(), .z = 2, .scale = 3}, "effects/effect_awaken_box/skeleton")
                ->play("open", vz::ONCE, show);
        });
}

}
