#include "app/models/arena/ArenaModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/fight.h"
#include "app/manager/events/lineup.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/battle/Fights.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/rankings/RankingModel.h"
#include "app/rules/arena.h"
#include "app/rules/vip.h"
#include "message/lineup.pb.h"
#include "message/login.pb.h"
#include "table/contests.pb.h"
#include "vz/Audio.h"
#include "vz/Json.h"
#include "vz/bits.h"

static const Fights<> fights{
    FIGHT_TYPE_ARENA, {.back = &ArenaModel::enter, .notice = NOTICE_ENTRY_ARENA_REPORT, .pausesForUltimates = true}};

namespace {

enum Text : int64_t {
    TEXT_REFRESHED = 1072,
    TEXT_NO_PRIZE = 1554,
    TEXT_NONE_LEFT = 48002,
};

Setting variable(const char* name)
{
    return app.configUtils->getVariable(name);
}

Prizes itemsOf(int64_t drop)
{
    return app.role().getItemsByDropId(drop);
}

std::vector<int64_t> scorePrizeDrops()
{
    auto drops = variable("ARENA_SCORE_AWARDS").numbers();
    return {drops.begin(), drops.end()};
}
}

ArenaModel::ArenaModel() : data_(std::make_shared<msg::ArenaEnterRes>())
{
    onReply(&ArenaModel::onArenaEnterRes);
    onReply(&ArenaModel::onQueryLineupMoreRes);
    onReply(&ArenaModel::onArenaFightRes);
    onReply(&ArenaModel::onArenaRefreshRes);
    onReply(&ArenaModel::onArenaBuyTimesRes);
    onReply(&ArenaModel::onArenaCleanRes);
    onReply(&ArenaModel::onArenaWorshipRes);
    onReply(&ArenaModel::onArenaReportRes);
    onReply(&ArenaModel::onArenaQueryRankAwardsRes);
    onReply(&ArenaModel::onArenaRankAwardsRes);
    onReply(&ArenaModel::onArenaScoreAwardsRes);
    onMessage(&ArenaModel::onArenaOppoChangeNotify);
    onRefusal<msg::ArenaFightRes>(&ArenaModel::onArenaFightRefused);
}

void ArenaModel::enter()
{
    if (!app.arenaModel)
        app.arenaModel = std::make_shared<ArenaModel>();
    app.arenaModel->requestMainData();
}

void ArenaModel::requestMainData()
{
    sendOnce(msg::ArenaEnterReq()); // a second reply would bring the player back from the next screen
    requestAbility();               // the screen needs it as soon as it opens
}

void ArenaModel::requestAbility()
{
    msg::QueryLineupMoreReq request;
    request.add_entrys(LINEUP_TYPE_ARENA);
    sendOnce(request);
}

/// Takes over the player's line-up for the arena. Tells its power, and whether it has room for another hero. As long as
/// he hasn't made one for the arena, the server answers with his main line-up.
void ArenaModel::onQueryLineupMoreRes(const msg::QueryLineupMoreRes& reply)
{
    int64_t power = 0;
    for (auto& lineup : reply.lineups()) { // just one, as no other was requested
        app.roleModel->setLineInfo(LINEUP_TYPE_ARENA, {lineup.units().begin(), lineup.units().end()});
        for (int64_t entry : lineup.units())
            if (auto hero = entry ? app.role().getHeroByHeroEntry(entry) : nullptr)
                power += hero->ability();
    }
    bool hasRoom = app.roleModel->canHeroLineUp(LINEUP_TYPE_ARENA);
    app.events.dispatch(LINEUP_LINRUP_NUM_RES, {LINEUP_TYPE_ARENA, hasRoom});
    app.events.dispatch(LINEUP_ABILITY_RES, {LINEUP_TYPE_ARENA, power});
}

