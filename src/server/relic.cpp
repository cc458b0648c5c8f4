#include "app/rules/relic.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/tasks.h"
#include "app/rules/equipment.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/artifact.pb.h"
#include "message/relic.pb.h"
#include "save/relic.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/chat.h"
#include "server/fights.h"
#include "server/mail.h"
#include "server/playerSearch.h"
#include "server/refusals.h"
#include "server/sortedByKey.h"
#include "server/tasks.h"
#include "server/timeFields.h"
#include "table/contests.pb.h"
#include "table/equipment.pb.h"
#include "vz/Date.h"
#include "vz/ranges.h"

// Relics are put together from pieces, which are items in a player's bag. Players look for pieces, or rob others of
// theirs.

namespace server {

namespace {

using Relic = table::ArtifactInfo;

constexpr int64_t ATTEMPT_DROP = 442001; // the drop that every attempt brings
constexpr int64_t NOT_MULTIPLIED = 1;    // how often the prizes of an attempt count
enum RelicTask : int64_t { ATTEMPTS = 1, DEFENCES, PIECES, COMPOSED };

auto& ownState(Player& player)
{
    return player.state.change<save::Relics>();
}

/// The relic that needs this piece; null if the item isn't a piece.
const Relic* relicOf(int64_t piece)
{
    for (auto& relic : tables().getTable<Relic>())
        if (piece > 0 && std::ranges::count(relic.item(), piece)) // relics with few pieces list zeros after them
            return &relic;
    return nullptr;
}

int64_t piecesHeld(Player& player, const Relic& relic)
{
    return std::ranges::count_if(relic.item(), [&](int64_t piece) { return piece > 0 && player.amount(piece) > 0; });
}

/// The same relic in a better quality: the lowest one above this that exists. Null if there is none.
const Relic* betterThan(const Relic& relic)
{
    // All qualities of a relic have the same catalog. Relics with only one quality have 0.
    if (!relic.catalog())
        return nullptr;
    const Relic* next = nullptr;
    for (auto& other : tables().getTable<Relic>()) {
        bool isBetter = other.catalog() == relic.catalog() && other.quality() > relic.quality();
        if (isBetter && (!next || other.quality() < next->quality()))
            next = &other;
    }
    return next;
}

void advanceTask(Player& player, int64_t kind, int64_t by = 1)
{
    for (auto& task : *ownState(player).mutable_tasks())
        if (task.entry() == kind)
            task.set_progress(task.progress() + by);
}

// --- looking for pieces

/// What an attempt costs. Each point also gives experience.
int64_t vitalityPerAttempt()
{
    return setting("ARTIFACT_FIGHT_POWER_COST");
}

/// For the player's tasks.
void countAttempt(Player& player)
{
    count(player, TASK_ROB_HOLY);
    advanceTask(player, ATTEMPTS);
}

/// Succeeds by chance, and for certain at the attempt `atLatest`.
bool rollWithGuarantee(Player& player, double rate, int64_t atLatest, int64_t& inVain)
{
    if (++inVain < atLatest && player.server.random.real() >= rate)
        return false;
    inVain = 0;
    return true;
}

void addPiece(Player& player, int64_t piece)
{
    player.add(piece, 1);
    advanceTask(player, PIECES);
}

/// Each attempt brings experience, a prize, and sometimes the first piece of a better relic of the same kind.
void giveAttemptPrizes(Player& player, const Relic& relic, Prizes& prizes)
{
    constexpr int64_t ONE_IN = 10;
    player.addExperience(setting("POWER_EXP_RATE") * vitalityPerAttempt());
    auto fallen = roll(player.server, ATTEMPT_DROP, player.level());
    player.give(fallen);
    prizes.MergeFrom(fallen);
    auto better = betterThan(relic);
    if (!better || piecesHeld(player, *better) > 0 || player.server.random.between(1, ONE_IN) > 1)
        return;
    // A relic has as many pieces as its quality.
    auto piece = better->item(static_cast<int>(player.server.random.between(0, better->quality() - 1)));
    if (piece <= 0)
        return;
    player.give(TYPE_ITEM, piece, 1, &prizes);
    advanceTask(player, PIECES);
}

/// The relic of a piece that the player may look for now.
const Relic* searchableRelic(Player& player, int64_t piece)
{
    auto relic = relicOf(piece);
    return relic && piecesHeld(player, *relic) >= relic->need_piece() ? relic : nullptr;
}

bool payAttempt(Player& player)
{
    return player.pay({{ITEM_VITALITY_ENTRY, vitalityPerAttempt()}});
}

/// One attempt to find a piece. False when it isn't found.
bool searchPiece(Player& player, const Relic& relic, int64_t piece, Prizes& prizes)
{
    countAttempt(player);
    bool isThere = rollWithGuarantee(player, relic.explore_rate(), relic.explore_must_times(),
                                     (*ownState(player).mutable_explored())[piece]);
    if (isThere)
        addPiece(player, piece);
    giveAttemptPrizes(player, relic, prizes);
    return isThere;
}

int explore(Player& player, const msg::RelicExploreReq& request, msg::RelicExploreRes& reply)
{
    auto relic = searchableRelic(player, request.piece_entry());
    if (!relic)
        return proto::NOT_FOUND;
    if (!payAttempt(player))
        return proto::NOT_ENOUGH;
    reply.set_cri(NOT_MULTIPLIED);
    reply.set_is_drop(searchPiece(player, *relic, request.piece_entry(), *reply.mutable_prize()));
    return 0;
}

/// Looks for a piece several times, until it is there or vitality runs out.
int exploreRepeatedly(Player& player, const msg::RelicExploreMultiReq& request, msg::RelicExploreMultiRes& reply)
{
    constexpr int MAXIMUM = 5;
    auto relic = searchableRelic(player, request.piece_entry());
    if (!relic)
        return proto::NOT_FOUND;
    while (reply.prizes_size() < MAXIMUM && !reply.is_drop() && payAttempt(player)) {
        reply.add_cri_list(NOT_MULTIPLIED);
        reply.set_is_drop(
            searchPiece(player, *relic, request.piece_entry(), *reply.add_prizes()->mutable_prize_entry()));
    }
    return reply.prizes().empty() ? proto::NOT_ENOUGH : 0;
}

// --- robbing others

bool isProtected(Player& player)
{
    return player.stats().relic_avoid_time() > player.server.now();
}

/// Nobody loses more than a few pieces a day.
bool isSafe(Player& player)
{
    constexpr int64_t MAX_PER_DAY = 3;
    return isProtected(player) || ownState(player).lost() >= MAX_PER_DAY;
}

/// Whether others can take the piece. Some relics can only be looked for with a piece in hand, so players keep the last
/// one. Bots get new pieces every day.
bool canLose(Player& player, int64_t piece)
{
    auto relic = relicOf(piece);
    int64_t amount = relic ? player.amount(piece) : 0;
    return amount > 1 || (amount > 0 && (isBot(player) || piecesHeld(player, *relic) > relic->need_piece()));
}

msg::RelicEnemy describeEnemy(Player& who)
{
    msg::RelicEnemy enemy;
    enemy.set_owner(who.info().id());
    enemy.set_name(who.info().nickname());
    enemy.set_ability(who.info().ability());
    enemy.set_model(who.info().avatar());
    return enemy;
}

/// The player or bot who has robbed this player of the piece; null if nobody has.
std::shared_ptr<Player> thiefOf(Player& player, int64_t piece)
{
    auto& thieves = ownState(player).thieves();
    auto known = thieves.find(piece);
    return known == thieves.end() ? nullptr : player.server.player(known->second);
}

/// Lists some players who can be robbed of a piece: if possible also whoever has robbed this player of it.
int queryHolders(Player& player, const msg::RelicRefreshReq& request, msg::RelicRefreshRes& reply)
{
    constexpr size_t SHOWN = 4;
    int64_t piece = request.piece_entry();
    if (!relicOf(piece))
        return proto::NOT_FOUND;
    auto canBeRobbed = [&](Player& who) { return canLose(who, piece) && !isSafe(who); };
    auto holders = player.server.bots.similarPlayers(player, SHOWN, canBeRobbed);
    auto thief = thiefOf(player, piece);
    if (thief && canBeRobbed(*thief) && !vz::contains(holders, thief)) {
        holders.resize(std::min(holders.size(), SHOWN - 1)); // leaves a place for the thief
        holders.push_back(thief);
    }
    std::ranges::sort(holders, {}, [](auto& who) { return who->info().ability(); });
    for (auto& who : holders)
        *reply.add_enemies() = describeEnemy(*who);
    player.state.change<msg::RelicRefreshRes>() = reply; // only these can be robbed
    return 0;
}

void notifyLoss(Player& player, Player& thief, int64_t piece)
{
    constexpr int64_t ROBBED = 149;
    sendMail(player, {.entry = ROBBED, .arguments = {std::to_string(piece), thief.info().nickname()}});
    msg::RelicRobNotify news;
    news.set_rob_player_name(thief.info().nickname());
    news.set_piece_entry(piece);
    player.send(news);
}

/// Takes the piece from the player, who remembers the thief. False if the player doesn't have it any more.
bool losePiece(Player& player, Player& thief, int64_t piece)
{
    if (!player.pay({{piece, 1}}))
        return false;
    auto& own = ownState(player);
    (*own.mutable_thieves())[piece] = thief.info().id();
    if (!isBot(player)) { // bots get new pieces every day, so they may lose any number
        own.set_lost(own.lost() + 1);
        notifyLoss(player, thief, piece);
    }
    return true;
}

/// One piece goes from one to the other, or none does.
bool transferPiece(Player& from, Player& to, int64_t piece)
{
    auto lose = [&] { return losePiece(from, to, piece) ? 0 : int{proto::NOT_ENOUGH}; };
    bool isGone = from.server.change(from, lose) == 0;
    if (isGone)
        addPiece(to, piece);
    return isGone;
}

void countDefence(Player& player)
{
    player.server.change(player, [&] { return advanceTask(player, DEFENCES), 0; });
}

/// Fights for the piece. Even a fight that is won brings it only by chance.
int fightForPiece(Player& player, Player& other, const Relic& relic, int64_t piece, msg::RelicRobRes& reply)
{
    auto fight = fightBetween(player, FIGHT_TYPE_RH, LINEUP_TYPE_MAIN, other, LINEUP_TYPE_MAIN);
    auto results = computeWithReport(player.server, fight);
    if (results.empty())
        return proto::FIGHT_REFUSED;
    countAttempt(player);
    reply.set_can_rob(true);
    reply.set_cri(NOT_MULTIPLIED);
    *reply.mutable_fight_result() = results[0];
    giveAttemptPrizes(player, relic, *reply.mutable_prize());
    bool isRobbed = isWon(fight, results) && rollWithGuarantee(player, relic.rob_rate(), relic.rob_must_times(),
                                                               (*ownState(player).mutable_robbed())[piece]);
    if (!isRobbed) {
        if (!isBot(other))
            countDefence(other);
        return 0;
    }
    reply.set_is_drop(transferPiece(other, player, piece));
    // Bots that were robbed take revenge later; players do so themselves.
    if (int64_t id = other.info().id(); isBot(other) && !vz::contains(ownState(player).victims(), id))
        ownState(player).add_victims(id);
    return 0;
}

/// Attacks another player who has the piece.
int rob(Player& player, const msg::RelicRobReq& request, msg::RelicRobRes& reply)
{
    int64_t piece = request.piece_entry();
    auto relic = searchableRelic(player, piece);
    bool isOffered =
        vz::contains(player.state.get<msg::RelicRefreshRes>().enemies(), request.id(), &msg::RelicEnemy::owner);
    auto other = isOffered ? player.server.player(request.id()) : nullptr;
    if (!relic || !other || !canLose(*other, piece))
        return PIECE_IS_GONE;
    player.changeStats().clear_relic_avoid_time(); // the attempt alone ends the player's own protection
    if (isSafe(*other))
        return 0; // `can_rob` stays false, so the client says that the other is protected
    return payAttempt(player) ? fightForPiece(player, *other, *relic, piece, reply) : int{proto::NOT_ENOUGH};
}

/// Buys protection from robbers, which adds to what is left of it.
int protect(Player& player, const msg::RelicAvoidReq& request, msg::RelicAvoidRes& reply)
{
    auto options = tables().getVariable("ARTIFACT_FIGHT_DEFENSE").pairs();
    if (request.index() < 0 || request.index() >= static_cast<int64_t>(options.size()))
        return proto::NOT_FOUND;
    enum Column { DIAMONDS, SECONDS, COLUMNS };
    auto& option = options[static_cast<size_t>(request.index())];
    if (option.size() < COLUMNS || !player.pay({{ITEM_DIAMOND_ENTRY, static_cast<int64_t>(option[DIAMONDS])}}))
        return proto::NOT_ENOUGH;
    int64_t from = std::max(player.server.now(), player.stats().relic_avoid_time());
    player.changeStats().set_relic_avoid_time(from + static_cast<int64_t>(option[SECONDS]));
    reply.set_end_time(player.stats().relic_avoid_time());
    return 0;
}

// --- composing relics

void announceRelic(Player& player, const Relic& relic)
{
    constexpr int64_t MIN_ANNOUNCED_QUALITY = 5;
    if (relic.quality() >= MIN_ANNOUNCED_QUALITY)
        announce(player.server, NOTICE_ARTIFACT_COMPOSE,
                 {player.info().nickname(), std::to_string(relic.name()), std::to_string(relic.quality())});
}

/// Uses up a relic of this kind that no hero wears and that was never improved. False when there is none.
bool consumeRelic(Player& player, int64_t entry)
{
    auto& all = *player.state.change<msg::QueryMyselfHeroRes>().mutable_artifacts();
    auto plain =
        std::ranges::find_if(all, [&](auto& artifact) { return artifact.entry() == entry && canFuse(artifact); });
    if (plain == all.end())
        return false;
    all.erase(plain);
    return true;
}

/// Uses up two relics of the same quality. The player gets the first one back, better by one quality.
int mergeRelics(Player& player, const Relic& relic, int64_t second)
{
    auto other = tables().getArtifactInfo(second);
    bool canMerge = other && other->quality() == relic.quality() && !isMaterial(relic) && !isMaterial(*other);
    auto better = resultOfMerging(relic); // null when there is none
    if (!canMerge || !better)
        return proto::NOT_FOUND;
    if (!consumeRelic(player, relic.entry()) || !consumeRelic(player, second))
        return proto::NOT_ENOUGH;
    player.give(TYPE_ARTIFACT, better->entry(), 1);
    announceRelic(player, *better);
    return 0;
}

/// Makes relics from their pieces, or one from two others.
int compose(Player& player, const msg::ArtifactComposeReq& request, msg::ArtifactComposeRes&)
{
    auto relic = tables().getArtifactInfo(request.entry());
    if (!relic || request.amount() < 1)
        return proto::NOT_FOUND;
    if (request.need_artifact_id())
        return mergeRelics(player, *relic, request.need_artifact_id());
    auto& artifacts = player.state.get<msg::QueryMyselfHeroRes>().artifacts();
    int64_t unequipped = std::ranges::count(artifacts, 0, &msg::ArtifactRecord::hero_entry);
    if (request.amount() > setting("ARTIFACT_NUM_LIMIT") - unequipped)
        return proto::LIMIT_REACHED;
    std::vector<Price> pieces;
    for (int64_t piece : relic->item())
        if (piece > 0)
            pieces.push_back({piece, request.amount()});
    if (pieces.empty() || !player.pay(pieces))
        return proto::NOT_ENOUGH;
    player.give(TYPE_ARTIFACT, relic->entry(), request.amount());
    advanceTask(player, COMPOSED, request.amount());
    announceRelic(player, *relic);
    return 0;
}

// --- tasks

int queryTasks(Player& player, const msg::RelicTaskQueryReq&, msg::RelicTaskQueryRes& reply)
{
    *reply.mutable_tasks() = ownState(player).tasks();
    return 0;
}

bool isDone(const msg::ClientRelicTask& task)
{
    auto row = tables().getRelicTask(task.entry(), task.index());
    return row && task.progress() >= row->progress();
}

int claimTask(Player& player, const msg::RelicTaskAwardReq& request, msg::RelicTaskAwardRes&)
{
    auto& tasks = *ownState(player).mutable_tasks();
    auto task = std::ranges::find(tasks, request.entry(), &msg::ClientRelicTask::entry);
    if (task == tasks.end())
        return proto::NOT_FOUND;
    if (task->index() != request.index()) // of its steps, from 1
        return proto::ALREADY_DONE;
    if (!isDone(*task))
        return proto::NOT_YET;
    player.give(roll(player.server, tables().getRelicTask(task->entry(), task->index())->drop(), player.level()));
    task->set_index(task->index() + 1);
    return 0;
}

/// Tasks go on from day to day. This adds those that the player doesn't have yet.
void addMissingTasks(save::Relics& own)
{
    for (int64_t kind : {ATTEMPTS, DEFENCES, PIECES, COMPOSED})
        if (!vz::contains(own.tasks(), kind, &msg::ClientRelicTask::entry)) {
            auto& task = *own.add_tasks();
            task.set_entry(kind);
            task.set_index(1);
        }
}

void beginDay(Player& player)
{
    ownState(player).set_lost(0);
    addMissingTasks(ownState(player));
}

void updateRedDots(Player& player)
{
    setRedDot(player.state, proto::RED_RELIC, std::ranges::any_of(player.state.get<save::Relics>().tasks(), isDone));
}

// --- bots

/// Gives a bot some pieces for the day, so that there is something to rob. Some have protection.
void givePieces(Player& bot)
{
    constexpr size_t MAX_PIECES = 8;
    constexpr int64_t ONE_IN = 10, PROTECTION = 12 * HOUR;
    std::vector<int64_t> pieces;
    size_t carried = 0;
    for (auto& relic : tables().getTable<Relic>())
        for (int64_t piece : relic.item())
            if (piece > 0) {
                pieces.push_back(piece);
                carried += bot.amount(piece) > 0;
            }
    // With random numbers of its own: a bot's day can begin during any request, and mustn't change what others draw
    // then.
    vz::Random luck(static_cast<uint64_t>(bot.info().id() * bot.server.now()));
    for (; carried < MAX_PIECES && !pieces.empty(); carried++)
        bot.add(luck.oneOf(pieces), 1);
    if (luck.between(1, ONE_IN) == 1)
        bot.changeStats().set_relic_avoid_time(bot.server.now() + PROTECTION);
}

/// A piece that the player once took from this bot, or else any. 0 if the player has none.
int64_t pieceToTake(Player& bot, Player& player)
{
    for (auto [piece, robber] : sortedByKey(ownState(bot).thieves())) // who last robbed the bot, by piece
        if (robber == player.info().id() && player.amount(piece) > 0)
            return piece;
    std::vector<int64_t> held;
    for (auto& item : player.state.get<msg::QueryMyselfRes>().inventory())
        if (item.amount() > 0 && relicOf(item.entry()))
            held.push_back(item.entry());
    return held.empty() ? 0 : bot.server.botRandom.oneOf(held);
}

/// A bot fights the player for a piece. If the player has robbed bots, the first of them comes instead, for revenge.
int robPlayer(Player& bot, Player& player)
{
    auto& victims = *ownState(player).mutable_victims();
    auto avenger = victims.empty() ? nullptr : player.server.player(victims[0]);
    auto& thief = avenger ? *avenger : bot;
    int64_t piece = pieceToTake(thief, player);
    auto relic = relicOf(piece);
    if (!relic)
        return proto::NOT_FOUND;
    auto fight = fightBetween(thief, FIGHT_TYPE_RH, LINEUP_TYPE_MAIN, player, LINEUP_TYPE_MAIN);
    auto results = computeWithReport(thief.server, fight);
    if (results.empty())
        return proto::FIGHT_REFUSED;
    bool takesPiece = isWon(fight, results) && canLose(player, piece) && thief.server.random.real() < relic->rob_rate();
    int error = thief.server.change(player, [&] {
        auto& own = ownState(player);
        if (avenger) // it comes only once
            own.mutable_victims()->erase(own.victims().begin());
        if (takesPiece)
            losePiece(player, thief, piece);
        else
            advanceTask(player, DEFENCES);
        return 0;
    });
    if (takesPiece && !error)
        thief.add(piece, 1);
    return error;
}

int robAsBot(Player& bot)
{
    constexpr size_t LOOKS_AT = 30;
    for (auto& player : playersOfSimilarLevel(bot, LOOKS_AT))
        if (!isSafe(*player))
            return robPlayer(bot, *player);
    return proto::NOT_YET;
}
const BotRoutine robbing({.name = "relic", .from = 32, .every = 40 * MINUTE, .act = robAsBot, .beginDay = givePieces});

Feature feature(FUNCTION_ROB_HOLY_PALACE, [] {
    constexpr int64_t MAX_PROTECTION = 30 * vz::DAY;
    registerTimeFields<msg::QueryMyselfRes>({"player_stats.relic_avoid_time"},
                                            [](int64_t now) { return now + MAX_PROTECTION; });
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on<msg::RelicExploreReq>(explore);
    on<msg::RelicExploreMultiReq>(exploreRepeatedly);
    on<msg::RelicRefreshReq>(queryHolders);
    on<msg::RelicRobReq>(rob);
    on<msg::RelicAvoidReq>(protect);
    on<msg::ArtifactComposeReq>(compose);
    on<msg::RelicTaskQueryReq>(queryTasks);
    on<msg::RelicTaskAwardReq>(claimTask);
});
}

}
