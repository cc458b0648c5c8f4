#include "app/rules/bounty.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/tasks.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/bounty.pb.h"
#include "save/bounty.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/days.h"
#include "server/fame.h"
#include "server/fights.h"
#include "server/guild.h"
#include "server/mail.h"
#include "server/prizeboxes.h"
#include "server/rankings.h"
#include "server/tasks.h"
#include "table/towers.pb.h"

namespace server {

namespace {

constexpr int TARGETS = 3;
constexpr int64_t NOT_FOUGHT = 0, WON = 1, LOST = -1; // `fighted` of a target
constexpr int64_t THANK_LETTERS = 2;                  // for a win

auto& ownState(Player& player)
{
    return player.state.change<msg::BountyEnterRes>();
}

auto& stats(Player& player)
{
    return *ownState(player).mutable_stats();
}

const Measure points(
    "bounty",
    [](Player& who, int64_t monday) {
        bool isHis = who.state.get<save::Bounty>().week() == monday;
        return isHis ? who.state.get<msg::BountyEnterRes>().stats().points() : 0;
    },
    thisWeek);

const table::BountyInfo* rowOf(int64_t quality)
{
    return tables().getBountyConfigByEntry(quality);
}

// --- the targets

/// The setting is a number, or a list of steps: [from how many refreshes on, weight].
double weightAfter(int64_t refreshes, const Setting& setting)
{
    double weight = setting.number();
    for (auto& step : setting.pairs())
        if (step.size() > 1 && static_cast<double>(refreshes) >= step[0])
            weight = step[1];
    return weight;
}

/// Draws a quality from 1 to `TOP_BOUNTY`. Refreshes that cost diamonds have weights of their own, and a weight can
/// also depend on the number of refreshes today.
int64_t drawQuality(Player& player, bool isPaid)
{
    std::vector<double> weights;
    for (int64_t quality = 1; quality <= TOP_BOUNTY; quality++) {
        auto row = rowOf(quality);
        if (row) {
            Setting setting(isPaid ? row->diamond_weight() : row->free_weight());
            weights.push_back(weightAfter(stats(player).refresh_cnt(), setting));
        } else {
            weights.push_back(0);
        }
    }
    auto drawn = player.server.random.draw(weights, std::identity());
    if (drawn == weights.end()) // all weights are 0
        return 1;
    return drawn - weights.begin() + 1;
}

/// Draws three targets of about the player's strength: the stronger, the higher their quality. A fight against one of
/// the last three is called off.
void drawTargets(Player& player, bool isPaid)
{
    player.state.change<msg::BountyFightEnterRes>().Clear();
    auto& own = ownState(player);
    auto people = player.server.bots.similarPlayers(player, TARGETS);
    std::ranges::sort(people, {}, [](auto& who) { return who->info().ability(); });
    std::vector<int64_t> qualities;
    for (size_t i = 0; i < people.size(); i++)
        qualities.push_back(drawQuality(player, isPaid));
    std::ranges::sort(qualities);
    own.clear_enemy();
    auto& who = *player.state.change<save::Bounty>().mutable_who();
    who.Clear();
    for (size_t i = 0; i < people.size(); i++) {
        own.add_enemy()->set_quality(qualities[i]);
        who.Add(people[i]->info().id());
    }
}

/// Lists the targets with their heroes as they are now, because they grow while they are shown.
template<class Reply>
void fillTargets(Player& player, Reply& reply)
{
    *reply.mutable_enemy() = ownState(player).enemy();
    msg::ClientSimpleLineup* units[] = {reply.mutable_enemy_unit_0(), reply.mutable_enemy_unit_1(),
                                        reply.mutable_enemy_unit_2()};
    auto& who = player.state.get<save::Bounty>().who();
    for (int i = 0; i < std::min(who.size(), TARGETS); i++)
        if (auto target = player.server.player(who[i]))
            *units[i] = publicTeam(*target, LINEUP_TYPE_MAIN);
}

// --- rankings

/// Those who have enough points to be ranked.
Ranking rankedPlayers()
{
    return {points, Ranking::PRESENT, std::max<int64_t>(1, setting("BOUNTY_PLAYER_RANK_MIN_SCORE"))};
}

auto rankedGuilds(Server& server)
{
    auto places = bestGuildsBySum(server, points);
    std::erase_if(places,
                  [least = setting("BOUNTY_GUILD_RANK_MIN_SCORE")](auto& place) { return place.value < least; });
    return places;
}

void updateRanks(Player& player)
{
    auto& own = stats(player);
    own.set_rank(rankOf(player, rankedPlayers()));
    auto guild = guildOf(player);
    own.set_guild_points(guild ? sumOf(player.server, *guild, points) : 0);
    own.set_guild_rank(guild ? rankOf(rankedGuilds(player.server), guild) : 0);
}

/// `fill` begins each row with rank, district, id, name and badge. Leader, points, members and level follow here. The
/// row of the player's own guild has only rank, badge, leader and points.
void fillGuildRanking(Player& player, msg::Ladder& ladder)
{
    auto columns = [&](const GuildPlace& place) {
        auto leader = player.server.player(leaderOf(*place.who));
        return items(leader ? leader->info().nickname() : "", place.value, place.who->jobs_size(),
                     place.who->record().level());
    };
    auto ownColumns = [](const GuildPlace& place) {
        constexpr const char* NO_LEADER = ""; // players know their own
        return items(place.who->record().badge(), NO_LEADER, place.value);
    };
    fill(ladder, player, rankedGuilds(player.server), columns, ownColumns);
}

int queryRanking(Player& player, const msg::BountyLadderReq& request, msg::BountyLadderRes& reply)
{
    constexpr int64_t GUILDS = 2;
    if (request.ladder_type() == GUILDS)
        fillGuildRanking(player, *reply.mutable_ladder());
    else
        fillWithGuildNames(*reply.mutable_ladder(), player, rankedPlayers());
    return 0;
}

// --- requests

int enter(Player& player, const msg::BountyEnterReq&, msg::BountyEnterRes& reply)
{
    if (ownState(player).enemy().empty())
        drawTargets(player, /*isPaid=*/false);
    updateRanks(player);
    *reply.mutable_stats() = stats(player);
    // Which boxes for top targets are open is saved apart from the other stats.
    reply.mutable_stats()->set_ss_reward_stats(player.state.get<save::Bounty>().top_claimed());
    fillTargets(player, reply);
    return 0;
}

bool hasFightsLeft(Player& player)
{
    return stats(player).rest_num() > 0;
}

int64_t nextPrice(Player& player)
{
    return priceOf(tables().getVariable("BOUNTY_REFRESH_COST").pairs(), stats(player).refresh_cnt() + 1);
}

int refreshOnce(Player& player)
{
    if (!hasFightsLeft(player)) // new targets would be of no use today
        return proto::NOT_YET;
    int64_t price = nextPrice(player);
    if (!player.pay({{ITEM_DIAMOND_ENTRY, price}}))
        return proto::NOT_ENOUGH;
    stats(player).set_refresh_cnt(stats(player).refresh_cnt() + 1);
    bool isPaid = price > 0;
    drawTargets(player, isPaid);
    return 0;
}

int refresh(Player& player, const msg::BountyRefreshReq&, msg::BountyRefreshRes& reply)
{
    if (int error = refreshOnce(player))
        return error;
    fillTargets(player, reply);
    return 0;
}

bool hasTopTarget(Player& player)
{
    return std::ranges::any_of(ownState(player).enemy(), [](auto& enemy) { return enemy.quality() == TOP_BOUNTY; });
}

/// Refreshes the targets up to `limit` times, until one of them has the top quality. The reply says how many refreshes
/// were left then, or -1 if there is no such target.
int refreshMany(Player& player, const msg::BountyRefreshOnekeyReq& request, msg::BountyRefreshOnekeyRes& reply)
{
    constexpr int64_t NONE_AT_TOP = -1;
    if (request.limit() < 1 || request.limit() > setting("BOUNTY_MULTI_REFRESH_TIMES") ||
        player.privilege(BOUNTY_VIP_ENTRY) <= 0)
        return proto::NOT_FOUND;
    reply.set_rest_num(NONE_AT_TOP);
    for (int64_t done = 1; done <= request.limit(); done++) {
        if (int error = refreshOnce(player)) {
            bool isFirst = done == 1;
            if (isFirst)
                return error;
            break; // what was refreshed before stays
        }
        if (hasTopTarget(player)) {
            reply.set_rest_num(request.limit() - done);
            break;
        }
    }
    fillTargets(player, reply);
    return 0;
}

/// Begins a fight against a target in that state: NOT_FOUGHT or LOST.
template<class Reply>
int challenge(Player& player, int64_t index, int64_t state, Reply& reply)
{
    auto& targets = ownState(player).enemy();
    auto& who = player.state.get<save::Bounty>().who();
    if (index < 0 || index >= targets.size() || index >= who.size())
        return proto::NOT_FOUND;
    if (!hasFightsLeft(player) || targets[static_cast<int>(index)].fighted() != state)
        return proto::NOT_YET;
    auto target = player.server.player(who[static_cast<int>(index)]);
    if (!target)
        return proto::NOT_FOUND;
    auto fight = fightBetween(player, FIGHT_TYPE_BOUNTY, LINEUP_TYPE_MAIN, *target, LINEUP_TYPE_MAIN);
    reuseSeedIfBegunBefore(player, fight); // quitting and trying again brings no better luck
    *reply.mutable_fight_arg() = fight;
    // Saved as a first fight, whichever it is: `complete` looks for that.
    msg::BountyFightEnterReq begunBy;
    begunBy.set_enemy_idx(index);
    msg::BountyFightEnterRes begun;
    *begun.mutable_fight_arg() = fight;
    return begin(player, begunBy, begun);
}

int fight(Player& player, const msg::BountyFightEnterReq& request, msg::BountyFightEnterRes& reply)
{
    return challenge(player, request.enemy_idx(), NOT_FOUGHT, reply);
}

int fightAgain(Player& player, const msg::BountyChallengeAgainReq& request, msg::BountyChallengeAgainRes& reply)
{
    return challenge(player, request.enemy_idx(), LOST, reply);
}

int complete(Player& player, const msg::BountyFightFinishReq& request, msg::BountyFightFinishRes& reply)
{
    return finish<msg::BountyFightEnterRes>(player, request.result(), reply, [&](bool isWon) -> int {
        auto index = static_cast<int>(player.state.get<msg::BountyFightEnterReq>().enemy_idx());
        auto& own = stats(player);
        if (index >= ownState(player).enemy_size() || !hasFightsLeft(player))
            return proto::NOT_YET;
        auto& target = *ownState(player).mutable_enemy(index);
        auto row = rowOf(target.quality());
        own.set_rest_num(own.rest_num() - 1);
        target.set_fighted(isWon ? WON : LOST);
        reply.set_quality(target.quality());
        if (isWon && row) {
            own.set_points(own.points() + row->score());
            own.set_ss_num(own.ss_num() + (target.quality() == TOP_BOUNTY)); // top targets beaten this week
            reply.set_add_point(row->score());
            player.give(roll(player.server, row->drop(), player.level()));
            giveThankLetters(player, THANK_LETTERS);
            count(player, TASK_BOUNTY);
        }
        reply.set_now_point(own.points());
        updateRanks(player);
        return 0;
    });
}

// --- prizes

/// Opens a box for the week's points.
int claim(Player& player, const msg::BountyPointRewardReq& request, msg::BountyPointRewardRes& reply)
{
    auto& own = stats(player);
    int64_t opened = own.points_reward_stats();
    int error = openPrizeBox(player, prizeBoxesOf("BOUNTY_SCORE_PRIZE"), own.points(), request.idx() + 1, opened);
    own.set_points_reward_stats(opened);
    reply.set_idx(request.idx());
    return error;
}

/// Opens a box for the number of top targets that the player has beaten this week.
int claimTop(Player& player, const msg::BountySpecRewardReq& request, msg::BountySpecRewardRes&)
{
    auto& kept = player.state.change<save::Bounty>();
    int64_t opened = kept.top_claimed();
    int error =
        openPrizeBox(player, prizeBoxesOf("BOUNTY_SS_NUMBER_PRIZE"), stats(player).ss_num(), request.idx() + 1, opened);
    kept.set_top_claimed(opened);
    return error;
}

int64_t claimAll(Player& player, const char* setting, int64_t points, int64_t opened, Prizes& prizes)
{
    auto boxes = prizeBoxesOf(setting);
    for (size_t i = 1; i <= boxes.size(); i++)
        openPrizeBox(player, boxes, points, static_cast<int64_t>(i), opened, &prizes);
    return opened;
}

int claimAllPoints(Player& player, const msg::BountyPointRewardOnekeyReq&, msg::BountyPointRewardOnekeyRes& reply)
{
    auto& own = stats(player);
    own.set_points_reward_stats(
        claimAll(player, "BOUNTY_SCORE_PRIZE", own.points(), own.points_reward_stats(), *reply.mutable_result()));
    return 0;
}

int claimAllTop(Player& player, const msg::BountySpecRewardOnekeyReq&, msg::BountySpecRewardOnekeyRes& reply)
{
    auto& kept = player.state.change<save::Bounty>();
    kept.set_top_claimed(claimAll(player, "BOUNTY_SS_NUMBER_PRIZE", stats(player).ss_num(), kept.top_claimed(),
                                  *reply.mutable_result()));
    return 0;
}

// --- days

/// What was reached and never opened comes by mail.
void beginWeek(Player& player, int64_t monday)
{
    auto& kept = player.state.change<save::Bounty>();
    auto& own = stats(player);
    // `takeUnopenedBoxes` marks here what it takes. These marks aren't saved, because the new week has new boxes.
    int64_t opened = own.points_reward_stats(), topOpened = kept.top_claimed();
    auto left = takeUnopenedBoxes(player, prizeBoxesOf("BOUNTY_SCORE_PRIZE"), own.points(), opened);
    left.MergeFrom(takeUnopenedBoxes(player, prizeBoxesOf("BOUNTY_SS_NUMBER_PRIZE"), own.ss_num(), topOpened));
    if (!isBot(player))
        mailUnclaimed(player, FUNCTION_BOUNTY, left);
    own.Clear();
    kept.set_top_claimed(0);
    kept.set_week(monday);
}

/// Fights and refreshes are those of the day, points those of the week.
void beginDay(Player& player)
{
    if (int64_t monday = mondayOf(player.server.now()); player.state.get<save::Bounty>().week() != monday)
        beginWeek(player, monday);
    stats(player).set_refresh_cnt(0);
    stats(player).set_rest_num(setting("BOUNTY_CHALLENGE_TIMES"));
}

void updateRedDots(Player& player)
{
    auto& own = player.state.get<msg::BountyEnterRes>().stats();
    bool hasBox = hasUnopenedBox(prizeBoxesOf("BOUNTY_SCORE_PRIZE"), own.points(), own.points_reward_stats()) ||
                  hasUnopenedBox(prizeBoxesOf("BOUNTY_SS_NUMBER_PRIZE"), own.ss_num(),
                                 player.state.get<save::Bounty>().top_claimed());
    setRedDot(player.state, proto::RED_BOUNTY_FIGHT, own.rest_num() > 0);
    setRedDot(player.state, proto::RED_BOUNTY_BOX, hasBox);
}

/// Bots hunt as well, so that there is somebody in the rankings.
int huntAsBot(Player& bot)
{
    auto& own = stats(bot);
    if (!hasFightsLeft(bot))
        return proto::NOT_YET;
    auto row = rowOf(bot.server.random.between(1, TOP_BOUNTY));
    own.set_rest_num(own.rest_num() - 1);
    own.set_points(own.points() + (row ? row->score() : 0));
    return 0;
}
const BotRoutine
    hunting({.name = "bounty", .from = 29, .every = 3 * MINUTE, .act = huntAsBot, .beginDay = beginDay, .atMost = 300});

Feature feature(FUNCTION_BOUNTY, [] {
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on<msg::BountyEnterReq>(enter);
    on<msg::BountyRefreshReq>(refresh);
    on<msg::BountyRefreshOnekeyReq>(refreshMany);
    on<msg::BountyFightEnterReq>(fight);
    on<msg::BountyChallengeAgainReq>(fightAgain);
    on<msg::BountyFightFinishReq>(complete);
    on<msg::BountyPointRewardReq>(claim);
    on<msg::BountySpecRewardReq>(claimTop);
    on<msg::BountyPointRewardOnekeyReq>(claimAllPoints);
    on<msg::BountySpecRewardOnekeyReq>(claimAllTop);
    on<msg::BountyLadderReq>(queryRanking);
});

}

}
