#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/tasks.h"
#include "app/rules/prize.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/recruit.pb.h"
#include "save/luck.pb.h"
#include "save/save.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/access.h"
#include "server/changes.h"
#include "server/chat.h"
#include "server/keepNewest.h"
#include "server/mail.h"
#include "server/paid.h"
#include "server/prizeboxes.h"
#include "server/rankings.h"
#include "server/season.h"
#include "server/tasks.h"
#include "table/recruit.pb.h"
#include "vz/Date.h"
#include "vz/Json.h"

namespace server {

namespace {

constexpr int64_t ACTIVITY_IS_OVER = 81; // mail

enum Kind { HERO, CRYSTAL, ALL_SERVERS };
constexpr int64_t FUNCTIONS[] = {FUNCTION_LIMIT_HERO, FUNCTION_LIMIT_DRAGON_CRYSTAL, FUNCTION_LIMIT_TIME_GOD};

/// The present round of a draw.
Season seasonFor(const Server& server, Kind kind)
{
    constexpr int SEASONS[] = {activity_type::AC_SHENJIANG, activity_type::AC_LONGJING, GLOBAL_DRAW};
    return seasonOf(server, SEASONS[kind]);
}

/// The main prize of a round, and the drops in which it is.
struct Draw
{
    int64_t id = 0, entry = 0, category = TYPE_HERO;
    int64_t dropForOne = 0, dropForTen = 0, guaranteedAfter = 0;

