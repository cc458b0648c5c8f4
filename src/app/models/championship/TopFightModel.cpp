/*
 * Keeps the player's championship state between requests and reports the server's replies to the
 * screens as events. The reply to the query fills `state_` and leads to a second request, whose
 * reply fills `prizes_`; later replies change single fields of both. A search stores its opponent
 * in `matched_`, from which toFightRqst begins the fight. Watching a report works in two steps as
 * well: `watched_` keeps the chosen report until its fight data arrives.
 */
#include "app/models/championship/TopFightModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/fights.h"
#include "app/models/battle/Fights.h"
#include "app/rules/prize.h"
#include "table/contests.pb.h"
#include "vz/Clock.h"
#include "vz/Text.h"

TopFightModel::TopFightModel()
{
    onReply(&TopFightModel::onChampionshipQueryRes);
    onReply(&TopFightModel::onChampionshipFightBeginRes);
    onRefusal<msg::ChampionshipFightBeginRes>(&TopFightModel::onChampionshipFightBeginRefused);
    onReply(&TopFightModel::onChampionshipGetPointRes);
    onReply(&TopFightModel::onChampionshipBuyFightTimesRes);
    onReply(&TopFightModel::onChampionshipRewardQueryRes);
    onReply(&TopFightModel::onChampionshipActiveRewardRes);
    onReply(&TopFightModel::onFightReporterRes);
    // The reply's content isn't used: that it came means that the prize was claimed. The flag is
    // set before the event, so listeners already see the new state.
    onReply<msg::ChampionshipLocalRankRewardRes>([this](auto&) {
        prizes_.set_local_reward_stat(true);
        events.dispatch(RANK_PRIZE_CLAIMED);
    });
    onReply<msg::ChampionshipGroupRankRewardRes>([this](auto&) {
        prizes_.set_group_reward_stat(true);
        events.dispatch(RANK_PRIZE_CLAIMED);
    });
    onReply<msg::ChampionshipReportRes>([this](auto& reply) {
        events.dispatch(REPORTS_LOADED, {reply.reports().begin(), reply.reports().end()});
    });
    // The reply to the end of a fight, which the battle screen's model sends. It may bring a new score level.
    onMessage<msg::ChampionshipFightRes>([this](auto& reply) { setMyPlayer(reply.player()); });
}

void TopFightModel::onChampionshipQueryRes(const msg::ChampionshipQueryRes& reply)
{
    state_ = reply;
    constexpr int64_t LOWEST_LEVEL = 1; // the server may also send 0 for it
    state_.mutable_player()->set_score_level(std::max(LOWEST_LEVEL, reply.player().score_level()));
    // The server's amount is the starting point from which accumulateCoins counts on.
    coinsToCollect_ = static_cast<double>(reply.player().amount());
    events.dispatch(VIEW_DATA);
    send(msg::ChampionshipRewardQueryReq()); // which prizes were claimed isn't part of this reply
}

std::optional<msg::ChampionshipReview> TopFightModel::takeReview()
{
    if (!state_.first_join()) // in spite of its name, it says whether there is a result to show
        return {};
    // Clearing the flag in the stored reply makes the next call return nothing, until another
    // query's reply replaces `state_`.
    state_.set_first_join(false);
    return state_.review();
}

// --- fights

bool TopFightModel::canFight() const
{
    // Only the season's time counts here, not how many fights the player has left.
    return season().isOpen(static_cast<int64_t>(vz::Clock::get().serverTime()));
}

void TopFightModel::onChampionshipFightBeginRes(const msg::ChampionshipFightBeginRes& reply)
{
    matched_ = reply.fight_arg();
    events.dispatch(MATCHED);
}

// Uses the latest reply to a search, so call it only after MATCHED. The level and score that go
// along are those from before the fight.
void TopFightModel::toFightRqst()
{
    openFight({.fight_arg = matched_,
               .stage_entry = COMPETE_STAGE_ENTRY,
               .param = ChampionshipFightParam{myPlayer().score_level(), myPlayer().score()}});
}

void TopFightModel::setMyPlayer(const msg::ChampionshipPlayer& player)
{
    // Without a loaded state the level to compare with would be 0, and any level would seem new.
    if (!isOpened())
        return;
    // A player who has dropped from level 5 to 3 but was rewarded for 5 gets no celebration for
    // reaching 4 or 5 again, only for 6.
    int64_t highestBefore = std::max(myPlayer().score_level(), myPlayer().rewarded_level());
    if (player.score_level() > highestBefore)
        newLevel_ = player.score_level();
}

