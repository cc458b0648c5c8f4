#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/activity.h"
#include "app/models/RoleBase.h"
#include "app/models/activity/CheckinModel.h"
#include "app/models/home/Door.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/MaskLayer.h"
#include "app/views/common/Rewards.h"
#include "app/views/common/RewardsPanel.h"
#include "vz/GridView.h"
#include "vz/Stage.h"
#include "vz/Text.h"

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_TITLE = 6001,
    TEXT_DAYS = 6008,
    TEXT_BONUS = 6009,
    TEXT_VIP_TIMES = 8042,
    TEXT_VIP_DOUBLE = 8043,
};

constexpr Size CELL{122, 122};
constexpr int COLUMNS = 7;

/// Shows a bonus box of the check-in. The player already has its content.
class BonusBox : public MaskLayer
{
public:
    void build() override
    {
        MaskLayer::build();
        auto rays = add<vz::Sprite>({.at = center()}, "ui/fx_rays");
        rays->size = {420, 420};
        rays->run(vz::forever(vz::rotateBy(360, 7)));
        auto box = add<vz::Button>({.at = center()}, vz::Button::Options{.picture = "image/newParadise/boxImg.png",
                                                                         .size = {170, 170},
                                                                         .sound = UI_EFFECT_MUSIC::UI_Treasure});
        kit::label(*this, {.at = center() - Vec2{0, 115}}, text(TEXT_BONUS), style::LABEL.sized(24));
        box->onClick = [this] { open(); };
        onClick = [this](Vec2) { open(); };
        opacity = 0;
        run(vz::fadeIn(.2f));
    }

private:
    void open()
    {
        auto bonus = app.configUtils->getVariable("CHECKIN_BONUS_AWARD").numbers();
        auto keep = shared_from_this(); // until this function has ended
        remove();
        constexpr size_t DROP = 1;
        if (bonus.size() > DROP)
            RewardsPanel::show(app.role().getItemsByDropId(static_cast<int64_t>(bonus[DROP])));
    }
};

/// The check-in page: a prize for each day of the month, and others for a total of days.
class CheckinViewNew : public ActivityPanel
{
public:
    void build() override;

private:
    vz::Ptr<Node> cellOf(const table::CheckinInfo& day, int64_t number);
    void refresh();
    void showGoal();
    void onCheckedIn(const CheckinModel::Signed& result);

    CheckinModel model_;
    vz::GridView<const table::CheckinInfo*>* grid_ = nullptr;
    vz::Label* progress_ = nullptr;
    vz::Button* claim_ = nullptr;
    Node* goal_ = nullptr;
};

const vz::RegisterScreen<CheckinViewNew> registration{vz::Screen<>{"CheckinViewNew"}};
const Door door{FUNCTION_SIGN, ACTIVITY_VIEW, {.type = WELFARE_HUB, .activity_id = ACTIVITY_ID::CHECKIN}};

void CheckinViewNew::build()
{
    showTitle(text(TEXT_TITLE));
    Size view{SIZE.w, SIZE.h - BOTTOM - 64};
    kit::field(*this, {.at = {SIZE.w / 2, BOTTOM + 6 + view.h / 2}}, view, .5f);
    grid_ = add<vz::GridView<const table::CheckinInfo*>>(
        {.at = {4, BOTTOM + 10}, .anchor = {0, 0}},
        vz::GridOptions{
            .view = {view.w - 8, view.h - 8}, .cell = CELL, .columns = COLUMNS, .gap = {5, 5}, .atOnce = 31},
        [this](const table::CheckinInfo* day, int index) { return cellOf(*day, index + 1); });
    auto bottom = showFooter();
    progress_ = kit::label(*bottom, {.at = {24, BOTTOM / 2}, .anchor = {0, .5f}}, "",
                           style::LABEL.sized(21)); // until the server has told the days
    goal_ = bottom->add<Node>({.at = {SIZE.w - 250, BOTTOM / 2}, .anchor = {.5f, .5f}}, Size{60, 60});
    claim_ = kit::button(
        *bottom, {.at = {SIZE.w - 110, BOTTOM / 2}}, text(WORD_COLLECT), kit::ButtonKind::SmallYellow,
        [this] { model_.DailyTotalCheck(); }, 170);
    claim_->setEnabled(false);

    listen(model_.events, CheckinModel::QUERY_SUCCESS, &CheckinViewNew::refresh);
    listen(model_.events, CheckinModel::DAILY_CHECK_SUCCESS, &CheckinViewNew::onCheckedIn);
    listen(model_.events, CheckinModel::DAILY_TOTAL_SUCCESS, [this](const Prizes& prizes) {
        showGoal();
        if (!prizes.empty())
            RewardsPanel::show(prizes);
    });
    listen(app.events, PLAYER_INFO_CHANGED, [this] { model_.QueryCheckinInfo(); }); // for a new VIP level
    model_.QueryCheckinInfo();
}

