#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/tasks.h"
#include "app/rules/protocol.h"
#include "message/campaign.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/buying.h"
#include "server/fights.h"
#include "server/heroes.h"
#include "server/tasks.h"
#include "table/stages.pb.h"
#include "vz/calendar.h"
#include "vz/ranges.h"

namespace server {

namespace {

auto& ownState(Player& player)
{
    return player.state.change<msg::QueryMyselfStageRes>();
}

msg::DailyChapterRecord* chapterOf(Player& player, int64_t entry)
{
    for (auto& chapter : *ownState(player).mutable_daily_chapter())
        if (chapter.entry() == entry)
            return &chapter;
    return nullptr;
}

bool isWonOnce(Player& player, int64_t entry)
{
    return std::ranges::any_of(ownState(player).daily_stage(), [&](auto& stage) { return stage.entry() == entry; });
}

bool isOpenToday(Player& player, const table::DailyChapterInfo& chapter)
{
    return vz::contains(Setting(chapter.open_days()).numbers(), vz::weekdayOf(player.server.now()));
}

/// Until a stage is won for the first time, it costs no challenge.
bool hasChallenge(Player& player, const table::DailyStageInfo& stage)
{
    auto chapter = chapterOf(player, stage.chapter());
    return !isWonOnce(player, stage.entry()) || (chapter && chapter->challenge_cnt() > 0);
}

int stageError(Player& player, const table::DailyStageInfo* stage)
{
    auto row = stage ? tables().getDailyChapterInfo(stage->chapter()) : nullptr;
    auto chapter = row ? chapterOf(player, row->entry()) : nullptr;
    if (!chapter)
        return proto::NOT_FOUND;
    if (player.level() < std::max(stage->unlock_level(), row->unlock_level()))
        return proto::LEVEL_TOO_LOW;
    if (!isOpenToday(player, *row) || (stage->pre_stage_need() && !isWonOnce(player, stage->pre_stage_need())))
        return proto::NOT_YET;
    return hasChallenge(player, *stage) ? 0 : proto::LIMIT_REACHED;
}

Prizes prizesOf(Player& player, const table::DailyStageInfo& stage)
{
    Prizes prizes = roll(player.server, stage.invisible_drops(), player.level()); // daily stages have no visible ones
    if (!isWonOnce(player, stage.entry()))
        prizes.MergeFrom(roll(player.server, stage.first_drop(), player.level()));
    return prizes;
}

void applyWin(Player& player, const table::DailyStageInfo& stage, const Prizes& prizes)
{
    if (isWonOnce(player, stage.entry())) {
        auto& chapter = *chapterOf(player, stage.chapter());
        chapter.set_challenge_cnt(chapter.challenge_cnt() - 1);
    } else {
        ownState(player).add_daily_stage()->set_entry(stage.entry());
    }
    player.give(prizes);
    addLineupExperience(player, stage.unit_xp(), stage.player_xp());
    count(player, TASK_RESOURCE);
}

int challenge(Player& player, const msg::DailyStageChallengeReq& request, msg::DailyStageChallengeRes& reply)
{
    auto stage = tables().getDailyStageInfoByEntry(request.stage_entry());
    if (int error = stageError(player, stage))
        return error;
    reply.set_stage_entry(stage->entry());
    *reply.mutable_fight_arg() = fightAgainst(player, FIGHT_TYPE_DAILY_STAGE, LINEUP_TYPE_MAIN, {stage->npc_group()});
    *reply.mutable_prizes() = prizesOf(player, *stage);
    return begin(player, request, reply);
}

/// Ends the fight for a stage. Only a win brings prizes, and can cost a challenge.
int complete(Player& player, const msg::DailyStageCompletedReq& request, msg::DailyStageCompletedRes& reply)
{
    return finish<msg::DailyStageChallengeRes>(player, request.results(), reply, [&](bool isWon) -> int {
        auto& fight = player.state.change<msg::DailyStageChallengeRes>();
        auto stage = tables().getDailyStageInfoByEntry(fight.stage_entry());
        if (!stage)
            return proto::NOT_FOUND;
        reply.set_stage_entery(stage->entry());
        reply.set_fight_result(isWon);
        reply.set_old_level(player.level());
        reply.set_old_exp(player.info().xp());
        if (!isWon)
            return 0;
        if (!hasChallenge(player, *stage)) // sweeps may have used up the last one during the fight
            return proto::LIMIT_REACHED;
        applyWin(player, *stage, fight.prizes());
        reply.set_add_xp(stage->player_xp());
        return 0;
    });
}

/// Sweeps the stage once, whatever number the request asks for, because the client counts one challenge less after each
/// request.
int sweep(Player& player, const msg::DailyStageCleanReq& request, msg::DailyStageCleanRes& reply)
{
    auto stage = tables().getDailyStageInfoByEntry(request.stage_entry());
    if (int error = stageError(player, stage))
        return error;
    if (!isWonOnce(player, stage->entry()) || player.privilege(VIP_STAGE_SWEEP) <= 0)
        return proto::NOT_YET;
    reply.set_stage_entry(stage->entry());
    auto& prizes = *reply.add_results()->mutable_prizes() = prizesOf(player, *stage);
    applyWin(player, *stage, prizes);
    return 0;
}

/// Buys challenges of a chapter, up to the number with which a day begins.
int buy(Player& player, const msg::DailyChapterBuyCntReq& request, msg::DailyChapterBuyCntRes& reply)
{
    auto row = tables().getDailyChapterInfo(request.chapter_entry());
    auto chapter = row ? chapterOf(player, row->entry()) : nullptr;
    int64_t more = request.need_cnt();
    if (!chapter)
        return proto::NOT_FOUND;
    if (more > row->max_times() - chapter->challenge_cnt())
        return proto::LIMIT_REACHED;
    if (int error = buyTimes(player, DAILY_STAGE_FIGHTS, chapter->buy_cnt(), more))
        return error;
    chapter->set_buy_cnt(chapter->buy_cnt() + more);
    chapter->set_challenge_cnt(chapter->challenge_cnt() + more);
    reply.set_chapter_entry(chapter->entry());
    reply.set_chapter_cnt(chapter->challenge_cnt());
    reply.set_buy_cnt(chapter->buy_cnt());
    return 0;
}

/// Sweeps may have used up the challenge of the fight under way, so that it can't be won any more.
void callOffFightWithoutChallenge(Player& player)
{
    auto fought = tables().getDailyStageInfoByEntry(player.state.get<msg::DailyStageChallengeRes>().stage_entry());
    if (fought && !hasChallenge(player, *fought))
        player.state.change<msg::DailyStageChallengeRes>().Clear();
}

void beginDay(Player& player)
{
    callOffFightWithoutChallenge(player); // or it could be won with one of the new day's challenges
    ownState(player).clear_daily_chapter();
    for (auto& row : tables().getTable<table::DailyChapterInfo>()) {
        auto& chapter = *ownState(player).add_daily_chapter();
        chapter.set_entry(row.entry());
        chapter.set_challenge_cnt(row.max_times());
        chapter.set_buy_cnt(0);
    }
}

Feature feature(FUNCTION_RESOURCE, [] {
    at(Moment::NewDay, beginDay);
    on<msg::DailyStageChallengeReq>(challenge);
    on<msg::DailyStageCompletedReq>(complete);
    on<msg::DailyStageCleanReq>(sweep);
    on<msg::DailyChapterBuyCntReq>(buy);
});

}

}