    bool isMainPrize(const msg::ClientPrizeEntry& prize) const
    {
        return prize.category() == category && prize.refer() == entry;
    }
    bool isMainPrize(const msg::TimedSummonRecord& won) const
    {
        return won.entry_category() == category && won.entry() == entry;
    }
};

/// Each round has the next main prize of its table.
Draw drawOf(Player& player, Kind kind)
{
    std::vector<Draw> draws;
    if (kind == ALL_SERVERS)
        for (auto& row : tables().getTable<table::GlobalTimedHeroInfo>())
            draws.push_back({.entry = row.hero_entry(),
                             .dropForOne = row.single_drop(),
                             .dropForTen = row.mult_drop(),
                             .guaranteedAfter = row.min_times()});
    else
        for (auto& row : tables().getTable<table::TimedHeroInfo>())
            if (row.typ() == kind)
                draws.push_back({.id = row.id(),
                                 .entry = row.hero_entry(),
                                 .category = row.hero_entry_category(),
                                 .dropForOne = row.single_drop(),
                                 .dropForTen = row.mult_drop(),
                                 .guaranteedAfter = row.min_times()});
    auto round = static_cast<size_t>(seasonFor(player.server, kind).round);
    return draws.empty() ? Draw() : draws[round % draws.size()];
}

/// Cleared when a new round begins.
save::TimedDraw& recordOf(Player& player, Kind kind)
{
    auto& record = (*player.state.change<save::TimedDraws>().mutable_kinds())[kind];
    int64_t from = seasonFor(player.server, kind).from;
    if (record.round() != from) {
        record.Clear();
        record.set_round(from);
    }
    return record;
}

int64_t pointsOf(const save::TimedDraw& record)
{
    constexpr int64_t EACH_DRAW = 10;
    return record.draws() * EACH_DRAW;
}

// --- the ranking. A round is known by the second that began it.

/// The player's points in a round of one kind of draw. The kind is a template argument, because a `Measure` calls plain
/// functions, which can't get it in another way.
template<Kind KIND>
int64_t pointsIn(Player& who, int64_t round)
{
    auto& kinds = who.state.get<save::TimedDraws>().kinds();
    auto record = kinds.find(KIND);
    return record != kinds.end() && record->second.round() == round ? pointsOf(record->second) : 0;
}

template<Kind KIND>
int64_t roundNow(const Server& server)
{
    auto season = seasonFor(server, KIND);
    return season.isOpen(server.now()) ? season.from : 0;
}

/// By kind.
const Measure RANKED[] = {{"draws for a hero", pointsIn<HERO>, roundNow<HERO>},
                          {"draws for a crystal", pointsIn<CRYSTAL>, roundNow<CRYSTAL>},
                          {"draws of all servers", pointsIn<ALL_SERVERS>, roundNow<ALL_SERVERS>}};

/// Ranks up to `last` get a prize if they have at least `leastPoints`.
struct RankPrize
{
    int64_t last, leastPoints, drop;
};

std::vector<RankPrize> rankPrizes()
{
    std::vector<RankPrize> prizes;
    for (auto& row : tables().getVariable("TIMED_DRAW_RANKS").pairs())
        prizes.push_back({.last = static_cast<int64_t>(row.at(0)),
                          .leastPoints = static_cast<int64_t>(row.at(1)),
                          .drop = static_cast<int64_t>(row.at(2))});
    return prizes;
}

// --- what the screens show

bool isOpen(Player& player, Kind kind)
{
    return seasonFor(player.server, kind).isOpen(player.server.now());
}

msg::TimedHeroStats statsOf(Player& player, Kind kind)
{
    auto& record = recordOf(player, kind);
    msg::TimedHeroStats stats;
    stats.set_points(pointsOf(record));
    stats.set_free_used(record.free_used());
    stats.set_box_stats(record.boxes());
    return stats;
}

msg::TimedHeroLadder ladderOf(Server& server, Kind kind)
{
    constexpr size_t SHOWN = 50;
    msg::TimedHeroLadder ladder;
    for (auto& [who, points] : best(server, {RANKED[kind], seasonFor(server, kind).from}, SHOWN)) {
        auto& row = *ladder.add_records();
        row.set_nickname(who->info().nickname());
        row.set_points(points);
    }
    return ladder;
}

/// The main prize of this round, and the prizes for ranks and points. Their drops have no chance in them, so players
/// get just what is shown.
template<class Detail>
void describe(Player& player, Kind kind, Detail& detail)
{
    auto season = seasonFor(player.server, kind);
    detail.set_hero_entry(drawOf(player, kind).entry);
    detail.set_start_time(season.from);
    detail.set_end_time(season.to);
    auto ranks = vz::Json::array();
    for (auto& [last, leastPoints, drop] : rankPrizes()) {
        ranks.push_back({last, leastPoints});
        *detail.add_rank_prizes()->mutable_prize() = roll(player.server, drop, player.level());
    }
    detail.set_rank_req(ranks.dump());
    for (auto& box : prizeBoxesOf("TIMED_DRAW_BOXES")) {
        detail.add_box_points(box.points);
        *detail.add_point_prizes()->mutable_prize() = roll(player.server, box.drop, player.level());
    }
}

/// In diamonds.
int64_t priceOf(Kind kind, bool ten)
{
    if (kind == ALL_SERVERS)
        return setting(ten ? "GLOBAL_ACTIVITY_TIMED_HERO_GACHA_COST_TEN" : "GLOBAL_ACTIVITY_TIMED_HERO_GACHA_COST");
    auto prices = ten ? "ACTIVITY_TIMED_HERO_GACHA_COST_TEN" : "ACTIVITY_TIMED_HERO_GACHA_COST";
    for (auto& pair : tables().getVariable(prices).pairs()) // of a kind and its price
        if (pair.size() == 2 && pair[0] == static_cast<int>(kind))
            return static_cast<int64_t>(pair[1]);
    return 0;
}

// --- drawing

/// Shows everybody who has drawn the main prize. To be called after giving the prizes.
void recordMainPrizes(Player& player, Kind kind, const Prizes& prizes)
{
    constexpr int KEPT = 30;
    auto draw = drawOf(player, kind);
    auto& all = player.server.state.change<save::DrawRecords>();
    msg::TimedSummonNotify news;
    news.set_typ(kind);
    for (auto& prize : prizes) {
        if (!draw.isMainPrize(prize))
            continue;
        auto& record = *news.add_record();
        record.set_id(player.server.newId());
        record.set_nick_name(player.info().nickname());
        record.set_entry(prize.refer());
        record.set_entry_category(prize.category());
        record.set_number(prize.amount());
        auto& kept = *(*all.mutable_kinds())[kind].mutable_records();
        *kept.Add() = record.SerializeAsString();
        keepNewest(kept, KEPT);
        if (auto hero = prize.category() == TYPE_HERO ? player.hero(prize.refer()) : nullptr)
            announceHero(player, NOTICE_ENTRY_GET_HERO, *hero);
    }
    if (!news.record().empty() && kind != ALL_SERVERS) // whose screen has no list of them
        for (auto& other : player.server.onlinePlayers())
            other->send(news);
}

bool isOfRunningRound(const Server& server, const save::Luck::Find& find)
{
    auto season = seasonFor(server, static_cast<Kind>(find.kind()));
    return season.isOpen(server.now()) && find.round() == season.from;
}

/// Lists the players who needed the fewest draws for the main prize.
void recordLuckyDraw(Player& player, Kind kind, const Draw& draw, int64_t draws)
{
    constexpr int KEPT = 30;
    auto& finds = *player.server.state.change<save::Luck>().mutable_finds();
    auto isOver = [&](auto& find) { return !isOfRunningRound(player.server, find); };
    finds.erase(std::remove_if(finds.begin(), finds.end(), isOver), finds.end());
    auto& find = *finds.Add();
    find.set_kind(kind);
    find.set_round(recordOf(player, kind).round());
    auto& row = *find.mutable_row();
    row.set_id(player.server.newId());
    row.set_nickname(player.info().nickname());
    row.set_draws(draws);
    row.set_category(draw.category);
    row.set_entry(draw.entry);
    std::ranges::stable_sort(finds, {}, [](auto& each) { return each.row().draws(); });
    if (finds.size() > KEPT)
        finds.RemoveLast();
}

/// What a single draw gives: by chance, or the main prize if the player has waited for it long enough.
Prizes drawOnce(Player& player, const Draw& draw, int64_t drop, int64_t drawsSinceMainPrize)
{
    bool isGuaranteed = draw.guaranteedAfter > 0 && drawsSinceMainPrize >= draw.guaranteedAfter;
    if (!isGuaranteed)
        return roll(player.server, drop, player.level());
    Prizes prizes;
    *prizes.Add() = makePrize(draw.entry, 1, draw.category);
    return prizes;
}

/// Draws `count` times, and notes who needed few draws for the main prize.
Prizes drawPrizes(Player& player, Kind kind, int64_t count)
{
    auto wanted = drawOf(player, kind);
    auto& record = recordOf(player, kind);
    int64_t drop = count > 1 ? wanted.dropForTen : wanted.dropForOne;
    Prizes prizes;
    for (int64_t n = 0; n < count; n++) {
        record.set_draws(record.draws() + 1);
        record.set_since(record.since() + 1); // draws since the last main prize
        auto won = drawOnce(player, wanted, drop, record.since());
        prizes.MergeFrom(won);
        if (std::ranges::none_of(won, [&](auto& prize) { return wanted.isMainPrize(prize); }))
            continue;
        if (kind != ALL_SERVERS) // the screen of that draw has no list of lucky players
            recordLuckyDraw(player, kind, wanted, record.since());
        record.set_since(0);
    }
    return prizes;
}

/// Draws once or ten times. One single draw a day is free.
int draw(Player& player, Kind kind, bool ten, Prizes* prizes)
{
    if (!isOpen(player, kind))
        return proto::NOT_HERE;
    if (!hasLevelFor(player, FUNCTIONS[kind]))
        return proto::LEVEL_TOO_LOW;
    auto wanted = drawOf(player, kind);
    auto& record = recordOf(player, kind);
    int64_t price = priceOf(kind, ten);
    if (!wanted.dropForOne || price <= 0)
        return proto::NOT_HERE;
    if (!ten && record.free_used() == 0)
        record.set_free_used(1);
    else if (!player.pay({{ITEM_DIAMOND_ENTRY, price}}))
        return proto::NOT_ENOUGH;
    int64_t times = ten ? 10 : 1;
    *prizes = drawPrizes(player, kind, times);
    player.give(*prizes);
    if (kind != CRYSTAL) // the others recruit heroes
        count(player, TASK_RECRUIT, times);
    recordMainPrizes(player, kind, *prizes);
    return 0;
}

/// Bots only draw to appear in the ranking and in the lists of winners. They don't get the prizes.
int drawAsBot(Player& bot)
{
    for (auto kind : {HERO, CRYSTAL, ALL_SERVERS}) {
        if (!isOpen(bot, kind) || !drawOf(bot, kind).dropForOne)
            continue;
        bool ten = bot.server.botRandom.between(1, 3) == 1;
        recordMainPrizes(bot, kind, drawPrizes(bot, kind, ten ? 10 : 1));
    }
    return 0;
}
const BotRoutine tryingLuck({.name = "timed draws", .from = 12, .every = 10 * MINUTE, .act = drawAsBot, .atMost = 144});

/// Opens a box for points, counted from 0.
int claim(Player& player, Kind kind, int64_t box)
{
    auto& record = recordOf(player, kind);
    int64_t opened = record.boxes(); // gets a mark for the box that is opened now
    int error = openPrizeBox(player, prizeBoxesOf("TIMED_DRAW_BOXES"), pointsOf(record), box + 1, opened);
    record.set_boxes(opened);
    return error;
}

// --- on this server: a hero or a crystal

Kind kindOf(int64_t type)
{
    return type == CRYSTAL ? CRYSTAL : HERO;
}

int query(Player& player, const msg::TimedHeroQueryReq& request, msg::TimedHeroQueryRes& reply)
{
    auto kind = kindOf(request.typ());
    auto wanted = drawOf(player, kind);
    reply.set_typ(kind);
    describe(player, kind, *reply.mutable_detail());
    reply.mutable_detail()->set_timed_hero_info_id(wanted.id);
    reply.mutable_detail()->set_hero_entry_category(wanted.category);
    *reply.mutable_stats() = statsOf(player, kind);
    *reply.mutable_ladder() = ladderOf(player.server, kind);
    auto& all = player.server.state.get<save::DrawRecords>().kinds();
    auto ofKind = all.find(kind);
    if (ofKind == all.end()) // nobody has drawn a main prize yet
        return 0;
    // The records of earlier rounds are about another hero.
    for (auto& kept : ofKind->second.records())
        if (msg::TimedSummonRecord record; record.ParseFromString(kept) && wanted.isMainPrize(record))
            *reply.add_record() = record;
    return 0;
}

int drawLocal(Player& player, const msg::TimedHeroGachaReq& request, msg::TimedHeroGachaRes& reply)
{
    auto kind = kindOf(request.typ());
    if (int error = draw(player, kind, request.ten(), reply.mutable_prizes()))
        return error;
    reply.set_typ(kind);
    reply.set_points(statsOf(player, kind).points());
    reply.set_free_used(statsOf(player, kind).free_used());
    msg::TimedHeroLadderNotify places;
    *places.mutable_ladder() = ladderOf(player.server, kind).records();
    player.send(places);
    return 0;
}

int queryLuckiest(Player& player, const msg::TimedHeroLuckyLadderReq&, msg::TimedHeroLuckyLadderRes& reply)
{
    for (auto& find : player.server.state.get<save::Luck>().finds())
        if (isOfRunningRound(player.server, find))
            *reply.add_rows() = find.row();
    reply.set_praised(player.state.get<save::Praise>().day() == vz::startOfDay(player.server.now()));
    return 0;
}

/// Once a day a player can praise somebody's luck, and gets a prize for it.
int praise(Player& player, const msg::TimedHeroLuckyPraiseReq& request, msg::TimedHeroLuckyPraiseRes& reply)
{
    auto& finds = *player.server.state.change<save::Luck>().mutable_finds();
    auto find = std::ranges::find(finds, request.id(), [](auto& each) { return each.row().id(); });
    if (find == finds.end())
        return proto::NOT_FOUND;
    int64_t today = vz::startOfDay(player.server.now());
    auto& last = player.state.change<save::Praise>();
    if (last.day() == today)
        return proto::ALREADY_DONE;
    last.set_day(today);
    find->mutable_row()->set_praises(find->row().praises() + 1);
    player.give(roll(player.server, setting("ACTIVITY_TIMED_HERO_PRAISE"), player.level()));
    reply.set_id(request.id());
    reply.set_praises(find->row().praises());
    return 0;
}

int claimLocal(Player& player, const msg::TimedHeroPointAwardReq& request, msg::TimedHeroPointAwardRes& reply)
{
    auto kind = kindOf(request.typ());
    if (int error = claim(player, kind, request.idx()))
        return error;
    reply.set_typ(kind);
    reply.set_box_stats(recordOf(player, kind).boxes());
    return 0;
}

// --- for all servers

int queryGlobal(Player& player, const msg::GlobalTimedHeroQueryReq&, msg::GlobalTimedHeroQueryRes& reply)
{
    auto& detail = *reply.mutable_detail();
    describe(player, ALL_SERVERS, detail);
    detail.set_end_time_show(seasonFor(player.server, ALL_SERVERS).shown); // the ranking stays a while after the draws
    *reply.mutable_stats() = statsOf(player, ALL_SERVERS);
    *reply.mutable_ladder() = ladderOf(player.server, ALL_SERVERS);
    return 0;
}

/// Names the servers whose players draw together: only this one.
int queryServers(Player& player, const msg::GlobalTimedHeroQueryServersReq&, msg::GlobalTimedHeroQueryServersRes& reply)
{
    reply.add_items()->set_server_name(player.server.options().name);
    return 0;
}

int queryGlobalRanking(Player& player, const msg::GlobalTimedHeroQueryLadderReq&,
                       msg::GlobalTimedHeroQueryLadderRes& reply)
{
    *reply.mutable_ladder() = ladderOf(player.server, ALL_SERVERS);
    return 0;
}

int drawGlobal(Player& player, const msg::GlobalTimedHeroGachaReq& request, msg::GlobalTimedHeroGachaRes& reply)
{
    if (int error = draw(player, ALL_SERVERS, request.ten(), reply.mutable_prizes()))
        return error;
    *reply.mutable_stats() = statsOf(player, ALL_SERVERS);
    *reply.mutable_ladder() = ladderOf(player.server, ALL_SERVERS);
    return 0;
}

int claimGlobal(Player& player, const msg::GlobalTimedHeroPointAwardReq& request,
                msg::GlobalTimedHeroPointAwardRes& reply)
{
    if (int error = claim(player, ALL_SERVERS, request.idx()))
        return error;
    reply.set_box_stats(recordOf(player, ALL_SERVERS).boxes());
    return 0;
}

/// Sends a player the prize for the rank in a round, if there is one.
void sendRankPrize(Player& player, Kind kind, const save::TimedDraw& record)
{
    int64_t rank = rankOf(player, {RANKED[kind], record.round()});
    auto prizes = rankPrizes();
    auto own = std::ranges::find_if(
        prizes, [&](auto& prize) { return rank <= prize.last && pointsOf(record) >= prize.leastPoints; });
    if (!rank || own == prizes.end())
        return;
    // The round is enough to tell what was paid: no two kinds begin on the same day.
    if (markPaid(player, ACTIVITY_IS_OVER, record.round()))
        sendMail(player, {.entry = ACTIVITY_IS_OVER,
                          .arguments = {functionName(FUNCTIONS[kind])},
                          .prizes = roll(player.server, own->drop, player.level())});
}

/// When a round is over, sends the prize for the player's rank and all boxes that weren't opened, by mail; also to
/// players who come back much later.
void endRound(Player& player, Kind kind)
{
    auto& record = (*player.state.change<save::TimedDraws>().mutable_kinds())[kind]; // may be of an earlier round
    auto season = seasonFor(player.server, kind);
    bool isRunning = record.round() == season.from && player.server.now() <= season.to;
    if (!record.draws() || record.is_ranked() || isRunning)
        return;
    record.set_is_ranked(true);
    int64_t opened = record.boxes(); // gets a mark for each box that is opened now
    auto left = takeUnopenedBoxes(player, prizeBoxesOf("TIMED_DRAW_BOXES"), pointsOf(record), opened);
    record.set_boxes(opened);
    mailUnclaimed(player, FUNCTIONS[kind], std::move(left));
    sendRankPrize(player, kind, record);
}

void beginDay(Player& player)
{
    for (auto kind : {HERO, CRYSTAL, ALL_SERVERS}) {
        endRound(player, kind);
        recordOf(player, kind).set_free_used(0);
    }
}

/// Whether the player can still use the day's free draw. This is asked after every request, so it only reads the
/// record: `recordOf` would copy it for a change.
bool hasFreeDraw(Player& player, Kind kind)
{
    auto& records = player.state.get<save::TimedDraws>().kinds();
    auto record = records.find(kind);
    bool isOfThisRound = record != records.end() && record->second.round() == seasonFor(player.server, kind).from;
    return isOpen(player, kind) && (!isOfThisRound || record->second.free_used() == 0);
}

void updateRedDots(Player& player)
{
    setRedDot(player.state, proto::ACTIVITY_TIMED_HERO, hasFreeDraw(player, HERO));
    setRedDot(player.state, proto::ACTIVITY_TIMED_DRAGON_CRYSRAL, hasFreeDraw(player, CRYSTAL));
    // In spite of its name, this dot belongs to the draw of all servers only.
    setRedDot(player.state, proto::RED_ACTIVITY, hasFreeDraw(player, ALL_SERVERS));
}

Feature feature({FUNCTION_LIMIT_HERO, FUNCTION_LIMIT_DRAGON_CRYSTAL}, [] {
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on<msg::TimedHeroLuckyLadderReq>(queryLuckiest);
    on<msg::TimedHeroLuckyPraiseReq>(praise);
    on<msg::GlobalTimedHeroQueryServersReq>(queryServers);
    on<msg::GlobalTimedHeroQueryLadderReq>(queryGlobalRanking);
    on<msg::TimedHeroQueryReq>(query);
    on<msg::TimedHeroGachaReq>(drawLocal);
    on<msg::TimedHeroPointAwardReq>(claimLocal);
    on<msg::GlobalTimedHeroQueryReq>(queryGlobal);
});
Feature guestDraws(FUNCTION_LIMIT_TIME_GOD, [] {
    on<msg::GlobalTimedHeroGachaReq>(drawGlobal);
    on<msg::GlobalTimedHeroPointAwardReq>(claimGlobal);
});

}

}