void TopFightModel::checkReportRqst(const msg::ChampionshipReport& report)
{
    // The report has to be kept, because the handler of the reply takes `is_win` from it.
    watched_ = report;
    ask<msg::FightReporterReq>([&](auto& request) { request.add_reporter_ids(report.fight_report()); });
}

/// The replay ends with the player's own result, also when the player was the defender.
void TopFightModel::onFightReporterRes(const msg::FightReporterRes& reply)
{
    // The last result is changed below, so there has to be one.
    if (reply.results().empty())
        return;
    hasWatched_ = true; // afterwards the screen opens its list of reports again
    FightParam param{.fight_arg = reply.fight_arg(),
                     .stage_entry = COMPETE_STAGE_ENTRY,
                     .results = {reply.results().begin(), reply.results().end()}};
    // Only the last result is replaced; those before it stay as the server sent them.
    param.results.back().set_result(watched_.is_win() ? FIGHT_WIN : FIGHT_FAIL);
    openFight(std::move(param));
}

// --- coins and purchases

void TopFightModel::accumulateCoins()
{
    auto level = getLevelVo();
    if (!isOpened() || !level)
        return;
    auto limit = static_cast<double>(level->amount_limit());
    // The limit is checked before the season, so it also holds when no fights are possible. Below
    // it, the amount grows only during the season, by the hourly gain divided over the calls;
    // fractions of a coin add up in the double.
    if (coinsToCollect_ >= limit)
        coinsToCollect_ = limit;
    else if (canFight())
        coinsToCollect_ += static_cast<double>(level->amount()) / vz::HOUR; // called once a second
}

void TopFightModel::onChampionshipGetPointRes(const msg::ChampionshipGetPointRes& reply)
{
    coinsToCollect_ = 0;
    // Shows the number that the server paid out, which can differ from the amount counted here.
    events.dispatch(COINS_COLLECTED, {makePrize(championship::COIN, reply.point())});
}

void TopFightModel::onChampionshipBuyFightTimesRes(const msg::ChampionshipBuyFightTimesRes& reply)
{
    // Changes the stored player in place, so that score and level stay as they were loaded.
    auto& player = *state_.mutable_player();
    player.set_buy_cnt(reply.buy_cnt());
    player.set_next_cost(reply.next_cost());
    player.set_rest_fight_times(reply.rest_fight_times());
    player.set_max_fight_times(reply.max_fight_times());
    events.dispatch(FIGHTS_BOUGHT);
}

// --- score levels

const table::ChampionshipScoreLevel* TopFightModel::getLevelVo(std::optional<int64_t> entry) const
{
    // Before the state has been loaded, the player's own level counts as 1. Callers have to check
    // the result for null.
    return app.configUtils->getChampionshipScoreLevel(entry.value_or(isOpened() ? myPlayer().score_level() : 1));
}

std::string TopFightModel::getLevelName(std::optional<int64_t> entry) const
{
    auto level = getLevelVo(entry);
    // The name in the table is the id of a text, written as a string. If it isn't a number, the id
    // 0 is used.
    return level ? text(static_cast<int64_t>(vz::toNumber(level->name()).value_or(0))) : "";
}

std::string TopFightModel::getLevelIcon(std::optional<int64_t> entry) const
{
    auto level = getLevelVo(entry);
    return level ? fmt::format("image/topFight/icon/{}.png", level->level()) : "";
}

int64_t TopFightModel::getNextLevel(std::optional<int64_t> entry) const
{
    // Relies on levels being numbered without gaps: for entry 3 it looks up entry 4, and if that
    // has no row, 3 counts as the highest.
    auto next = getLevelVo(entry.value_or(isOpened() ? myPlayer().score_level() : 1) + 1);
    return next ? next->level() : 0;
}

// --- prizes

void TopFightModel::onChampionshipRewardQueryRes(const msg::ChampionshipRewardQueryRes& reply)
{
    prizes_ = reply;
    events.dispatch(PRIZES_LOADED);
}

// The reply's list replaces the stored one completely. This happens before the event, so that
// getTimesStatusByIndex already gives the new answer to listeners.
void TopFightModel::onChampionshipActiveRewardRes(const msg::ChampionshipActiveRewardRes& reply)
{
    *prizes_.mutable_info() = reply.info();
    events.dispatch(FIGHT_PRIZE_CLAIMED, prizesOf(reply));
}

/// Whether the prize for that many fights has been claimed. Its number of fights identifies a prize.
bool TopFightModel::getTimesStatusByIndex(int64_t times) const
{
    auto found = std::ranges::find(prizes_.info(), times, &msg::ChampionshipFightReward::times);
    // A number of fights that isn't in the list counts as not claimed, and so does each one before
    // the prizes have been loaded.
    return found != prizes_.info().end() && found->status();
}
