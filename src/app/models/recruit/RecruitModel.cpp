#include "app/models/recruit/RecruitModel.h"
#include "app/config/ConfigUtils.h"
#include "app/models/RoleBase.h"
#include "app/rules/recruit.h"
#include "message/login.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "vz/Clock.h"
#include "vz/ranges.h"

RecruitModel::RecruitModel()
{
    onMessage(&RecruitModel::setGachaData);
    onReply(&RecruitModel::gachaResOver);
    // If the server refuses a draw, the shown price may be out of date: loads the pools again.
    onRefusal<msg::GachaRes>(&RecruitModel::QueryGachaReq);
    listen(app.events, NEW_HERO, [this](const msg::HeroRecord& hero) { newHeroes_.insert(hero.entry()); });
}

void RecruitModel::QueryGachaReq()
{
    send(msg::QueryGachaReq());
}

void RecruitModel::GachaReq(int64_t pool, bool ten)
{
    newHeroes_.clear();
    msg::GachaReq request;
    request.set_gacha_entry(pool);
    request.set_ten(ten);
    request.set_free(!ten && isFree(pool));
    send(request);
}

/// Takes over the state of the pools. What the server leaves out hasn't changed.
void RecruitModel::setGachaData(const msg::QueryGachaRes& reply)
{
    for (auto& pool : reply.gacha_info())
        pools_[pool.entry()].MergeFrom(pool);
    app.events.dispatch(CHANGE_GACHA_DATA);
}

/// Takes over how a draw has changed its pool, and shows the prizes. What the server leaves out hasn't changed.
void RecruitModel::gachaResOver(const msg::GachaRes& reply, const msg::GachaReq& request)
{
    auto& pool = pools_[request.gacha_entry()];
    if (reply.has_free_cd_time())
        pool.set_free_cd_time(reply.free_cd_time());
    if (reply.has_rest_num())
        pool.set_rest_num(reply.rest_num());
    if (reply.has_luck())
        pool.set_luck(reply.luck());
    if (reply.has_luck_ratio())
        pool.set_luck_ratio(reply.luck_ratio());
    if (reply.has_dmd_num())
        pool.set_dmd_num(reply.dmd_num());
    app.events.dispatch(CHANGE_GACHA_DATA);
    app.events.dispatch(GACHA_RES_OVER, {prizesOf(reply), request.gacha_entry(), request.ten(), newHeroes_});
}

const msg::GachaPoolState* RecruitModel::getGachaDataByEntry(int64_t pool) const
{
    auto found = pools_.find(pool);
    return found == pools_.end() ? nullptr : &found->second;
}

bool RecruitModel::isFree(int64_t pool) const
{
    auto state = getGachaDataByEntry(pool);
    return state && state->free_cd_time() <= vz::Clock::get().serverTime();
}

/// The price of one draw or ten: tickets if the player has enough, else diamonds.
RecruitModel::Cost RecruitModel::getCostInfoByEntry(int64_t pool, bool ten) const
{
    auto row = app.configUtils->getGachaInfoConfigByEntry(pool);
    if (!row)
        return {};
    int64_t ownedTickets = app.role().getItemNum(row->rep_type());
    auto [item, amount] = priceOfDraw(*row, ten, ownedTickets);
    return {item, amount};
}

/// The groups from which draws of this class take their prizes.
static std::set<int64_t> groupsOf(int64_t drawClass)
{
    std::set<int64_t> groups;
    for (auto& draw : app.configUtils->getTable<table::GachaOrder>())
        if (draw.class_() == drawClass)
            for (auto& groupAndWeight : Setting(draw.weight()).pairs()) // the weight says how likely the group is
                if (!groupAndWeight.empty())
                    groups.insert(static_cast<int64_t>(groupAndWeight[0]));
    return groups;
}

/// The entries of everything that these groups can give, heroes and items. A hero's soul stones are items with the
/// hero's entry.
static std::vector<int64_t> prizesIn(const std::set<int64_t>& groups, bool withItems)
{
    std::vector<int64_t> entries;
    for (auto& prize : app.configUtils->getTable<table::GachaGroup>()) {
        if (!groups.contains(prize.gacha_group()))
            continue;
        entries.push_back(prize.refer());
        if (withItems)
            for (auto drop : app.configUtils->getRewardsByDropId(prize.drop_id()))
                entries.push_back(drop->item_id());
    }
    return entries;
}

std::vector<int64_t> RecruitModel::heroesOf(int64_t pool) const
{
    constexpr int64_t COMMON_CLASS = 1, DIAMOND_CLASS = 2;
    bool isCommon = pool != DIAMOND;
    std::vector<int64_t> heroes;
    for (int64_t entry : prizesIn(groupsOf(isCommon ? COMMON_CLASS : DIAMOND_CLASS), isCommon)) {
        bool isHero = entry != 0 && app.configUtils->getHeroInfoByEntry(entry);
        if (isHero && !vz::contains(heroes, entry))
            heroes.push_back(entry);
    }
    std::ranges::stable_sort(heroes, std::greater(),
                             [](int64_t hero) { return app.configUtils->getHeroInfoByEntry(hero)->quality(); });
    return heroes;
}
