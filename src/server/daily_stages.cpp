#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/tasks.h"
#include "app/manager/protocol.h"
#include "message/campaign.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/fights.h"
#include "server/heroes.h"
#include "server/tasks.h"
#include "table/stages.pb.h"
#include "vz/Date.h"

namespace server {

namespace {

constexpr int VIP_SWEEP = 1370;

auto& progress(Player& player)
{
    return player.state.get<msg::QueryMyselfStageRes>();
}

msg::DailyChapterRecord* chapterOf(Player& player, int64_t entry)
{
    for (auto& chapter : *progress(player).mutable_daily_chapter())
        if (chapter.entry() == entry)
            return &chapter;
    return nullptr;
}

bool isWonOnce(Player& player, int64_t entry)
{
    return std::ranges::any_of(progress(player).daily_stage(), [&](auto& stage) { return stage.entry() == entry; });
}

bool isOpenToday(Player& player, const table::DailyChapterInfo& chapter)
{
    int week = vz::localDate(player.server.now()).week;
    return chapter.open_days().find(std::to_string(week == 0 ? 7 : week)) != std::string::npos;
}

/// Why a stage can't be fought now. The first win takes no challenge.
int refusal(Player& player, const table::DailyStageInfo* stage)
{
    auto row = stage ? app.configUtils->getDailyChapterInfo(stage->chapter()) : nullptr;
    auto chapter = row ? chapterOf(player, row->entry()) : nullptr;
    if (!chapter)
        return proto::NOT_FOUND;
    if (player.level() < std::max(stage->unlock_level(), row->unlock_level()))
        return proto::LEVEL_TOO_LOW;
    if (!isOpenToday(player, *row) || (stage->pre_stage_need() && !isWonOnce(player, stage->pre_stage_need())))
        return proto::NOT_YET;
    return isWonOnce(player, stage->entry()) && chapter->challenge_cnt() <= 0 ? proto::LIMIT_REACHED : 0;
}

Prizes prizesOf(Player& player, const table::DailyStageInfo& stage)
{
    Prizes prizes = roll(player.server, stage.invisible_drops(), player.level());
    if (!isWonOnce(player, stage.entry()))
        prizes.MergeFrom(roll(player.server, stage.first_drop(), player.level()));
    return prizes;
}

void win(Player& player, const table::DailyStageInfo& stage, const Prizes& prizes)
{
    if (isWonOnce(player, stage.entry())) {
        auto& chapter = *chapterOf(player, stage.chapter());
        chapter.set_challenge_cnt(chapter.challenge_cnt() - 1);
    } else {
        progress(player).add_daily_stage()->set_entry(stage.entry());
    }
    player.give(prizes);
    for (int64_t entry : player.info().units())
        if (auto hero = entry ? player.hero(entry) : nullptr)
            teach(player, *hero, stage.unit_xp());
    player.learn(stage.player_xp());
    count(player, TASK_RESOURCE);
}

int challenge(Player& player, const msg::DailyStageChallengeReq& request, msg::DailyStageChallengeRes& reply)
{
    auto stage = app.configUtils->getDailyStageInfoByEntry(request.stage_entry());
    if (int no = refusal(player, stage))
        return no;
    reply.set_stage_entry(stage->entry());
    *reply.mutable_fight_arg() = fightAgainst(player, FIGHT_TYPE_DAILY_STAGE, LINEUP_TYPE_MAIN, {stage->npc_group()});
    *reply.mutable_prizes() = prizesOf(player, *stage);
    player.state.get<msg::DailyStageChallengeRes>() = reply;
    player.state.get<msg::DailyStageCompletedRes>().Clear();
    return 0;
}

int complete(Player& player, const msg::DailyStageCompletedReq& request, msg::DailyStageCompletedRes& reply)
{
    auto& fight = player.state.get<msg::DailyStageChallengeRes>();
    auto& end = player.state.get<msg::DailyStageCompletedRes>();
    auto stage = app.configUtils->getDailyStageInfoByEntry(request.stage_entry());
    if (!stage || fight.stage_entry() != request.stage_entry())
        return proto::NOT_FOUND;
    if (!end.results().empty()) { // asked again because the answer was lost
        reply = end;
        return 0;
    }
    *reply.mutable_results() = refight(fight.fight_arg(), request.results());
    if (reply.results().empty())
        return proto::FIGHT_REFUSED;
    reply.set_stage_entery(stage->entry());
    reply.set_fight_result(isWon(fight.fight_arg(), reply.results()));
    reply.set_old_level(player.level());
    reply.set_old_exp(player.info().xp());
    if (reply.fight_result()) {
        if (int no = refusal(player, stage))
            return no;
        win(player, *stage, fight.prizes());
        reply.set_add_xp(stage->player_xp());
    }
    end = reply;
    return 0;
}

/// One sweep a request: the client takes off one challenge, however many it asked for.
int sweep(Player& player, const msg::DailyStageCleanReq& request, msg::DailyStageCleanRes& reply)
{
    auto stage = app.configUtils->getDailyStageInfoByEntry(request.stage_entry());
    if (int no = refusal(player, stage))
        return no;
    if (!isWonOnce(player, stage->entry()) || player.privilege(VIP_SWEEP) <= 0)
        return proto::NOT_YET;
    reply.set_stage_entry(stage->entry());
    auto& prizes = *reply.add_results()->mutable_prizes() = prizesOf(player, *stage);
    win(player, *stage, prizes);
    return 0;
}

int buy(Player& player, const msg::DailyChapterBuyCntReq& request, msg::DailyChapterBuyCntRes& reply)
{
    auto row = app.configUtils->getDailyChapterInfo(request.chapter_entry());
    auto chapter = row ? chapterOf(player, row->entry()) : nullptr;
    auto prices = app.configUtils->getVariable("DAILY_STAGE_VIP").pairs();
    int64_t more = request.need_cnt();
    if (!chapter || more < 1 || more > row->max_times())
        return proto::NOT_FOUND;
    int64_t after = chapter->buy_cnt() + more;
    if (after > player.privilege(DAILY_VIP_ENTRY) || after > static_cast<int64_t>(prices.size()) ||
        chapter->challenge_cnt() + more > row->max_times())
        return proto::LIMIT_REACHED;
    int64_t cost = 0;
    for (int64_t i = chapter->buy_cnt(); i < after; i++)
        cost += prices[i].size() > 1 ? static_cast<int64_t>(prices[i][1]) : 0;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, cost}}))
        return proto::NOT_ENOUGH;
    chapter->set_buy_cnt(after);
    chapter->set_challenge_cnt(chapter->challenge_cnt() + more);
    reply.set_chapter_entry(chapter->entry());
    reply.set_chapter_cnt(chapter->challenge_cnt());
    reply.set_buy_cnt(after);
    return 0;
}

void beginDay(Player& player)
{
    progress(player).clear_daily_chapter();
    for (auto& row : app.configUtils->getTable<table::DailyChapterInfo>()) {
        auto& chapter = *progress(player).add_daily_chapter();
        chapter.set_entry(row.entry());
        chapter.set_challenge_cnt(row.max_times());
        chapter.set_buy_cnt(0);
    }
}

Feature feature([] {
    at(Moment::NewDay, beginDay);
    on<msg::DailyStageChallengeReq>(challenge);
    on<msg::DailyStageCompletedReq>(complete);
    on<msg::DailyStageCleanReq>(sweep);
    on<msg::DailyChapterBuyCntReq>(buy);
});

}

}
