#include "app/models/activity/FundModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/common.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/role/rows.h"
#include "app/rules/displayInfo.h"
#include "vz/Storage.h"

FundModel::FundModel()
{
    onReply(&FundModel::onFundBuyRes);
    onReply(&FundModel::onFundAwardRes);
    listen(app.events, ACTIVIETY_FUND_REDPOT_UPDATE, [this] { onChange(); });
}

void FundModel::query()
{
    app.roleModel->fundInfoReq();
}

bool FundModel::isBought() const
{
    return app.roleModel->getFund() && app.roleModel->getFund()->purchased();
}

/// Whether the player has claimed the prize with this number, from 1, of the fund that he has bought.
static bool isClaimed(int index)
{
    auto& fund = *app.roleModel->getFund();
    return index <= fund.award_status_size() && fund.award_status(index - 1);
}

std::vector<FundModel::Tier> FundModel::tiers() const
{
    std::vector<Tier> tiers;
    int index = 0;
    for (auto& pair : app.configUtils->getVariable("FUND_INFO").pairs()) {
        if (pair.size() < 2)
            continue;
        Tier tier{.level = static_cast<int64_t>(pair[0]), .prize = static_cast<int64_t>(pair[1]), .index = ++index};
        if (isBought() && app.roleModel->getRoleLevel() >= tier.level)
            tier.state = isClaimed(index) ? Tier::Claimed : Tier::Claimable;
        tiers.push_back(tier);
    }
    return tiers;
}

void FundModel::explain(const Tier& tier) const
{
    constexpr int64_t TEXT_BUY_FIRST = 48122, TEXT_LEVEL_FIRST = 48123;
    bool isLevelReached = app.roleModel->getRoleLevel() >= tier.level;
    if (isLevelReached)
        toast(TEXT_BUY_FIRST);
    else
        toast(text(TEXT_LEVEL_FIRST, {tier.level}));
}

void FundModel::markSeen()
{
    vz::Storage::get().setItem("fund_rodpot_lasttime", today());
    // The fund's page calls this while it is built, together with the hub and its tabs. Their dots can only be updated
    // once all of them are there.
    nextFrame([] { app.events.dispatch(RED_POINT_CHANGED); });
}

void FundModel::onFundBuyRes(const msg::FundBuyRes&)
{
    app.roleModel->markFundBought();
    onChange();
    app.events.dispatch(RED_POINT_CHANGED);
}

void FundModel::onFundAwardRes(const msg::FundAwardRes& reply, const msg::FundAwardReq& request)
{
    app.roleModel->markFundClaimed(static_cast<int>(request.which()) + 1); // messages count from 0
    onChange();
    app.events.dispatch(RED_POINT_CHANGED);
    app.scene->openPanel(REWARDS_PANEL, prizesOf(reply), {});
}