/// Opens the arena's screen. A screen that first wants to leave with an animation can stop the event, and open the
/// arena itself afterwards.
void ArenaModel::onArenaEnterRes(const msg::ArenaEnterRes& reply)
{
    auto data = std::make_shared<msg::ArenaEnterRes>(reply); // the arena's screen and this model share it
    bool wasStopped = !app.events.dispatch(PUSH_ARENA_VIEW_EVENT, data);
    if (!wasStopped)
        app.scene->pushView(ARENA_VIEW, data);
}

// --- fights

void ArenaModel::requestChallenge(const msg::ArenaOpponent& opponent)
{
    // The server reports the new rank and opponents at once, before the player has seen the fight. After this event the
    // arena's screen doesn't show them until he returns.
    app.events.dispatch(ARENA_CAHLLENGE_BTN_CLICK_EVENT);
    msg::ArenaFightReq request;
    request.set_ruid(opponent.ruid());
    request.set_rank(opponent.rank());
    send(request);
}

void ArenaModel::onArenaFightRefused()
{
    app.events.dispatch(ARENA_CHALLENGE_REFUSED);
}

/// The server has already computed the fight. This loads and plays it; at its end the player sees his new rank and
/// points.
void ArenaModel::onArenaFightRes(const msg::ArenaFightRes& reply)
{
    app.role().reportFight({reply.result().reporter_id()}, ARENA_STAGE_ENTRY,
                           {.resultExtraData = vz::Json{{"rank", reply.rank()},
                                                        {"rank_up", reply.rank_up()},
                                                        {"score", reply.score()},
                                                        {"score_add", reply.score_add()}}
                                                   .dump()});
}

void ArenaModel::requestFightReport(const std::string& report)
{
    app.role().reportFight({report}, ARENA_STAGE_ENTRY, {});
}

/// Uses all free challenges at once. The server counts them itself; `count` is only kept to show it afterwards.
void ArenaModel::requestSweep(const msg::ArenaOpponent& opponent, int64_t count)
{
    swept_ = count;
    msg::ArenaCleanReq request;
    request.set_ruid(opponent.ruid());
    request.set_rank(opponent.rank());
    send(request);
}

void ArenaModel::onArenaCleanRes(const msg::ArenaCleanRes&)
{
    app.events.dispatch(ARENA_SWEEP_COMPLETE_SHOW_AWARDS_EVENT, swept_);
}

void ArenaModel::requestBattleReport()
{
    send(msg::ArenaReportReq());
}

void ArenaModel::onArenaReportRes(const msg::ArenaReportRes& reply)
{
    app.events.dispatch(OPEN_ARENE_BATTLE_REPORT_PANEL_EVENT, reply);
}

// --- opponents

void ArenaModel::requestRefresh()
{
    send(msg::ArenaRefreshReq());
}

void ArenaModel::onArenaRefreshRes(const msg::ArenaRefreshRes&)
{
    vz::Audio::get().play(UI_EFFECT_MUSIC::UI_PAGE);
    toast(TEXT_REFRESHED);
}

void ArenaModel::onArenaOppoChangeNotify(const msg::ArenaOppoChangeNotify& notice)
{
    if (!notice.top_players().empty()) // by the protocol, a notice without them means nothing
        app.events.dispatch(ARENA_CHALLENGE_PLAYERS_CHANGE_EVENT, notice);
}

void ArenaModel::requestWorship(const std::string& ruid)
{
    msg::ArenaWorshipReq request;
    request.set_ruid(ruid);
    send(request);
}

void ArenaModel::onArenaWorshipRes(const msg::ArenaWorshipRes& reply)
{
    if (!reply.ruids().empty()) // by the protocol, a reply without them means nothing
        app.events.dispatch(ARENA_WRODSHIP_SUCCESS_EVENT, {reply.ruids().begin(), reply.ruids().end()});
}

// --- more challenges

void ArenaModel::addChallengeNumBtnCall(bool hasNoneLeft)
{
    app.events.dispatch(ARENA_ENSURE_BUY_CHALLENGE_NUM_DIALOG_OPEN_EVENT, hasNoneLeft ? text(TEXT_NONE_LEFT) : "");
}

