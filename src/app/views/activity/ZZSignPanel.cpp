#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/activity.h"
#include "app/models/PayingModel.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/entrance.h"
#include "app/views/common/purchases.h"
#include "message/festival.pb.h"
#include "message/store.pb.h"
#include "table/rewards.pb.h"
#include "vz/GridView.h"

using vz::Size;

namespace {

enum Text : int64_t { TEXT_TITLE = 48197, TEXT_RULE = 48198, TEXT_WHICH = 48199 };

class RechargeCheckinModel : public PayingModel
{
public:
    struct Cell
    {
        int64_t drop;
        int number; // from 1
        enum State { NextToPayFor, Claimable, Claimed, Later } state;
    };
    RechargeCheckinModel()
    {
        onMessage(&RechargeCheckinModel::onRechargeCheckinQueryRes); // the present state, whoever asked for it
        onMessage(&RechargeCheckinModel::onRechargeNotify);
        onReply(&RechargeCheckinModel::onRechargeCheckinAwardRes); // a prize that was claimed here
        query();
    }
    std::function<void()> onChange;

    void claimDay(int number) { ask(&msg::RechargeCheckinAwardReq::set_day, number); }

    /// This month's prizes. They begin with the first unclaimed one, if there is any. The claimed ones before it come
    /// last.
    std::vector<Cell> cells() const
    {
        int64_t month = app.timeUtils.getDateBySec().month;
        std::vector<Cell> cells;
        for (auto& row : app.configUtils->getTable<table::RechargeCheckinInfo>()) {
            if (row.month() != month)
                continue;
            int number = static_cast<int>(cells.size()) + 1;
            cells.push_back({.drop = row.drop_id(), .number = number, .state = stateOf(number)});
        }
        auto first = std::ranges::find_if(cells, [&](auto& cell) {
            bool isLater = cell.number > days_.time() + 1; // not even the next payment opens it
            return isUnclaimed(cell.number) && !isLater;
        });
        if (first != cells.end())
            std::ranges::rotate(cells, first);
        return cells;
    }

private:
    /// The first payment of a day opens the next prize.
    Cell::State stateOf(int number) const
    {
        int64_t paidFor = days_.time();
        if (number <= paidFor)
            return isUnclaimed(number) ? Cell::Claimable : Cell::Claimed;
        bool hasPaidToday = days_.recharge_time() == app.timeUtils.getDateBySec().yyyymmdd();
        return number == paidFor + 1 && !hasPaidToday ? Cell::NextToPayFor : Cell::Later;
    }
    /// Whether the server lists the prize as unclaimed. It may also list some that the player hasn't paid for yet.
    bool isUnclaimed(int number) const { return number <= days_.award_size() && !days_.award(number - 1); }
    void query() override { send(msg::RechargeCheckinQueryReq()); }
    void onRechargeNotify(const msg::RechargeNotify&) { query(); }
    void onRechargeCheckinQueryRes(const msg::RechargeCheckinQueryRes& reply)
    {
        days_ = reply;
        bool waits = false;
        for (int number = 1; number <= std::min<int64_t>(days_.time(), days_.award_size()); number++)
            waits = waits || isUnclaimed(number);
        app.roleModel->setRedPointState(FUNCTION_SUPREME_SIGNIN, waits);
        onChange();
        app.events.dispatch(RED_POINT_CHANGED);
    }
    void onRechargeCheckinAwardRes(const msg::RechargeCheckinAwardRes& reply)
    {
        if (!reply.prizes().empty())
            RewardsPanel::show(prizesOf(reply));
        query();
    }

    msg::RechargeCheckinQueryRes days_;
};

/// Each day of the month on which the player pays gives the next prize.
class ZZSignPanel : public ActivityPanel
{
public:
    void build() override;

private:
    vz::Ptr<Node> cellOf(const RechargeCheckinModel::Cell& cell);
    RechargeCheckinModel model_;
    vz::GridView<RechargeCheckinModel::Cell>* list_ = nullptr;
    bool isNew_ = true; // the cells still have to appear with an animation
};

const vz::RegisterScreen<ZZSignPanel> registration{vz::Screen<>{"ZZSignPanel"}};
const Door door{FUNCTION_SUPREME_SIGNIN, ACTIVITY_VIEW, {.funId = FUNCTION_SUPREME_SIGNIN}};

constexpr Size ROW{ActivityPanel::SIZE.w, 96};

void ZZSignPanel::build()
{
    showTitle(text(TEXT_TITLE), text(TEXT_RULE));
    list_ = add<vz::GridView<RechargeCheckinModel::Cell>>(
        {.anchor = {0, 0}}, vz::GridOptions{.view = {SIZE.w, SIZE.h - 66}, .cell = ROW, .gap = {0, 4}},
        [this](const RechargeCheckinModel::Cell& cell, int) {
            return isNew_ ? withEntrance(cellOf(cell)) : cellOf(cell);
        });
    model_.onChange = [this] {
        isNew_ = list_->count() == 0;
        list_->refill(model_.cells());
    };
}

vz::Ptr<vz::Node> ZZSignPanel::cellOf(const RechargeCheckinModel::Cell& data)
{
    using Cell = RechargeCheckinModel::Cell;
    auto cell = vz::make<Node>(ROW);
    kit::row(*cell, {.at = cell->center()}, {ROW.w - 6, 92},
             data.state == Cell::Claimable ? kit::Row::Gold
             : data.state == Cell::Claimed ? kit::Row::Done
                                           : kit::Row::Plain);
    kit::label(*cell, {.at = {30, 48}, .anchor = {0, .5f}}, text(TEXT_WHICH, {data.number}), style::PAPER.sized(23));
    showPrizes(*cell, {.at = {170, 48}, .anchor = {0, .5f}}, app.roleModel->getItemsByDropId(data.drop), 74, 84);
    vz::Vec2 at{ROW.w - 110, 48};
    if (data.state == Cell::NextToPayFor)
        kit::button(
            *cell, {.at = at}, text(WORD_GO_RECHARGE), kit::ButtonKind::SmallYellow,
            [] { gotoRecharge(RECHARGE_PRODUCTS); }, 150);
    else if (data.state == Cell::Claimable)
        kit::button(
            *cell, {.at = at}, text(WORD_FETCH), kit::ButtonKind::Small,
            [this, number = data.number] { model_.claimDay(number); }, 150);
    else if (data.state == Cell::Claimed)
        cell->add<vz::Sprite>({.at = at}, "ui/row_check_done");
    return cell;
}

}
