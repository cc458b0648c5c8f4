#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/activity.h"
#include "app/manager/texts.h"
#include "app/models/ModelBase.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "message/carnival.pb.h"
#include "message/login.pb.h"
#include "table/rewards.pb.h"
#include "vz/GridView.h"

using vz::Size;

namespace {

enum Text : int64_t { TEXT_CLAIM = 9118, TEXT_TITLE = 150961, TEXT_DAY = 410042, TEXT_RULE = 9500944 };

class LoginModel : public ModelBase
{
public:
    LoginModel()
    {
        answer(&LoginModel::paidOut);
        refused(&LoginModel::hasRefused);
    }
    std::function<void()> onChange;

    void claim(int64_t day)
    {
        if (day_)
            return;
        day_ = day;
        ask(&msg::LoginAccumulateRewardReq::set_entry, day);
    }
    static Prizes prizesOf(int64_t day)
    {
        for (auto& row : app.configUtils->getTable<table::LoginAccumulate>())
            if (row.entry() == day)
                return app.roleModel->getItemsByDropId(row.drops());
        return {};
    }

private:
    void hasRefused() { day_ = 0; }
    void paidOut(const msg::LoginAccumulateRewardRes&)
    {
        int64_t day = std::exchange(day_, 0);
        app.roleModel->loginClaimed(day);
        onChange();
        RewardsPanel::show(prizesOf(day));
    }

    int64_t day_ = 0; // whose answer is still to come
};

/// A reward for each of the first seven days on which the player comes back.
class ActivityLogin : public ActivityPanel
{
public:
    void build() override;

private:
    vz::Ptr<Node> cellOf(const msg::LoginAccumulateData& day);
    void refresh();

    LoginModel model_;
    vz::GridView<msg::LoginAccumulateData>* list_ = nullptr;
};

const vz::Shows<ActivityLogin> shows{vz::Screen<>{"ActivityLogin"}};
const Door door{FUNCTION_LJDL, ACTIVITY_VIEW, {.type = 1, .funId = FUNCTION_LJDL}};

constexpr Size ROW{ActivityPanel::SIZE.w, 96};

void ActivityLogin::build()
{
    showTitle(text(TEXT_TITLE), text(TEXT_RULE));
    list_ = add<vz::GridView<msg::LoginAccumulateData>>(
        {.anchor = {0, 0}}, vz::GridOptions{.view = {SIZE.w, SIZE.h - 66}, .cell = ROW, .gap = {0, 4}},
        [this](const msg::LoginAccumulateData& day, int) { return cellOf(day); });
    model_.onChange = [this] { refresh(); };
    refresh();
}

/// What can be claimed first, what has been claimed last.
void ActivityLogin::refresh()
{
    auto days = app.roleModel->getLoginAccumulate();
    std::ranges::stable_sort(days, {}, [](auto& day) {
        return day.stats() == LOGIN_CLAIMABLE ? 0 : day.stats() == LOGIN_CLAIMED ? 2 : 1;
    });
    list_->refill(days);
}

vz::Ptr<vz::Node> ActivityLogin::cellOf(const msg::LoginAccumulateData& day)
{
    auto cell = vz::make<Node>(ROW);
    bool canClaim = day.stats() == LOGIN_CLAIMABLE, isDone = day.stats() == LOGIN_CLAIMED;
    kit::row(*cell, {.at = cell->center()}, {ROW.w - 6, 92},
             canClaim ? kit::Row::Mine
             : isDone ? kit::Row::Done
                      : kit::Row::Plain);
    kit::label(*cell, {.at = {30, 48}, .anchor = {0, .5f}}, text(TEXT_DAY, {day.carnival_entry()}),
               style::PAPER.sized(23));
    showPrizes(*cell, {.at = {300, 48}, .anchor = {0, .5f}}, LoginModel::prizesOf(day.carnival_entry()), 74, 84);
    if (isDone) {
        cell->add<vz::Sprite>({.at = {ROW.w - 110, 48}}, "ui/row_check_done");
        return cell;
    }
    if (!canClaim)
        kit::label(*cell, {.at = {ROW.w - 110, 48}}, fmt::format("{}/{}", day.progress(), day.carnival_entry()),
                   style::PAPER.sized(22));
    else
        kit::button(
            *cell, {.at = {ROW.w - 110, 48}}, text(TEXT_CLAIM), kit::ButtonKind::SmallYellow,
            [this, entry = day.carnival_entry()] { model_.claim(entry); }, 150);
    return cell;
}

}