void ArenaModel::requestBuyNum(int64_t amount)
{
    ask(&msg::ArenaBuyTimesReq::set_amount, amount);
}

void ArenaModel::onArenaBuyTimesRes(const msg::ArenaBuyTimesRes&)
{
    toast(WORD_TIMES_BOUGHT);
}

int64_t ArenaModel::getFreeTimes()
{
    return setting("ARENA_FREE_FIGHT_TIMES");
}

int64_t ArenaModel::getCanFightTopRank()
{
    return setting("ARENA_CAN_FIGHT_TOP_RANK");
}

int64_t ArenaModel::getSweepVip()
{
    return firstVipWith(VIP_ARENA_SWEEP);
}

int64_t ArenaModel::getRefreshCostNum(int64_t refresh)
{
    return priceOf(variable("ARENA_REFRESH_COST").pairs(), refresh, BeyondPriceList::Free);
}

int64_t ArenaModel::getPointsPerWin()
{
    return ARENA_POINTS_WON * static_cast<int64_t>(app.role().getActivityDropValueByType(ACTIVITY_ARENAPOINTS));
}

// --- prizes for ranks

/// Prizes depend on the best rank that the player has ever had.
std::vector<RankAwardCell> ArenaModel::rankCells() const
{
    auto& player = data_->player();
    int64_t best = std::min(player.rank(), player.snapshot_rank());
    auto claimed = data_->player_stats().snapshot_awards();
    std::vector<RankAwardCell> cells;
    for (auto& row : app.configUtils->getTable<table::ArenaRankAward>())
        cells.push_back({.index = row.entry(),
                         .rank = row.rank(),
                         .canGet = best <= row.rank(),
                         .isGet = vz::hasBit(claimed, row.entry()),
                         .awards = {}});
    return cells;
}

bool ArenaModel::isHaveAwardCanGet() const
{
    return std::ranges::any_of(rankCells(), &RankAwardCell::isClaimable);
}

/// Opens the panel of rank prizes, scrolled to the next one to claim, or else to the next one to reach. `getAwards` is
/// the sum of all that were claimed.
void ArenaModel::awardBtnCall()
{
    RankPrizes prizes{.data = rankCells()};
    auto& cells = prizes.data;
    for (auto& cell : cells) {
        cell.awards = itemsOf(app.configUtils->row<table::ArenaRankAward>(cell.index)->drop_id());
        bool hasClaimed = cell.canGet && cell.isGet; // a flag counts only for a rank that he has reached
        if (hasClaimed)
            prizes.getAwards.insert(prizes.getAwards.end(), cell.awards.begin(), cell.awards.end());
    }
    prizes.getAwards = RoleBase::merged(prizes.getAwards);
    std::ranges::stable_sort(cells, std::greater(), &RankAwardCell::rank);
    auto next = std::ranges::find_if(cells, &RankAwardCell::isClaimable);
    if (next == cells.end())
        next = std::ranges::find(cells, false, &RankAwardCell::canGet);
    prizes.moveIndex = static_cast<int>(next - cells.begin());
    app.events.dispatch(ARENA_AWARD_PANEL_OPEN_EVENT, prizes);
}

void ArenaModel::requestAwardsInfo()
{
    send(msg::ArenaQueryRankAwardsReq());
}

/// The reply has, for each of the prizes for ranks, the player's friends who have reached it.
void ArenaModel::onArenaQueryRankAwardsRes(const msg::ArenaQueryRankAwardsRes& reply)
{
    friends_.assign(reply.items().begin(), reply.items().end());
    app.events.dispatch(ARENA_RANK_AWARDS_INFO_RECEIVE_EVENT);
}

void ArenaModel::requestGainAward(const RankAwardCell& cell)
{
    ask(&msg::ArenaRankAwardsReq::set_award_entry, cell.index);
}

void ArenaModel::requestAllRankPrizes()
{
    send(msg::ArenaRankAwardsReq()); // without an entry: all that can be claimed
}

