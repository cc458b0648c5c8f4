#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/activity.h"
#include "app/models/RoleBase.h"
#include "app/models/activity/FundModel.h"
#include "app/models/home/Door.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/common/buttonColor.h"
#include "app/views/common/entrance.h"
#include "app/views/common/priceButton.h"
#include "app/views/common/purchases.h"
#include "vz/GridView.h"

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_OFFER = 48126,
    TEXT_LEVEL = 48128,
    TEXT_VIP_NOW = 48992,
    TEXT_VIP_END = 48993,
    TEXT_POOR = 34433,
};

constexpr int64_t LOWEST_VIP = 3;

using Tier = FundModel::Tier;

/// The page of the growth fund: bought once, it pays at every fifth level.
class ActivityFund : public ActivityPanel
{
public:
    void build() override;

private:
    vz::Ptr<Node> cellOf(const Tier& row);
    void refresh();
    void buy();

    FundModel model_;
    vz::GridView<Tier>* list_ = nullptr;
    bool isNew_ = true; // the rows still have to appear with an animation
    vz::Label* vip_ = nullptr;
    vz::Button* buy_ = nullptr;
    vz::Sprite* stamp_ = nullptr;
};

const vz::RegisterScreen<ActivityFund> registration{vz::Screen<>{"ActivityFund"}};
const Door door{FUNCTION_KFJJ, ACTIVITY_VIEW, {.type = WELFARE_HUB, .activity_id = ACTIVITY_ID::FUND}};

void ActivityFund::build()
{
    constexpr float TOP = 112;
    showTitle(text(WORD_FUND), text(TEXT_OFFER));
    vip_ = kit::label(*this, {.at = {24, SIZE.h - 82}, .anchor = {0, .5f}}, "", style::LABEL.sized(19));
    buy_ = priceButton(
        *this, {.at = {SIZE.w - 112, SIZE.h - 50}}, text(WORD_PURCHASE), {.cost = setting("FUND_PRICE")},
        kit::ButtonKind::Yellow, [this] { buy(); }, 204);
    stamp_ = add<vz::Sprite>({.at = buy_->position}, "image/openFund/tip_buy_ok.png");
    list_ = add<vz::GridView<Tier>>(
        {.anchor = {0, 0}}, vz::GridOptions{.view = {SIZE.w, SIZE.h - TOP}, .cell = {SIZE.w, 96}, .gap = {0, 4}},
        [this](const Tier& row, int) { return isNew_ ? withEntrance(cellOf(row)) : cellOf(row); });

    model_.onChange = [this] { refresh(); };
    listen(app.events, PLAYER_INFO_CHANGED, &ActivityFund::refresh);
    refresh();
    if (!model_.isBought())
        model_.markSeen(); // the red dot offers the fund once a day; after the purchase it announces prizes
}

vz::Ptr<vz::Node> ActivityFund::cellOf(const Tier& row)
{
    auto cell = vz::make<Node>(Size{SIZE.w, 96});
    kit::row(*cell, {.at = cell->center()}, {SIZE.w - 6, 92},
             row.state == Tier::Claimable ? kit::Row::Gold
             : row.state == Tier::Claimed ? kit::Row::Done
                                          : kit::Row::Plain);
    kit::label(*cell, {.at = {30, 48}, .anchor = {0, .5f}}, text(TEXT_LEVEL, {row.level}), style::PAPER.sized(24));
    showPrizes(*cell, {.at = {190, 48}, .anchor = {0, .5f}}, app.role().getItemsByDropId(row.prize), 72, 82);
    if (row.state == Tier::Claimed) {
        cell->add<vz::Sprite>({.at = {SIZE.w - 110, 48}}, "ui/row_check_done");
        return cell;
    }
    auto button = kit::button(
        *cell, {.at = {SIZE.w - 110, 48}}, text(WORD_FETCH), kit::ButtonKind::SmallYellow,
        [this, row] {
            if (row.state == Tier::Claimable)
                model_.claimTier(row.index);
            else
                model_.explain(row);
        },
        150);
    button->gray = row.state == Tier::Closed; // a tap still says why
    return cell;
}

/// The claimed tiers come last.
void ActivityFund::refresh()
{
    vip_->setText(text(TEXT_VIP_NOW) + std::to_string(app.role().getVip()) + text(TEXT_VIP_END));
    bool mayBuy = app.role().getVip() >= LOWEST_VIP;
    vip_->setColor(mayBuy || model_.isBought() ? style::CREAM : style::NOT_ENOUGH_DARK);
    setYellow(*buy_, mayBuy);
    buy_->visible = !model_.isBought();
    stamp_->visible = model_.isBought();
    isNew_ = list_->count() == 0;
    auto tiers = model_.tiers();
    std::ranges::stable_partition(tiers, [](auto& tier) { return tier.state != Tier::Claimed; });
    list_->refill(tiers);
}

void ActivityFund::buy()
{
    if (app.role().getVip() < LOWEST_VIP)
        offerRecharge(text(WORD_FUND_NEEDS_VIP));
    else if (app.role().getDiamond() < setting("FUND_PRICE"))
        offerRecharge(text(TEXT_POOR));
    else
        model_.buy();
}

}