vz::Ptr<vz::Node> CheckinViewNew::cellOf(const table::CheckinInfo& day, int64_t number)
{
    Checkin status = model_.isDailyChecked(number);
    // After a rise in VIP level, today's prize can be claimed a second time.
    bool canSign = model_.canSign(number), isDone = status != CHECKIN_OPEN && !canSign;
    auto cell = vz::make<Node>(CELL);
    if (canSign)
        kit::glow(*cell, {CELL.w - 8, CELL.h - 8});
    kit::row(*cell, {.at = cell->center()}, {CELL.w - 4, CELL.h - 4},
             canSign  ? kit::Row::Gold
             : isDone ? kit::Row::Done
                      : kit::Row::Plain);
    kit::label(*cell, {.at = {day.vip() > 0 ? 20 : CELL.w / 2, CELL.h - 17}}, std::to_string(number),
               style::PAPER.sized(18));
    auto item = cell->add<Item>({.at = {CELL.w / 2, 50}, .anchor = {.5f, .5f}},
                                Item::Data{.entry = day.refer_id(), .num = day.amount()}, 80.f);
    if (isDone)
        item->showDone();
    if (day.vip() > 0) {
        auto words = day.times() == 2 ? vz::format(text(TEXT_VIP_DOUBLE), day.vip())
                                      : vz::format(text(TEXT_VIP_TIMES), day.vip(), day.times());
        kit::tag(*cell, {.at = {CELL.w - 46, CELL.h - 18}, .z = 60}, words, "violet");
    }
    if (canSign) {
        item->onClick = [this](Item&) { model_.DailyCheck(); };
        cell->touchable = true;
        cell->onTouch = [this](const vz::Touch& touch) {
            if (touch.phase == vz::Touch::Ended && touch.isTap())
                model_.DailyCheck();
            return true;
        };
        kit::dot(*cell);
    }
    return cell;
}

void CheckinViewNew::refresh()
{
    bool isFirst = grid_->count() == 0;
    grid_->refill(model_.days());
    if (isFirst) { // scrolls to today's row
        auto row = static_cast<float>((model_.today() - 1) / COLUMNS);
        grid_->setOffset(std::max(0.f, (row - 1) * (CELL.h + 5)));
    }
    showGoal();
}

/// How many days the player has checked in, and the prize for a total of days.
void CheckinViewNew::showGoal()
{
    int64_t days = model_.daysSigned();
    int64_t needed = model_.daysForNextPrize(); // 0: no prize is left
    int64_t shownGoal = std::max(days, needed); // so that nobody reads "12/10"
    progress_->setText(text(TEXT_DAYS, {days, shownGoal}));
    claim_->setEnabled(needed > 0 && days >= needed);
    goal_->removeChildren();
    auto prizes = app.role().getItemsByDropId(model_.totalDrop());
    if (prizes.size() == 1) {
        goal_->add({.at = goal_->center(), .anchor = {.5f, .5f}}, itemOf(prizes[0], 56));
    } else if (prizes.size() > 1) {
        auto box =
            goal_->add<vz::Button>({.at = goal_->center()},
                                   vz::Button::Options{.picture = "image/common/btn/normal_box.png", .size = {58, 58}});
        box->onClick = [drop = model_.totalDrop()] { vz::make<BoxRewardsDialog>(text(WORD_COLLECT), drop)->open(); };
    }
}

void CheckinViewNew::onCheckedIn(const CheckinModel::Signed& result)
{
    vz::playButtonSound(UI_EFFECT_MUSIC::UI_SIGN);
    if (result.item)
        Rewards::addData({{.entry = result.item, .amount = result.amount}});
    if (result.isBonus)
        app.scene->getLayerPop()->add<BonusBox>({.anchor = {0, 0}});
    refresh();
}

}