/// Announces each prize that has just been claimed.
void ArenaModel::onArenaRankAwardsRes(const msg::ArenaRankAwardsRes& reply)
{
    auto before = data_->player_stats().snapshot_awards(), now = reply.snapshot_awards();
    data_->mutable_player_stats()->set_snapshot_awards(now);
    for (auto& row : app.configUtils->getTable<table::ArenaRankAward>())
        if (vz::hasBit(now, row.entry()) && !vz::hasBit(before, row.entry()))
            app.events.dispatch(ARENA_AWARD_PANEL_AWARD_GET_SUCCES_EVENT, {{.index = row.entry(),
                                                                            .rank = row.rank(),
                                                                            .canGet = true,
                                                                            .isGet = true,
                                                                            .awards = itemsOf(row.drop_id())},
                                                                           now});
}

Prizes ArenaModel::getBestAwards()
{
    Prizes shown;
    for (double item : variable("ARENA_RANK_AWARD_SHOW").numbers()) {
        auto& prize = shown.emplace_back();
        prize.set_category(TYPE_ITEM);
        prize.set_refer(static_cast<int64_t>(item));
    }
    return shown;
}

Prizes ArenaModel::getWorshipAward()
{
    return itemsOf(setting("ARENA_WORSHIP_AWARD"));
}

std::vector<Setting::Numbers> ArenaModel::getDayAwards()
{
    return variable("ARENA_DAILY_AWARDS").pairs();
}

Prizes ArenaModel::getDailyAwardsByRank(int64_t rank)
{
    int64_t drop = dropOfRank(getDayAwards(), rank);
    return drop ? app.role().getItemsByDropId(drop) : Prizes();
}

std::string ArenaModel::getRuleTitleStrByRank(int64_t bound)
{
    return RankingModel::placeRangeText(bound, getDayAwards());
}

// --- prizes for points

/// Whether a prize for points can be claimed.
bool ArenaModel::scoreAwardStats() const
{
    auto claimed = data_->player_stats().score_awards();
    for (int64_t index = 1; index <= std::ssize(scorePrizeDrops()); index++)
        if (getScore() >= pointsFor(index) && !vz::hasBit(claimed, index))
            return true;
    return false;
}

/// Opens the panel of prizes for points.
void ArenaModel::scoreBtnCall()
{
    auto claimed = data_->player_stats().score_awards();
    std::vector<ScoreAwardCell> cells;
    for (int64_t drop : scorePrizeDrops()) {
        int64_t index = std::ssize(cells) + 1;
        cells.push_back({.index = index, .stats = vz::hasBit(claimed, index), .awards = itemsOf(drop)});
    }
    app.events.dispatch(ARENA_OPEN_SCORE_PANEL_EVENT, cells);
}

void ArenaModel::requestGainScoreAward(int64_t index)
{
    msg::ArenaScoreAwardsReq request;
    request.set_index(index - 1); // the server counts from 0
    request.set_get_all(false);
    send(request);
}

void ArenaModel::requestAllScorePrizes()
{
    msg::ArenaScoreAwardsReq request;
    request.set_index(0);
    request.set_get_all(true);
    send(request);
}

void ArenaModel::onArenaScoreAwardsRes(const msg::ArenaScoreAwardsRes& reply)
{
    if (reply.index_list().empty())
        return toast(TEXT_NO_PRIZE);
    app.events.dispatch(SCORE_AEWARD_GAIN_SUCCES_EVENT, {reply.index_list().begin(), reply.index_list().end()});
}

Prizes ArenaModel::getAllAwardsByIndexs(const std::vector<int64_t>& places) const
{
    auto drops = scorePrizeDrops();
    Prizes all;
    for (int64_t place : places)
        if (place >= 0 && place < std::ssize(drops)) {
            auto prizes = itemsOf(drops[static_cast<size_t>(place)]);
            all.insert(all.end(), prizes.begin(), prizes.end());
        }
    return RoleBase::merged(all);
}
