#include "app/models/expedition/BotModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/push.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/HeroModel.h"
#include "message/login.pb.h"
#include "vz/Clock.h"
#include "vz/ranges.h"

BotModel::BotModel()
{
    onMessage(&BotModel::onRuinExplorersQueryRes);
    onReply(&BotModel::onRuinExplorersJoinInfoRes);
    onReply(&BotModel::onRuinExplorersPlayRes);
    onReply(&BotModel::onRuinExplorersReceiveRes);
    onMessage<msg::LoginRes>([this](auto&) { getAllStatus(); }); // after a lost connection
}

BotModel& BotModel::get()
{
    if (!app.botModel)
        app.botModel = std::make_shared<BotModel>();
    return *app.botModel;
}

BotModel::State BotModel::Expedition::state() const
{
    if (endTime <= 0)
        return State::Idle;
    return vz::Clock::get().serverTime() < static_cast<double>(endTime) ? State::Running : State::Finished;
}

// --- requests

void BotModel::startBot(int64_t site, const std::vector<int64_t>& heroes)
{
    ask<msg::RuinExplorersPlayReq>([&](auto& request) {
        request.set_scence_id(site);
        request.mutable_hero_list()->Add(heroes.begin(), heroes.end());
    });
}

// --- replies

/// Sites that the reply doesn't contain stay unchanged.
void BotModel::onRuinExplorersQueryRes(const msg::RuinExplorersQueryRes& reply)
{
    for (auto& info : reply.info()) {
        auto& expedition = expeditions_[info.scence_id()];
        expedition.endTime = info.time();
        expedition.heroes.assign(info.heroes().begin(), info.heroes().end());
        if (!info.time()) // already claimed
            expedition.found.clear();
    }
    events.dispatch(BOT_GET_INFO_CPL);
}

void BotModel::onRuinExplorersJoinInfoRes(const msg::RuinExplorersJoinInfoRes& reply,
                                          const msg::RuinExplorersJoinInfoReq& request)
{
    auto& expedition = expeditions_[request.scence_id()];
    expedition.endTime = reply.end_time();
    expedition.found = prizesOf(reply.random_prizes());
    events.dispatch(BOT_GET_DETAIL_INFO_CPL);
}

void BotModel::onRuinExplorersPlayRes(const msg::RuinExplorersPlayRes& reply, const msg::RuinExplorersPlayReq& request)
{
    constexpr int64_t TEXT_BACK = 3002051;
    expeditions_[reply.scence_id()] = {.endTime = reply.end_time(),
                                       .heroes = {request.hero_list().begin(), request.hero_list().end()}};
    if (auto site = app.configUtils->row<Site>(reply.scence_id()))
        addPush(text(TEXT_BACK), reply.end_time(), std::to_string(site->entry()));
    events.dispatch(BOT_START_SUCCESS);
}

void BotModel::onRuinExplorersReceiveRes(const msg::RuinExplorersReceiveRes& reply,
                                         const msg::RuinExplorersReceiveReq& request)
{
    expeditions_[request.scence_id()] = {};
    events.dispatch(BOT_GET_REWARD_CPL, prizesOf(reply));
}

// --- available heroes

bool BotModel::isAway(int64_t hero) const
{
    return std::ranges::any_of(expeditions_,
                               [hero](auto& expedition) { return vz::contains(expedition.second.heroes, hero); });
}

std::vector<HeroModel*> BotModel::getSortedHeroList() const
{
    std::vector<HeroModel*> free;
    for (auto& [id, hero] : app.roleModel->getHeroList())
        if (!isAway(hero->entry()))
            free.push_back(hero.get());
    std::ranges::stable_sort(free, std::greater(), &HeroModel::grade);
    return free;
}
