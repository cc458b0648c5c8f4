#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/tasks.h"
#include "app/manager/protocol.h"
#include "app/manager/setting.h"
#include "app/models/logic/constants.h"
#include "message/arena.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/cards.h"
#include "server/fights.h"
#include "server/growth.h"
#include "server/letters.h"
#include "server/lineups.h"
#include "server/robots.h"
#include "server/tasks.h"
#include "table/contests.pb.h"
#include "table/heroes.pb.h"
#include "vz/bits.h"

namespace server {

namespace {

constexpr int64_t LAST = 15000; // where newcomers stand, or behind it
constexpr int TOP = 10;
constexpr int64_t POINTS_WON = 2, POINTS_LOST = 1;
constexpr int64_t MORE_CHALLENGES = 1170, SWEEP = 1360; // privileges

/// What the client is told of the player himself, kept as it is told.
msg::ArenaEnterRes& standing(Player& player)
{
    return player.state.get<msg::ArenaEnterRes>();
}
msg::ArenaPlayerStats& stats(Player& player)
{
    return *standing(player).mutable_player_stats();
}
int64_t rankOf(Player& player)
{
    return standing(player).player().rank();
}

std::string arenaId(int64_t id, bool isRobot)
{
    std::string bytes;
    for (int64_t part : {id, int64_t{isRobot}})
        for (int shift = 0; shift < 32; shift += 8)
            bytes += static_cast<char>(part >> shift & 0xff);
    return bytes;
}

// --- who stands where

std::shared_ptr<Player> humanAt(Server& server, int64_t rank)
{
    auto& ranks = server.state.get<save::Arena>().ranks();
    auto found = ranks.find(rank);
    return found == ranks.end() ? nullptr : server.player(found->second);
}

/// Everybody made up has the level of his rank, and heroes like those of whom he meets.
std::shared_ptr<Player> robotAt(Player& player, int64_t rank)
{
    int64_t least = 0, most = 0;
    for (auto& row : app.configUtils->getTable<table::ArenaRankLevel>())
        if (row.rank() <= rank) {
            least = row.min_level();
            most = row.max_level();
        }
    auto seed = static_cast<uint64_t>(rank);
    return robotLike(player, seed, vz::Random(seed).between(least, most));
}

std::shared_ptr<Player> opponentAt(Player& player, int64_t rank)
{
    auto human = humanAt(player.server, rank);
    return human ? human : robotAt(player, rank);
}

/// His defence, or else those he travels with.
int64_t defenceOf(Player& player)
{
    bool defends = std::ranges::any_of(lineupOf(player, LINEUP_TYPE_ARENA).units(), [](auto hero) { return hero > 0; });
    return defends ? LINEUP_TYPE_ARENA : LINEUP_TYPE_MAIN;
}

std::string idAt(Server& server, int64_t rank)
{
    auto human = humanAt(server, rank);
    return arenaId(human ? human->info().id() : rank, !human);
}

void describe(Player& player, int64_t rank, msg::ArenaOpponent& shown)
{
    auto opponent = opponentAt(player, rank);
    auto& lineup = lineupOf(*opponent, defenceOf(*opponent));
    int64_t first = opponent->info().avatar();
    for (int64_t hero : lineup.units())
        if (hero) {
            first = hero;
            break;
        }
    shown.set_ruid(idAt(player.server, rank));
    shown.set_rank(rank);
    shown.set_name(opponent->info().nickname());
    shown.set_ability(powerOf(*opponent, lineup.units()));
    for (auto& model : app.configUtils->getTable<table::HeroModelInfo>())
        if (model.hero_entry() == first) {
            shown.set_model(model.entry());
            break;
        }
    auto& honoured = player.state.get<save::Worships>().ranks();
    shown.set_can_worship(std::ranges::find(honoured, rank) == honoured.end());
}

// --- whom he meets

/// Four ahead of him, further up the lower he stands, and one behind.
void offer(Player& player)
{
    auto& random = player.server.random;
    int64_t own = rankOf(player);
    std::set<int64_t> ranks;
    auto near = [&](int64_t least, int64_t most) {
        for (int tries = 0; tries < 20; tries++)
            if (ranks.insert(random.between(std::max<int64_t>(1, least), most)).second)
                return;
    };
    for (int64_t tenths : {5, 7, 8, 9})
        if (own > 1)
            near(std::max<int64_t>(own > TOP + 4 ? TOP + 1 : 1, own * tenths / 10),
                 std::max<int64_t>(1, std::min(own - 1, own * (tenths + 1) / 10)));
    ranks.erase(own);
    near(own + 1, own + 1 + own / 20);
    auto& offered = *standing(player).mutable_fight_players();
    offered.Clear();
    for (int64_t rank : ranks)
        if (rank > TOP || own <= setting("ARENA_CAN_FIGHT_TOP_RANK"))
            offered.Add()->set_rank(rank);
}

/// Whoever stands there by now.
template<class Reply>
void showOpponents(Player& player, Reply& reply)
{
    std::set<int64_t> top;
    for (int64_t rank = 1; rank <= TOP; rank++) {
        describe(player, rank, *reply.add_top_players());
        top.insert(rank);
    }
    reply.clear_fight_players();
    for (auto& offered : standing(player).fight_players())
        if (!top.contains(offered.rank()) && offered.rank() != rankOf(player))
            describe(player, offered.rank(), *reply.add_fight_players());
}

void tellOpponents(Player& player)
{
    msg::ArenaOppoChangeNotify notice;
    showOpponents(player, notice);
    player.tell(notice);
}

void join(Player& player)
{
    auto& ranks = *player.server.state.get<save::Arena>().mutable_ranks();
    int64_t rank = LAST;
    while (ranks.contains(rank))
        rank++;
    ranks[rank] = player.info().id();
    auto& own = *standing(player).mutable_player();
    own.set_ruid(arenaId(player.info().id(), false));
    own.set_rank(rank);
    own.set_snapshot_rank(rank);
    offer(player);
}

int enter(Player& player, const msg::ArenaEnterReq&, msg::ArenaEnterRes& reply)
{
    if (!rankOf(player))
        join(player);
    auto& own = *standing(player).mutable_player();
    own.set_ability(powerOf(player, lineupOf(player, defenceOf(player)).units()));
    *reply.mutable_player() = own;
    *reply.mutable_player_stats() = stats(player);
    showOpponents(player, reply);
    return 0;
}

int refresh(Player& player, const msg::ArenaRefreshReq&, msg::ArenaRefreshRes&)
{
    auto price = priceOf(app.configUtils->getVariable("ARENA_REFRESH_COST").pairs(), stats(player).refresh_times() + 1,
                         PastTheList::Free);
    if (!rankOf(player))
        return proto::NOT_YET;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, static_cast<int64_t>(price)}}))
        return proto::NOT_ENOUGH;
    stats(player).set_refresh_times(stats(player).refresh_times() + 1);
    offer(player);
    tellOpponents(player);
    return 0;
}

