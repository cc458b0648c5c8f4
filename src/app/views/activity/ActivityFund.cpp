#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/activity.h"
#include "app/manager/setting.h"
#include "app/manager/texts.h"
#include "app/manager/toast.h"
#include "app/models/ModelBase.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/models/role/rows.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/purchases.h"
#include "message/activity.pb.h"
#include "vz/GridView.h"
#include "vz/Storage.h"

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_NOTICE = 40,
    TEXT_CLAIM = 9118,
    TEXT_TITLE = 9127,
    TEXT_RECHARGE = 9031,
    TEXT_VIP_TOO_LOW = 48120,
    TEXT_BUY_FIRST = 48122,
    TEXT_LEVEL_FIRST = 48123,
    TEXT_OFFER = 48126,
    TEXT_BUY = 48127,
    TEXT_LEVEL = 48128,
    TEXT_VIP_NOW = 48992,
    TEXT_VIP_END = 48993,
};

constexpr int64_t LOWEST_VIP = 3;

class FundModel : public ModelBase
{
public:
    FundModel()
    {
        answer(&FundModel::bought);
        answer(&FundModel::paidOut);
    }
    std::function<void()> onChange;

    void buy() { send(msg::FundBuyReq()); }
    void claim(int tier)
    {
        claimed_ = tier;
        ask(&msg::FundAwardReq::set_which, tier - 1);
    }

private:
    void bought(const msg::FundBuyRes&)
    {
        app.roleModel->fundPurchased();
        onChange();
        app.events.dispatch(RED_POINT_CHANGED);
    }
    void paidOut(const msg::FundAwardRes& reply)
    {
        if (int tier = std::exchange(claimed_, 0))
            app.roleModel->fundClaimed(tier);
        onChange();
        app.events.dispatch(RED_POINT_CHANGED);
        RewardsPanel::show(prizesOf(reply));
    }

    int claimed_ = 0; // from 1
};

struct FundTierRow
{
    int64_t level, drop;
    int index; // from 1
    enum State { Closed, Claimable, Claimed } state = Closed;
};

/// Bought once, it pays at every fifth level.
class ActivityFund : public ActivityPanel
{
public:
    void build() override;

private:
    std::vector<FundTierRow> rows() const;
    vz::Ptr<Node> cellOf(const FundTierRow& row);
    void refresh();
    void buy();
    bool isBought() const { return app.roleModel->getFund() && app.roleModel->getFund()->purchased(); }

    FundModel model_;
    vz::GridView<FundTierRow>* list_ = nullptr;
    vz::Label* vip_ = nullptr;
    vz::Button* buy_ = nullptr;
    vz::Sprite* stamp_ = nullptr;
};

const vz::Shows<ActivityFund> shows{vz::Screen<>{"ActivityFund"}};
const Door door{FUNCTION_KFJJ, ACTIVITY_VIEW, {.type = 1, .activity_id = ACTIVITY_ID::FUND}};

void ActivityFund::build()
{
    constexpr float TOP = 112;
    showTitle(text(TEXT_TITLE), text(TEXT_OFFER));
    vip_ = kit::label(*this, {.at = {24, SIZE.h - 82}, .anchor = {0, .5f}}, "", style::LABEL.sized(19));
    auto price = setting("FUND_PRICE");
    buy_ = kit::button(
        *this, {.at = {SIZE.w - 112, SIZE.h - 50}}, text(TEXT_BUY) + " " + std::to_string(price),
        kit::ButtonKind::Yellow, [this] { buy(); }, 204);
    stamp_ = add<vz::Sprite>({.at = buy_->position}, "image/openFund/tip_buy_ok.png");
    list_ = add<vz::GridView<FundTierRow>>(
        {.anchor = {0, 0}}, vz::GridOptions{.view = {SIZE.w, SIZE.h - TOP}, .cell = {SIZE.w, 96}, .gap = {0, 4}},
        [this](const FundTierRow& row, int) { return cellOf(row); });

    model_.onChange = [this] { refresh(); };
    listen(app.events, PLAYER_INFO_CHANGED, &ActivityFund::refresh);
    refresh();
    if (!isBought()) { // seen today
        vz::Storage::get().setItem("fund_rodpot_lasttime", today());
        nextFrame([] { app.events.dispatch(RED_POINT_CHANGED); });
    }
}

/// What has been claimed goes to the end.
std::vector<FundTierRow> ActivityFund::rows() const
{
    auto& role = *app.roleModel;
    std::vector<FundTierRow> rows;
    int index = 0;
    for (auto& tier : app.configUtils->getVariable("FUND_INFO").pairs()) {
        if (tier.size() < 2)
            continue;
        FundTierRow row{static_cast<int64_t>(tier[0]), static_cast<int64_t>(tier[1]), ++index};
        if (isBought() && role.getRoleLevel() >= row.level) {
            bool claimed = index <= role.getFund()->award_status_size() && role.getFund()->award_status(index - 1);
            row.state = claimed ? FundTierRow::Claimed : FundTierRow::Claimable;
        }
        rows.push_back(row);
    }
    std::ranges::stable_partition(rows, [](auto& row) { return row.state != FundTierRow::Claimed; });
    return rows;
}

vz::Ptr<vz::Node> ActivityFund::cellOf(const FundTierRow& row)
{
    auto cell = vz::make<Node>(Size{SIZE.w, 96});
    kit::row(*cell, {.at = cell->center()}, {SIZE.w - 6, 92},
             row.state == FundTierRow::Claimable ? kit::Row::Mine
             : row.state == FundTierRow::Claimed ? kit::Row::Done
                                                 : kit::Row::Plain);
    showPrizes(*cell, {.at = {28, 48}, .anchor = {0, .5f}}, app.roleModel->getItemsByDropId(row.drop), 72, 82);
    kit::label(*cell, {.at = {SIZE.w / 2, 48}}, text(TEXT_LEVEL, {row.level}), style::PAPER.sized(24));
    if (row.state == FundTierRow::Claimed) {
        cell->add<vz::Sprite>({.at = {SIZE.w - 110, 48}}, "ui/row_check_done");
        return cell;
    }
    auto button = kit::button(
        *cell, {.at = {SIZE.w - 110, 48}}, text(TEXT_CLAIM), kit::ButtonKind::SmallYellow,
        [this, row] {
            if (row.state == FundTierRow::Claimable)
                model_.claim(row.index);
            else if (isBought() || app.roleModel->getRoleLevel() < row.level)
                toast(text(TEXT_LEVEL_FIRST, {row.level}));
            else
                toast(TEXT_BUY_FIRST);
        },
        150);
    button->gray = row.state == FundTierRow::Closed; // and still says why
    return cell;
}

void ActivityFund::refresh()
{
    vip_->setText(text(TEXT_VIP_NOW) + std::to_string(app.roleModel->getVip()) + text(TEXT_VIP_END));
    buy_->visible = !isBought();
    stamp_->visible = isBought();
    list_->refill(rows());
}

void ActivityFund::buy()
{
    auto price = setting("FUND_PRICE");
    if (app.roleModel->getVip() < LOWEST_VIP)
        vz::make<AlertDialog>(ConfirmDialogData{.titleTxt = text(TEXT_NOTICE),
                                                .alertTxt = text(TEXT_VIP_TOO_LOW),
                                                .okTxt = text(TEXT_RECHARGE),
                                                .okFun = [] { gotoRecharge(RECHARGE_PRODUCTS); }})
            ->open();
    else if (diamondEnoughJudge(price))
        model_.buy();
}

}
