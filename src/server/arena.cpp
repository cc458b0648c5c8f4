#include "server/arena.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/tasks.h"
#include "app/models/logic/constants.h"
#include "app/rules/arena.h"
#include "app/rules/profile.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/arena.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/access.h"
#include "server/buying.h"
#include "server/changes.h"
#include "server/days.h"
#include "server/fights.h"
#include "server/fillPlayerInfo.h"
#include "server/friends.h"
#include "server/growth.h"
#include "server/keepNewest.h"
#include "server/lineup.h"
#include "server/mail.h"
#include "server/multipliers.h"
#include "server/paid.h"
#include "server/prizeboxes.h"
#include "server/rankings.h"
#include "server/sortedByKey.h"
#include "server/tasks.h"
#include "table/contests.pb.h"
#include "vz/Date.h"
#include "vz/bits.h"
#include "vz/ranges.h"
#include <cmath>

namespace server {

namespace {

constexpr int64_t LAST_RANK = 15000; // the rank of newcomers, or the next one behind it that is free

/// The player's own part, saved in the form in which the client gets it.
msg::ArenaEnterRes& ownState(Player& player)
{
    return player.state.change<msg::ArenaEnterRes>();
}
msg::ArenaPlayerStats& stats(Player& player)
{
    return *ownState(player).mutable_player_stats();
}
int64_t rankOf(Player& player)
{
    return ownState(player).player().rank();
}

/// Opponents are known by their id, followed by 0: not a robot.
std::string arenaId(Player& player)
{
    return guidOf(player.info().id(), 0);
}

// --- ranks

void setRank(Player& player, int64_t rank)
{
    auto& own = *ownState(player).mutable_player();
    own.set_ruid(arenaId(player));
    own.set_rank(rank);
    bool isBest = !own.snapshot_rank() || rank < own.snapshot_rank();
    if (isBest)
        own.set_snapshot_rank(rank);
}

/// Ranks are saved a hundred at a time, so that a change writes little.
constexpr int64_t PART = 100;

const auto& ranksAround(Server& server, int64_t rank)
{
    return server.state.get<save::Arena>(rank / PART).ranks();
}

/// Ranks the bots by power: without gaps at the top, then further and further apart, down to the ranks of newcomers.
void rankBots(Server& server)
{
    constexpr double RANKS_WITHOUT_GAP = 50;
    auto bots = server.bots.all();
    std::ranges::stable_sort(bots, std::greater(), [](auto& who) { return who->info().ability(); });
    double botsBelow = static_cast<double>(bots.size()) - RANKS_WITHOUT_GAP;
    // Below the top, each bot's rank is the one before times this factor. So the last bot stands right before
    // newcomers.
    double growth = std::pow((LAST_RANK - 1) / RANKS_WITHOUT_GAP, 1 / botsBelow);
    double planned = 0; // the bot gets this rank, or the next free one after it
    int64_t rank = 0;
    for (auto& bot : bots) {
        bool isAtTop = planned < RANKS_WITHOUT_GAP;
        planned = isAtTop ? planned + 1 : std::max(planned + 1, planned * growth);
        rank = std::max(rank + 1, static_cast<int64_t>(planned));
        while (idAtRank(server, rank)) // in the oldest worlds, players joined before there were bots here
            rank++;
        setIdAtRank(server, rank, bot->info().id());
        setRank(*bot, rank);
    }
}

/// An older world had all ranks in one message, which is now that of the first hundred.
void splitOldMessage(Server& server)
{
    auto all = server.state.get<save::Arena>().ranks();
    server.state.change<save::Arena>().clear_ranks();
    for (auto& [rank, id] : all)
        setIdAtRank(server, rank, id);
}

/// Runs once in each world, when somebody first opens the arena: ranks the bots. An older world has ranked them
/// already, and is converted.
void prepare(Server& server)
{
    auto& arena = server.state.get<save::Arena>();
    bool isPrepared = arena.last() > 0; // the last rank, which older worlds didn't save
    if (isPrepared)
        return;
    splitOldMessage(server);
    bool hasRankedBots = arena.is_settled();
    if (!hasRankedBots)
        rankBots(server);
    server.state.change<save::Arena>().set_is_settled(true);
    server.state.change<save::Arena>().set_last(std::max(arena.last(), LAST_RANK - 1));
}

/// The first rank from one to another that somebody holds; 0 when there is none.
int64_t firstOccupiedRank(Server& server, int64_t from, int64_t to)
{
    for (int64_t part = from / PART; part <= to / PART; part++) {
        int64_t first = INT64_MAX;
        for (auto& [rank, id] : ranksAround(server, part * PART))
            if (rank >= from && rank <= to)
                first = std::min(first, rank);
        if (first != INT64_MAX)
            return first;
    }
    return 0;
}

/// Null when nobody has this rank, or whoever had it was deleted.
std::shared_ptr<Player> playerAtRank(Server& server, int64_t rank)
{
    int64_t id = idAtRank(server, rank);
    return id ? server.player(id) : nullptr;
}

/// The line-up for the arena, or the main one if there is none.
int64_t defenceLineup(Player& player)
{
    bool defends =
        std::ranges::any_of(savedLineup(player, LINEUP_TYPE_ARENA).units(), [](auto hero) { return hero > 0; });
    return defends ? LINEUP_TYPE_ARENA : LINEUP_TYPE_MAIN;
}

std::string arenaIdAt(Server& server, int64_t rank)
{
    auto who = playerAtRank(server, rank);
    return who ? arenaId(*who) : "";
}

/// Shows the player who holds that rank. Somebody must hold it.
void fillOpponent(Player& player, int64_t rank, msg::ArenaOpponent& shown)
{
    auto opponent = playerAtRank(player.server, rank);
    auto& lineup = savedLineup(*opponent, defenceLineup(*opponent)).units();
    auto first = std::ranges::find_if(lineup, [](int64_t hero) { return hero != 0; });
    shown.set_ruid(arenaId(*opponent));
    shown.set_rank(rank);
    shown.set_name(opponent->info().nickname());
    shown.set_ability(powerOf(*opponent, lineup));
    // The screen shows the first hero of the line-up or, if that is empty, the hero of the portrait.
    shown.set_model(defaultModelOf(first == lineup.end() ? opponent->info().avatar() : *first));
    shown.set_can_worship(!vz::contains(player.state.get<save::Worships>().ranks(), rank));
}

// --- opponents

struct RankRange
{
    int64_t first, last;
};

/// Finds a rank that somebody holds and that isn't in `except`: at random in the wanted range, or else behind the
/// range, or else ahead of it, but never outside the limits. 0 when there is none.
int64_t findRank(Server& server, const std::set<int64_t>& except, RankRange wanted, RankRange limits)
{
    auto firstIn = [&](RankRange range) {
        int64_t rank = firstOccupiedRank(server, range.first, range.last);
        while (rank && except.contains(rank))
            rank = firstOccupiedRank(server, rank + 1, range.last);
        return rank;
    };
    wanted.last = std::max(wanted.first, wanted.last); // near the top, the range that is asked for can be empty
    if (int64_t rank = firstIn({server.random.between(wanted.first, wanted.last), wanted.last}))
        return rank;
    if (int64_t rank = firstIn({wanted.first, limits.last}))
        return rank;
    // Ahead of the range: somebody in the nearest hundred ranks, no matter who, or else in the hundred before them.
    for (int64_t last = wanted.first; last > limits.first; last -= PART)
        if (int64_t rank = firstIn({std::max(limits.first, last - PART), last}))
            return rank;
    return 0;
}

/// Offers four opponents ahead of the player, the further ahead the lower the player's rank, and one behind.
void drawOpponents(Player& player)
{
    int64_t own = rankOf(player);
    bool canFightTop = own <= setting("ARENA_CAN_FIGHT_TOP_RANK");
    RankRange ahead{canFightTop ? 1 : ARENA_TOP + 1, own - 1};
    RankRange behind{own + 1, player.server.state.get<save::Arena>().last()};
    std::set<int64_t> offers;
    auto offerOneOf = [&](RankRange wanted, RankRange limits) {
        if (int64_t rank = findRank(player.server, offers, wanted, limits))
            offers.insert(rank);
    };
    bool isAnybodyAhead = ahead.first <= ahead.last;
    if (isAnybodyAhead)
        for (int64_t tenths : {5, 7, 8, 9}) // of the player's rank
            offerOneOf({std::max(ahead.first, own * tenths / 10), std::min(ahead.last, own * (tenths + 1) / 10)},
                       ahead);
    offerOneOf({behind.first, behind.first + own / 20}, behind);
    auto& offered = *ownState(player).mutable_fight_players();
    offered.Clear();
    for (int64_t rank : offers)
        offered.Add()->set_rank(rank);
}

/// Shows who holds the first ranks and those that were offered to the player. They may have changed since.
template<class Reply>
void showOpponents(Player& player, Reply& reply)
{
    for (int64_t rank = 1; rank <= ARENA_TOP; rank++)
        if (playerAtRank(player.server, rank))
            fillOpponent(player, rank, *reply.add_top_players());
    reply.clear_fight_players();
    for (auto& offered : ownState(player).fight_players()) {
        int64_t rank = offered.rank();
        bool isShownAlready = rank <= ARENA_TOP;
        bool isOwn = rank == rankOf(player); // the player has fallen to it since
        if (!isShownAlready && !isOwn && playerAtRank(player.server, rank))
            fillOpponent(player, rank, *reply.add_fight_players());
    }
}

void notifyOpponents(Player& player)
{
    auto notice = std::make_unique<msg::ArenaOppoChangeNotify>();
    showOpponents(player, *notice);
    player.sendNotification(std::move(notice));
}

/// Gives a newcomer the rank behind everybody.
void join(Player& player)
{
    int64_t rank = player.server.state.get<save::Arena>().last() + 1;
    setIdAtRank(player.server, rank, player.info().id());
    setRank(player, rank);
    drawOpponents(player);
}

/// Whether the player has lost so many ranks since the opponents were offered that none of them is behind any more.
bool hasFallenBehindAll(Player& player)
{
    int64_t own = rankOf(player);
    bool isLast = own >= player.server.state.get<save::Arena>().last();
    return !isLast && std::ranges::none_of(ownState(player).fight_players(),
                                           [own](auto& offered) { return offered.rank() > own; });
}

/// This only happens to players of the oldest worlds, where opponents were made up for ranks that nobody held.
bool isAnOfferedRankFree(Player& player)
{
    return std::ranges::any_of(ownState(player).fight_players(),
                               [&](auto& offered) { return !idAtRank(player.server, offered.rank()); });
}

int enter(Player& player, const msg::ArenaEnterReq&, msg::ArenaEnterRes& reply)
{
    bool joins = !rankOf(player);
    if (int error = joins ? accessError(player, FUNCTION_ARENA) : 0) // the server's own check omits read-only requests
        return error;
    prepare(player.server);
    if (joins)
        join(player);
    if (hasFallenBehindAll(player) || isAnOfferedRankFree(player))
        drawOpponents(player);
    auto& own = *ownState(player).mutable_player();
    own.set_ability(powerOf(player, savedLineup(player, defenceLineup(player)).units()));
    *reply.mutable_player() = own;
    *reply.mutable_player_stats() = stats(player);
    showOpponents(player, reply);
    return 0;
}

int refreshOpponents(Player& player, const msg::ArenaRefreshReq&, msg::ArenaRefreshRes&)
{
    if (!rankOf(player))
        return proto::NOT_YET;
    // Refreshes beyond the end of the price list are free: the client's button says so, too.
    auto price = priceOf(tables().getVariable("ARENA_REFRESH_COST").pairs(), stats(player).refresh_times() + 1,
                         BeyondPriceList::Free);
    if (!player.pay({{ITEM_DIAMOND_ENTRY, price}}))
        return proto::NOT_ENOUGH;
    stats(player).set_refresh_times(stats(player).refresh_times() + 1);
    drawOpponents(player);
    notifyOpponents(player);
    return 0;
}

int buyFights(Player& player, const msg::ArenaBuyTimesReq& request, msg::ArenaBuyTimesRes&)
{
    auto& own = stats(player);
    if (int error = buyTimes(player, ARENA_FIGHTS, own.buy_fight_times(), request.amount()))
        return error;
    own.set_buy_fight_times(own.buy_fight_times() + request.amount());
    own.set_rest_fight_times(own.rest_fight_times() + request.amount());
    return 0;
}

// --- fights

/// Whoever wins against somebody ahead swaps ranks with them. Returns how many ranks that brings.
int64_t swapRanks(Player& player, Player& other)
{
    int64_t own = rankOf(player), rank = rankOf(other);
    if (rank >= own)
        return 0;
    setIdAtRank(player.server, rank, player.info().id());
    setIdAtRank(player.server, own, other.info().id());
    setRank(player, rank);
    player.server.change(other, [&] {
        setRank(other, own);
        stats(other).set_rank_down(stats(other).rank_down() + 1); // for the red dot of the reports
        return 0;
    });
    return own - rank;
}

void addReport(Player& player, Player& other, const std::string& fight, bool isWin, int64_t rise)
{
    constexpr int MAXIMUM = 20;
    auto& entry = addFirst(*player.state.change<msg::ArenaReportRes>().mutable_reports(), MAXIMUM);
    entry.set_report_id(fight);
    entry.set_fight_result(isWin);
    entry.set_rank_change(rise);
    fillPlayerInfo(entry, other.info());
    entry.set_fight_time(player.server.now());
}

void addScore(Player& player, int64_t points)
{
    stats(player).set_score(stats(player).score() + points);
}

struct Bout
{
    msg::FightResult result;
    bool isWin = false;
    int64_t rise = 0;
};
/// Computes a fight, which can swap the ranks, and adds a report for both players. Nothing when the fight can't be
/// computed.
std::optional<Bout> challenge(Player& player, Player& opponent)
{
    auto arg = fightBetween(player, FIGHT_TYPE_ARENA, LINEUP_TYPE_MAIN, opponent, defenceLineup(opponent));
    auto results = computeWithReport(player.server, arg);
    if (results.empty())
        return std::nullopt;
    bool isWin = isWon(arg, results);
    int64_t rise = isWin ? swapRanks(player, opponent) : 0;
    auto& id = results[0].reporter_id();
    addReport(player, opponent, id, isWin, rise);
    player.server.change(opponent, [&] { return addReport(opponent, player, id, !isWin, -rise), 0; });
    return Bout{results[0], isWin, rise};
}

/// An error if the opponent that the player has chosen doesn't hold this rank any more. The player then sees who does.
template<class Request>
int opponentMovedError(Player& player, const Request& request)
{
    constexpr int TEXT_MOVED = 1073; // returned as an error code, for which the client shows the text of that number
    bool isThere = !request.ruid().empty() && request.ruid() == arenaIdAt(player.server, request.rank());
    if (isThere) // a free rank has an empty id, which the request must not match
        return 0;
    Transaction::Pause pause; // a refused request also takes back what it has sent, but not this notification
    notifyOpponents(player);
    return TEXT_MOVED;
}

/// The first ranks are open to whoever is close enough, the others only to those to whom they were offered.
bool canChallenge(Player& player, int64_t rank)
{
    if (rank == rankOf(player))
        return false;
    if (rank <= ARENA_TOP)
        return rankOf(player) <= setting("ARENA_CAN_FIGHT_TOP_RANK");
    return vz::contains(ownState(player).fight_players(), rank, &msg::ArenaOpponent::rank);
}

int fight(Player& player, const msg::ArenaFightReq& request, msg::ArenaFightRes& reply)
{
    auto& counts = stats(player);
    if (!rankOf(player) || counts.rest_fight_times() <= 0)
        return proto::NOT_YET;
    if (int error = opponentMovedError(player, request))
        return error;
    if (!canChallenge(player, request.rank()))
        return proto::NOT_FOUND;
    auto bout = challenge(player, *playerAtRank(player.server, request.rank()));
    if (!bout)
        return proto::NOT_FOUND;
    counts.set_rest_fight_times(counts.rest_fight_times() - 1);
    counts.set_fight_times(counts.fight_times() + 1);
    int64_t points =
        (bout->isWin ? ARENA_POINTS_WON : ARENA_POINTS_LOST) * prizeFactor(player.server, ACTIVITY_ARENAPOINTS);
    addScore(player, points);
    auto& record = *ownState(player).mutable_player();
    bout->isWin ? record.set_win_times(record.win_times() + 1) : record.set_lose_times(record.lose_times() + 1);
    if (bout->isWin)
        player.add(ITEM_JJC_TOKEN_ENTRY, setting("ARENA_FIGHT_COIN_NUM"));
    if (bout->rise)
        drawOpponents(player);
    count(player, TASK_ARENA);
    reply.set_rank(rankOf(player));
    reply.set_rank_up(bout->rise);
    reply.set_score(counts.score());
    reply.set_score_add(points);
    *reply.mutable_result() = bout->result;
    return 0;
}

/// The ids of those whom a bot may challenge: everybody up to a tenth ahead of its rank, the closest one last.
std::vector<int64_t> opponentsOfBot(Server& server, int64_t own)
{
    int64_t farthest = std::max<int64_t>(1, own * 9 / 10 - 1); // at the top, too, this leaves two ranks to choose from
    std::vector<int64_t> ahead;
    for (int64_t rank = farthest; (rank = firstOccupiedRank(server, rank, own - 1)); rank++)
        ahead.push_back(idAtRank(server, rank));
    return ahead;
}

/// A bot challenges the closest player ahead of it. If there are only bots, it challenges any of them, and the result
/// is only estimated.
int fightAsBot(Player& bot)
{
    auto& server = bot.server;
    if (!server.state.get<save::Arena>().is_settled())
        return proto::NOT_YET; // no player has opened the arena yet
    auto ahead = opponentsOfBot(server, rankOf(bot));
    for (int64_t id : ahead | std::views::reverse)
        if (auto player = isBot(id) ? nullptr : server.player(id))
            return challenge(bot, *player) ? proto::OK : proto::NOT_FOUND;
    auto rival = ahead.empty() ? nullptr : server.player(server.botRandom.oneOf(ahead));
    if (rival && wouldWin(bot, *rival))
        swapRanks(bot, *rival);
    return 0;
}
const BotRoutine arenaFights({.name = "arena", .from = 10, .every = 20 * MINUTE, .act = fightAsBot, .atMost = 72});

/// Uses all free challenges at once against somebody behind the player. They are won without a fight.
int sweep(Player& player, const msg::ArenaCleanReq& request, msg::ArenaCleanRes&)
{
    auto& own = stats(player);
    int64_t times = std::min(own.rest_fight_times(), setting("ARENA_FREE_FIGHT_TIMES"));
    if (player.privilege(VIP_ARENA_SWEEP) <= 0 || times <= 0)
        return proto::NOT_YET;
    if (int error = opponentMovedError(player, request))
        return error;
    if (request.rank() <= rankOf(player))
        return proto::NOT_FOUND;
    own.set_rest_fight_times(own.rest_fight_times() - times);
    own.set_fight_times(own.fight_times() + times);
    addScore(player, times * ARENA_POINTS_WON * prizeFactor(player.server, ACTIVITY_ARENAPOINTS));
    player.add(ITEM_JJC_TOKEN_ENTRY, times * setting("ARENA_FIGHT_COIN_NUM"));
    count(player, TASK_ARENA, times);
    return 0;
}

int queryReports(Player& player, const msg::ArenaReportReq&, msg::ArenaReportRes& reply)
{
    reply = player.state.get<msg::ArenaReportRes>();
    for (auto& entry : *reply.mutable_reports())
        if (!hasReport(player.server, entry.report_id()))
            entry.clear_report_id(); // the fight can't be watched any more
    stats(player).set_rank_down(0);  // the player sees the lost ranks now, so the red dot goes out
    return 0;
}

// --- worship and prizes

/// Only players who are too far behind to challenge the first can worship them, each once a day.
int worship(Player& player, const msg::ArenaWorshipReq& request, msg::ArenaWorshipRes& reply)
{
    if (rankOf(player) <= setting("ARENA_CAN_FIGHT_TOP_RANK"))
        return proto::NOT_FOUND;
    if (request.ruid().empty()) // a rank that nobody holds has an empty id, too
        return proto::NOT_FOUND;
    auto& worshipped = *player.state.change<save::Worships>().mutable_ranks();
    for (int64_t rank = 1; rank <= ARENA_TOP; rank++) {
        if (request.ruid() != arenaIdAt(player.server, rank))
            continue;
        if (vz::contains(worshipped, rank))
            return proto::ALREADY_DONE;
        worshipped.Add(rank);
        player.give(roll(player.server, setting("ARENA_WORSHIP_AWARD"), player.level()));
        reply.add_ruids(request.ruid());
        return 0;
    }
    return proto::NOT_FOUND; // no longer among the first
}

/// Claims one prize, or all that the player has reached.
int claimRank(Player& player, const msg::ArenaRankAwardsReq& request, msg::ArenaRankAwardsRes& reply)
{
    auto& own = stats(player);
    auto claimed = own.snapshot_awards();
    int64_t best = ownState(player).player().snapshot_rank();
    int error = proto::NOT_FOUND;
    for (auto& prize : tables().getTable<table::ArenaRankAward>()) {
        bool isMeant = !request.has_award_entry() || prize.entry() == request.award_entry();
        if (!isMeant)
            continue;
        if (vz::hasBit(claimed, prize.entry())) {
            error = proto::ALREADY_DONE;
        } else if (!best || best > prize.rank()) {
            error = proto::NOT_YET;
        } else {
            player.give(roll(player.server, prize.drop_id(), player.level()));
            claimed = vz::withBit(claimed, prize.entry());
        }
    }
    bool hasClaimed = claimed != own.snapshot_awards();
    if (!hasClaimed)
        return error;
    own.set_snapshot_awards(claimed);
    reply.set_snapshot_awards(claimed);
    return 0;
}

std::vector<PrizeBox> scorePrizes()
{
    std::vector<PrizeBox> boxes;
    for (double drop : tables().getVariable("ARENA_SCORE_AWARDS").numbers())
        boxes.push_back({ARENA_POINTS_PER_BOX * (std::ssize(boxes) + 1), static_cast<int64_t>(drop)});
    return boxes;
}

/// Opens one box of the day's points, or all that have been reached. If there is none, the reply names no box, and the
/// client tells the player so.
int claimScore(Player& player, const msg::ArenaScoreAwardsReq& request, msg::ArenaScoreAwardsRes& reply)
{
    auto& own = stats(player);
    auto boxes = scorePrizes();
    int64_t opened = own.score_awards(); // `openPrizeBox` adds each box that it opens
    for (int64_t index = 0; index < std::ssize(boxes); index++) {
        bool isMeant = request.get_all() || index == request.index();
        if (isMeant && openPrizeBox(player, boxes, own.score(), index + 1, opened) == proto::OK)
            reply.add_index_list(index);
    }
    own.set_score_awards(opened);
    return 0;
}

/// What a row of the ranking says about a player, in the order in which the client expects it.
Items rankingColumns(Player& who)
{
    constexpr int64_t NO_ROBOT = 0;
    auto& info = who.info();
    return items(info.district(), info.id(), info.nickname(), info.avatar(), info.frame(), guildNameOf(who),
                 info.ability(), info.level(), NO_ROBOT);
}

/// The first thirty ranks, and the player's own.
int queryRanking(Player& player, const msg::ArenaLadderReq&, msg::ArenaLadderRes& reply)
{
    constexpr int64_t LAST_SHOWN = 30;
    auto& ladder = *reply.mutable_ladder();
    for (int64_t rank = 1; (rank = firstOccupiedRank(player.server, rank, LAST_SHOWN)); rank++)
        if (auto who = playerAtRank(player.server, rank)) // whoever was deleted still occupies a rank
            add(*ladder.add_records(), rank, rankingColumns(*who));
    if (int64_t rank = rankOf(player)) // the client knows the other columns of its own player
        add(*ladder.mutable_my_record(), rank, items(guildNameOf(player), player.info().ability()));
    return 0;
}

int queryFriendsWithPrizes(Player& player, const msg::ArenaQueryRankAwardsReq&, msg::ArenaQueryRankAwardsRes& reply)
{
    std::vector<std::shared_ptr<Player>> friends;
    for (auto [id, known] : sortedByKey(player.state.get<save::Friends>().people()))
        if (auto who = relationOf(player, id) == Relation::Friend ? player.server.player(id) : nullptr)
            friends.push_back(who);
    for (auto& prize : tables().getTable<table::ArenaRankAward>()) {
        auto& shown = *reply.add_items();
        for (auto& who : friends) {
            int64_t best = ownState(*who).player().snapshot_rank();
            if (!best || best > prize.rank())
                continue;
            shown.set_friend_count(shown.friend_count() + 1);
            // The screen shows how many friends they are, and names one: the last of them.
            shown.set_friend_name(who->info().nickname());
            shown.set_friend_avatar(who->info().avatar());
            shown.set_friend_frame(who->info().frame());
        }
    }
    return 0;
}

/// Mails a prize for each night since the player's last day. This runs before anything about the player changes, so he
/// had his present rank in all those nights.
void mailRankPrizes(Player& player)
{
    constexpr int64_t MAIL = 20;
    int64_t rank = rankOf(player), today = vz::startOfDay(player.server.now());
    int64_t drop = rank ? dropOfRank(tables().getVariable("ARENA_DAILY_AWARDS").pairs(), rank) : 0;
    if (!drop)
        return;
    int64_t firstUnpaid = dayAfter(lastDayOf(player), 1);
    int64_t oldestKept = dayAfter(today, 1 - Mail::PRIZE_MAIL_DAYS);
    for (int64_t night = std::max(firstUnpaid, oldestKept); night <= today; night = dayAfter(night, 1))
        if (markPaid(player, MAIL, night)) // false if a clock that was ahead has brought this night before
            sendMail(player, {.entry = MAIL,
                              .arguments = {std::to_string(rank)},
                              .prizes = roll(player.server, drop, player.level()),
                              .written = night});
}

void beginDay(Player& player)
{
    auto& own = stats(player);
    int64_t opened = own.score_awards();
    mailUnclaimed(player, FUNCTION_ARENA, takeUnopenedBoxes(player, scorePrizes(), own.score(), opened));
    own.set_rest_fight_times(setting("ARENA_FREE_FIGHT_TIMES"));
    own.set_fight_times(0);
    own.set_buy_fight_times(0);
    own.set_refresh_times(0);
    own.set_score(0);
    own.set_score_awards(0);
    player.state.change<save::Worships>().clear_ranks();
}

/// The red dot is on as long as challenges or prizes for points are left.
void updateRedDots(Player& player)
{
    auto& own = player.state.get<msg::ArenaEnterRes>().player_stats();
    bool hasPrize = hasUnopenedBox(scorePrizes(), own.score(), own.score_awards());
    setRedDot(player.state, proto::RED_ARENA, own.rest_fight_times() > 0 || hasPrize);
}

Feature feature(FUNCTION_ARENA, [] {
    on<msg::ArenaEnterReq>(enter);
    on<msg::ArenaRefreshReq>(refreshOpponents);
    on<msg::ArenaBuyTimesReq>(buyFights);
    on<msg::ArenaFightReq>(fight);
    on<msg::ArenaCleanReq>(sweep);
    on<msg::ArenaReportReq>(queryReports);
    on<msg::ArenaWorshipReq>(worship);
    on<msg::ArenaRankAwardsReq>(claimRank);
    on<msg::ArenaScoreAwardsReq>(claimScore);
    on<msg::ArenaQueryRankAwardsReq>(queryFriendsWithPrizes);
    on<msg::ArenaLadderReq>(queryRanking);
    at(Moment::NewDay, mailRankPrizes);
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
});

}

int64_t idAtRank(Server& server, int64_t rank)
{
    auto& ranks = ranksAround(server, rank);
    auto found = ranks.find(rank);
    return found == ranks.end() ? 0 : found->second;
}

void renewOpponents(Player& player, msg::ArenaOppoChangeNotify& notice)
{
    notice.Clear();
    showOpponents(player, notice);
}

void setIdAtRank(Server& server, int64_t rank, int64_t player)
{
    (*server.state.change<save::Arena>(rank / PART).mutable_ranks())[rank] = player;
    if (rank > server.state.get<save::Arena>().last())
        server.state.change<save::Arena>().set_last(rank);
}

}