int buy(Player& player, const msg::ArenaBuyTimesReq& request, msg::ArenaBuyTimesRes&)
{
    auto& own = stats(player);
    int64_t limit = player.privilege(MORE_CHALLENGES);
    if (request.amount() < 1 || request.amount() > limit - own.buy_fight_times())
        return proto::NOT_FOUND;
    auto tiers = app.configUtils->getVariable("ARENA_BUY_FIGHT_TIMES_COST").pairs();
    double price = 0;
    for (int64_t i = 1; i <= request.amount(); i++)
        price += priceOf(tiers, own.buy_fight_times() + i, PastTheList::Free);
    if (!player.pay({{ITEM_DIAMOND_ENTRY, static_cast<int64_t>(price)}}))
        return proto::NOT_ENOUGH;
    own.set_buy_fight_times(own.buy_fight_times() + request.amount());
    own.set_rest_fight_times(own.rest_fight_times() + request.amount());
    return 0;
}

// --- fights

/// Both sides fight by themselves.
msg::FightArg fightOf(Player& player, Player& opponent)
{
    auto fight = fightAgainst(player, FIGHT_TYPE_ARENA, LINEUP_TYPE_MAIN, {});
    fight.set_fight_type(FIGHT_TYPE_ARENA);
    fight.mutable_attackers(0)->mutable_team_info()->set_source(logic::TEAM_SOURCE_SPECIFY);
    auto& defenders = *fight.add_defenders()->mutable_team_info();
    defenders = teamOf(opponent, defenceOf(opponent));
    defenders.set_source(logic::TEAM_SOURCE_SPECIFY);
    fight.mutable_options(0)->set_mode(logic::MODE_GLOBAL_AUTO);
    return fight;
}

