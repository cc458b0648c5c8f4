#include "app/models/recruit/RecruitModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/Scene.h"
#include "app/manager/screens.h"
#include "app/models/RoleModel.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "vz/Clock.h"
#include "vz/ranges.h"

RecruitModel::RecruitModel()
{
    hear(&RecruitModel::take);
    answer(&RecruitModel::takeResult);
    refused<msg::GachaRes>(&RecruitModel::forget);
    send(msg::QueryGachaReq());
}

void RecruitModel::take(const msg::QueryGachaRes& reply)
{
    for (auto& state : reply.gacha_info())
        states_[state.entry()] = state;
    events.dispatch(CHANGED);
}

const msg::GachaPoolState* RecruitModel::state(int64_t pool) const
{
    auto found = states_.find(pool);
    return found == states_.end() ? nullptr : &found->second;
}

bool RecruitModel::isFree(int64_t pool) const
{
    auto known = state(pool);
    return known && known->free_cd_time() <= vz::Clock::get().serverTime();
}

std::pair<int64_t, int64_t> RecruitModel::price(int64_t pool, bool isTen) const
{
    auto row = app.configUtils->getGachaInfoConfigByEntry(pool);
    if (!row)
        return {};
    int64_t tickets = isTen ? 10 : row->rep_num();
    if (row->rep_type() && app.roleModel->getItemNum(row->rep_type()) >= tickets)
        return {row->rep_type(), tickets};
    return {row->cost_type(), isTen ? row->ten_num() : row->cost_num()};
}

std::vector<int64_t> RecruitModel::heroesOf(int64_t pool) const
{
    std::set<int64_t> groups;
    for (auto& place : app.configUtils->getTable<table::GachaOrder>())
        if (place.class_() == (pool == DIAMOND ? 2 : 1))
            for (auto& group : Setting(place.weight()).pairs())
                if (!group.empty())
                    groups.insert(static_cast<int64_t>(group[0]));
    std::vector<int64_t> heroes;
    auto add = [&](int64_t entry) {
        if (entry && !vz::contains(heroes, entry) && app.configUtils->getHeroInfoByEntry(entry))
            heroes.push_back(entry);
    };
    for (auto& member : app.configUtils->getTable<table::GachaGroup>()) {
        if (!groups.contains(member.gacha_group()))
            continue;
        add(member.refer());
        if (pool != DIAMOND) // it brings soul stones, which have their hero's number
            for (auto drop : app.configUtils->getRewardsByDropId(member.drop_id()))
                add(drop->item_id());
    }
    std::ranges::stable_sort(heroes, std::greater(),
                             [](int64_t hero) { return app.configUtils->getHeroInfoByEntry(hero)->quality(); });
    return heroes;
}

bool RecruitModel::draw(int64_t pool, bool isTen)
{
    if (pending_)
        return false;
    auto [item, amount] = price(pool, isTen);
    if (!(isFree(pool) && !isTen) && app.roleModel->getItemNum(item) < amount) {
        app.scene->openPanel(RES_NOT_ENOUGH_CONFIRM, item);
        return false;
    }
    pending_ = {pool, isTen};
    msg::GachaReq request;
    request.set_gacha_entry(pool);
    request.set_ten(isTen);
    send(request);
    return true;
}

void RecruitModel::takeResult(const msg::GachaRes& reply)
{
    if (!pending_)
        return;
    auto [pool, isTen] = *std::exchange(pending_, {});
    auto& state = states_[pool];
    if (reply.has_free_cd_time())
        state.set_free_cd_time(reply.free_cd_time());
    if (reply.has_rest_num())
        state.set_rest_num(reply.rest_num());
    if (reply.has_dmd_num())
        state.set_dmd_num(reply.dmd_num());
    events.dispatch(DRAWN, {pool, isTen, {reply.prizes().begin(), reply.prizes().end()}});
    events.dispatch(CHANGED);
}

void RecruitModel::forget()
{
    pending_.reset();
}
