#include "app/models/tower/InfiniteModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/screens/tower.h"
#include "app/manager/setting.h"
#include "app/models/RoleModel.h"
#include "app/models/battle/Fights.h"
#include "table/player.pb.h"
#include "vz/ranges.h"

static const Fights<msg::TowerFightCompleteReq, msg::TowerFightCompleteRes> fights{
    FIGHT_TYPE_TOWER,
    {.back = INFINITE_VIEW, .lineup = LINEUP_TYPE_TOWER, .canSkip = true, .showsPower = false}};

namespace {

/// How many resets a VIP level may buy in a day.
int64_t limitAt(int64_t vip)
{
    auto row = app.configUtils->getVipInfo(TOWER_VIP_ENTRY);
    return row && vip < row->vip_size() ? static_cast<int64_t>(Setting(row->vip(static_cast<int>(vip))).number()) : 0;
}

}

InfiniteModel::InfiniteModel()
{
    answer(&InfiniteModel::asked);
    answer(&InfiniteModel::isReset);
    answer(&InfiniteModel::bought);
    answer(&InfiniteModel::swept);
    answer(&InfiniteModel::drummed);
    answer(&InfiniteModel::fight);
    send(msg::TowerQueryReq());
}

void InfiniteModel::addTimesCall(int64_t times)
{
    msg::TowerBuyTimesReq request;
    request.set_amount(times);
    send(request);
}

void InfiniteModel::buyAttributesCall(int64_t drum)
{
    msg::TowerBuyBuffsReq request;
    request.set_id(drum);
    send(request);
}

void InfiniteModel::update(const msg::TowerBaseInfo& info, TowerUpdate::Kind kind,
                           const google::protobuf::RepeatedPtrField<msg::ClientPrizeEntry>& prizes)
{
    info_ = info;
    app.events.dispatch(UPDATE_INFINITE_VIEW, {kind, RoleModel::merged({prizes.begin(), prizes.end()})});
}

void InfiniteModel::drummed(const msg::TowerBuyBuffsRes& reply)
{
    info_ = reply.info();
    app.events.dispatch(DRUM_SUCCESS);
}

void InfiniteModel::fight(const msg::TowerFightChallengeRes& reply)
{
    openFight({.fight_arg = reply.fight_arg(), .stage_entry = TOWER_ENTRY});
}

int64_t InfiniteModel::getRefreshLevel() const
{
    return std::max<int64_t>(1, getCleanProgress() - setting("TOWER_FIGHT_CLEAN_PROGRESS"));
}

int64_t InfiniteModel::getRefreshCount() const
{
    return info_.buy_refresh_cnt() + setting("TOWER_FREE_TIMES") - info_.refresh_cnt();
}

bool InfiniteModel::hasDrum(int64_t drum) const
{
    return vz::contains(info_.buff_choice(), drum);
}

std::vector<int64_t> InfiniteModel::getCostInfo() const
{
    auto tiers = app.configUtils->getVariable("TOWER_REFRESH_COST").pairs();
    int64_t priced = 0;
    for (auto& tier : tiers)
        priced += tier.size() > 1 ? static_cast<int64_t>(tier[1]) : 0;
    std::vector<int64_t> costs;
    for (int64_t k = info_.buy_refresh_cnt() + 1; k <= std::min(limitAt(app.roleModel->getVip()), priced); k++)
        costs.push_back(static_cast<int64_t>(priceOf(tiers, k)));
    return costs;
}

std::optional<InfiniteModel::Upgrade> InfiniteModel::isCanUpNumByUpVIP()
{
    constexpr int64_t HIGHEST = 16;
    int64_t vip = app.roleModel->getVip(), now = limitAt(vip);
    for (int64_t level = vip; level <= HIGHEST; level++)
        if (limitAt(level) > now)
            return Upgrade{level, limitAt(level) - now};
    return {};
}