void move(Player& player, int64_t rank)
{
    auto& own = *standing(player).mutable_player();
    (*player.server.state.get<save::Arena>().mutable_ranks())[rank] = player.info().id();
    own.set_rank(rank);
    own.set_snapshot_rank(std::min(own.snapshot_rank(), rank));
}

void report(Player& player, Player& other, const std::string& fight, bool isWin, int64_t rise)
{
    constexpr int MOST = 20;
    auto& reports = *player.state.get<msg::ArenaReportRes>().mutable_reports();
    msg::ArenaReportEntry entry;
    entry.set_report_id(fight);
    entry.set_fight_result(isWin);
    entry.set_rank_change(rise);
    entry.set_name(other.info().nickname());
    entry.set_level(other.level());
    entry.set_avatar(other.info().avatar());
    entry.set_frame(other.info().frame());
    entry.set_fight_time(player.server.now());
    *reports.Add() = entry;
    std::rotate(reports.rbegin(), reports.rbegin() + 1, reports.rend()); // the newest first
    if (reports.size() > MOST)
        reports.RemoveLast();
}

void addScore(Player& player, int64_t points)
{
    stats(player).set_score(stats(player).score() + points);
}

/// Who wins against somebody ahead of him takes his place.
int fight(Player& player, const msg::ArenaFightReq& request, msg::ArenaFightRes& reply)
{
    int64_t own = rankOf(player), rank = request.rank();
    auto& counts = stats(player);
    if (!own || counts.rest_fight_times() <= 0)
        return proto::NOT_YET;
    if (rank < 1 || rank == own || request.ruid() != idAt(player.server, rank))
        return proto::NOT_FOUND;
    bool isOffered = rank <= TOP || std::ranges::any_of(standing(player).fight_players(),
                                                        [rank](auto& offered) { return offered.rank() == rank; });
    if (!isOffered || (rank <= TOP && own > setting("ARENA_CAN_FIGHT_TOP_RANK")))
        return proto::NOT_FOUND;
    auto human = humanAt(player.server, rank);
    auto opponent = human ? human : robotAt(player, rank);
    auto arg = fightOf(player, *opponent);
    Results once;
    once.Add();
    auto results = refight(arg, once);
    if (results.empty())
        return proto::NOT_FOUND;
    keepReport(player.server, arg, results);
    bool isWin = isWon(arg, results);
    int64_t rise = isWin && rank < own ? own - rank : 0;
    auto& id = results[0].reporter_id();

    counts.set_rest_fight_times(counts.rest_fight_times() - 1);
    counts.set_fight_times(counts.fight_times() + 1);
    addScore(player, isWin ? POINTS_WON : POINTS_LOST);
    auto& record = *standing(player).mutable_player();
    isWin ? record.set_win_times(record.win_times() + 1) : record.set_lose_times(record.lose_times() + 1);
    if (isWin)
        player.add(ITEM_JJC_TOKEN_ENTRY, setting("ARENA_FIGHT_COIN_NUM"));
    if (rise) {
        player.server.state.get<save::Arena>().mutable_ranks()->erase(own);
        move(player, rank);
    }
    report(player, *opponent, id, isWin, rise);
    if (human)
        player.server.change(*human, [&] {
            if (rise) {
                move(*human, own);
                stats(*human).set_rank_down(stats(*human).rank_down() + 1);
            }
            report(*human, player, id, !isWin, -rise);
            return 0;
        });
    if (rise)
        offer(player);
    count(player, TASK_ARENA);
    reply.set_rank(rankOf(player));
    reply.set_rank_up(rise);
    reply.set_score(counts.score());
    reply.set_score_add(isWin ? POINTS_WON : POINTS_LOST);
    *reply.mutable_result() = results[0];
    return 0;
}

/// All free challenges at once against somebody behind him, won without a fight.
int sweep(Player& player, const msg::ArenaCleanReq& request, msg::ArenaCleanRes&)
{
    auto& own = stats(player);
    int64_t times = std::min(own.rest_fight_times(), setting("ARENA_FREE_FIGHT_TIMES"));
    if (player.privilege(SWEEP) <= 0 || times <= 0)
        return proto::NOT_YET;
    if (request.rank() <= rankOf(player) || request.ruid() != idAt(player.server, request.rank()))
        return proto::NOT_FOUND;
    own.set_rest_fight_times(own.rest_fight_times() - times);
    own.set_fight_times(own.fight_times() + times);
    addScore(player, times * POINTS_WON);
    player.add(ITEM_JJC_TOKEN_ENTRY, times * setting("ARENA_FIGHT_COIN_NUM"));
    count(player, TASK_ARENA, times);
    return 0;
}

int tellReports(Player& player, const msg::ArenaReportReq&, msg::ArenaReportRes& reply)
{
    reply = player.state.get<msg::ArenaReportRes>();
    stats(player).set_rank_down(0);
    return 0;
}

// --- honour and awards

int worship(Player& player, const msg::ArenaWorshipReq& request, msg::ArenaWorshipRes& reply)
{
    auto& honoured = *player.state.get<save::Worships>().mutable_ranks();
    for (int64_t rank = 1; rank <= TOP; rank++) {
        if (request.ruid() != idAt(player.server, rank) || std::ranges::find(honoured, rank) != honoured.end())
            continue;
        honoured.Add(rank);
        player.give(roll(player.server, setting("ARENA_WORSHIP_AWARD"), player.level()));
        reply.add_ruids(request.ruid());
    }
    return reply.ruids().empty() ? proto::ALREADY_DONE : 0;
}

int claimRank(Player& player, const msg::ArenaRankAwardsReq& request, msg::ArenaRankAwardsRes& reply)
{
    auto& own = stats(player);
    auto claimed = static_cast<uint64_t>(own.snapshot_awards());
    int64_t best = standing(player).player().snapshot_rank();
    for (auto& award : app.configUtils->getTable<table::ArenaRankAward>()) {
        if (award.entry() != request.award_entry())
            continue;
        if (vz::hasBit(claimed, award.entry()))
            return proto::ALREADY_DONE;
        if (!best || best > award.rank())
            return proto::NOT_YET;
        player.give(roll(player.server, award.drop_id(), player.level()));
        own.set_snapshot_awards(static_cast<int64_t>(vz::withBit(claimed, award.entry())));
        reply.set_snapshot_awards(own.snapshot_awards());
        return 0;
    }
    return proto::NOT_FOUND;
}

int claimScore(Player& player, const msg::ArenaScoreAwardsReq& request, msg::ArenaScoreAwardsRes& reply)
{
    constexpr int64_t POINTS_EACH = 2;
    auto& own = stats(player);
    auto drops = app.configUtils->getVariable("ARENA_SCORE_AWARDS").numbers();
    for (int64_t i = 0; i < static_cast<int64_t>(drops.size()); i++) {
        auto claimed = static_cast<uint64_t>(own.score_awards());
        if ((!request.get_all() && i != request.index()) || vz::hasBit(claimed, i + 1) ||
            own.score() < POINTS_EACH * (i + 1))
            continue;
        player.give(roll(player.server, static_cast<int64_t>(drops[static_cast<size_t>(i)]), player.level()));
        own.set_score_awards(static_cast<int64_t>(vz::withBit(claimed, i + 1)));
        reply.add_index_list(i);
    }
    return 0;
}

/// The best, with the player's own place.
int tellRanking(Player& player, const msg::ArenaLadderReq&, msg::ArenaLadderRes& reply)
{
    constexpr int64_t LONGEST = 30;
    auto& ladder = *reply.mutable_ladder();
    auto add = [](msg::LadderRecord& record, std::initializer_list<int64_t> numbers) {
        for (int64_t number : numbers)
            record.add_items(std::to_string(number));
    };
    for (int64_t rank = 1; rank <= LONGEST; rank++) {
        auto opponent = opponentAt(player, rank);
        bool isRobot = !humanAt(player.server, rank);
        auto& info = opponent->info();
        auto& record = *ladder.add_records();
        add(record, {rank, player.info().district(), isRobot ? rank : info.id()});
        record.add_items(info.nickname());
        add(record, {info.avatar(), info.frame()});
        record.add_items(opponent->stats().guild_name());
        add(record, {info.ability(), info.level(), isRobot});
    }
    if (!rankOf(player))
        return 0;
    auto& own = *ladder.mutable_my_record();
    add(own, {rankOf(player)});
    own.add_items(player.stats().guild_name());
    add(own, {player.info().ability()});
    return 0;
}

/// Those made up are known by their rank.
int tellRobot(Player& player, const msg::ArenaQueryRobotInfoReq& request, msg::ArenaQueryRobotInfoRes& reply)
{
    if (request.owner() < 1 || request.owner() > 2 * LAST)
        return proto::NOT_FOUND;
    server::describe(player, *robotAt(player, request.owner()), LINEUP_TYPE_MAIN, reply);
    reply.set_owner(request.owner());
    return 0;
}

/// Nobody's friends stand here yet.
int tellFriends(Player&, const msg::ArenaQueryRankAwardsReq&, msg::ArenaQueryRankAwardsRes&)
{
    return 0;
}

/// What the rank of the day before earns, by letter.
void reward(Player& player)
{
    constexpr int64_t LETTER = 20;
    int64_t rank = rankOf(player);
    int64_t drop = rank ? dropOfRank(app.configUtils->getVariable("ARENA_DAILY_AWARDS").pairs(), rank) : 0;
    if (drop)
        post(player, {.entry = LETTER,
                      .arguments = {std::to_string(rank)},
                      .prizes = roll(player.server, drop, player.level())});
}

void beginDay(Player& player)
{
    auto& own = stats(player);
    own.set_rest_fight_times(setting("ARENA_FREE_FIGHT_TIMES"));
    own.set_fight_times(0);
    own.set_buy_fight_times(0);
    own.set_refresh_times(0);
    own.set_score(0);
    own.set_score_awards(0);
    player.state.get<save::Worships>().clear_ranks();
}

Feature feature([] {
    on<msg::ArenaEnterReq>(enter);
    on<msg::ArenaRefreshReq>(refresh);
    on<msg::ArenaBuyTimesReq>(buy);
    on<msg::ArenaFightReq>(fight);
    on<msg::ArenaCleanReq>(sweep);
    on<msg::ArenaReportReq>(tellReports);
    on<msg::ArenaWorshipReq>(worship);
    on<msg::ArenaRankAwardsReq>(claimRank);
    on<msg::ArenaScoreAwardsReq>(claimScore);
    on<msg::ArenaQueryRankAwardsReq>(tellFriends);
    on<msg::ArenaLadderReq>(tellRanking);
    on<msg::ArenaQueryRobotInfoReq>(tellRobot);
    at(Moment::Created, beginDay);
    at(Moment::NewDay, reward);
    at(Moment::NewDay, beginDay);
});

}

}
