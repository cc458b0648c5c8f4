/*
 * Keeps the player's bounty state and the current opponents, and tells the screen of changes
 * through events. The enter reply fills both `board_` and `own_`; after that, refreshes replace
 * the opponents in `board_`, while change notifications and claimed prizes alter `own_`. Prices
 * and prize lists are worked out from the settings and `own_` at each call, so they follow the
 * latest state. Each handler that stores something does so before it dispatches the event for it.
 */
#include "app/models/bounty/BountyModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/events/role.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/battle/Fights.h"
#include "app/rules/bounty.h"
#include "app/rules/protocol.h"
#include "vz/at.h"
#include "vz/bits.h"

namespace {

enum Text : int64_t { TEXT_TIMES = 2110, TEXT_SAVED = 2111, TEXT_NOT_FOUND = 2112 };

std::vector<Setting::Numbers> prices()
{
    return app.configUtils->getVariable("BOUNTY_REFRESH_COST").pairs();
}

// Looks up the contents of one prize box by its place in the setting, counted from 0.
Prizes contentsOf(const char* setting, int64_t place)
{
    return app.role().getItemsByDropId(vz::at(prizeBoxesOf(setting), place).drop);
}
}

BountyModel::BountyModel()
{
    onReply(&BountyModel::onBountyEnterRes);
    onReply(&BountyModel::onBountyRefreshRes);
    onReply(&BountyModel::onBountyRefreshOnekeyRes);
    onReply(&BountyModel::onBountyPointRewardRes);
    onReply(&BountyModel::onBountyPointRewardOnekeyRes);
    onReply(&BountyModel::onBountySpecRewardRes);
    onReply(&BountyModel::onBountySpecRewardOnekeyRes);
    // One handler serves both first fights and repeated ones, since it needs just the opponent's
    // index from either request.
    onReply(&BountyModel::onFight<msg::BountyFightEnterRes, msg::BountyFightEnterReq>);
    onReply(&BountyModel::onFight<msg::BountyChallengeAgainRes, msg::BountyChallengeAgainReq>);
    listen(app.events, BOUNTY_CHANGED, [this](const FieldValues& values) {
        // By the number that a field has in the change.
        static constexpr void (msg::BountyStats::*SETTERS[])(int64_t) = {&msg::BountyStats::set_points,
                                                                         &msg::BountyStats::set_rest_num,
                                                                         &msg::BountyStats::set_refresh_cnt,
                                                                         &msg::BountyStats::set_rank,
                                                                         &msg::BountyStats::set_guild_points,
                                                                         &msg::BountyStats::set_guild_rank,
                                                                         &msg::BountyStats::set_points_reward_stats};
        // Each value comes with a field number that is its position in `SETTERS`: field 1 sets
        // `rest_num`. The order of the table must therefore stay as it is. Numbers outside the
        // table are skipped. `ss_num` and `ss_reward_stats` aren't in it, so they don't change
        // here.
        for (auto [field, value] : values)
            if (field >= 0 && field < static_cast<int>(std::size(SETTERS)))
                (own_.*SETTERS[field])(value);
        events.dispatch(BOUNTY_OWN_STATE_CHANGE);
    });
}

const msg::ClientSimpleLineup& BountyModel::getEnemyRoleInfo(int index) const
{
    // The message has a separate field for each lineup instead of a list. Every index other than 0
    // and 1 gives the third, so the caller must keep to the range.
    return index == 0 ? board_.enemy_unit_0() : index == 1 ? board_.enemy_unit_1() : board_.enemy_unit_2();
}

int64_t BountyModel::priceOf(int64_t refreshes) const
{
    // The refreshes already made are passed along, because the price depends on where in the tiers
    // the next one falls.
    return priceOfMore(prices(), own_.refresh_cnt(), refreshes);
}

/// The setting lists prices, each with the number of refreshes that cost so much. Free ones come first.
int64_t BountyModel::freeRefreshes() const
{
    enum Column { PRICE, COUNT, COLUMNS };
    auto tiers = prices();
    auto& first = vz::at(tiers, 0);
    // A first pair of price 0 and count 3 gives 3 free refreshes; price 20 and count 5 gives 0.
    // The result is the size of the free tier, not what is left of it. A pair without a count is
    // treated as not free.
    bool isFree = first.size() >= COLUMNS && first[PRICE] <= 0;
    return isFree ? static_cast<int64_t>(first[COUNT]) : 0;
}

bool BountyModel::isHadSS() const
{
    // A target that the player has lost to has a negative `fighted`, so it doesn't count here.
    return std::ranges::any_of(board_.enemy(),
                               [](auto& enemy) { return enemy.quality() == TOP_BOUNTY && enemy.fighted() == 0; });
}

std::vector<BountyModel::Prize> BountyModel::prizes() const
{
    std::vector<Prize> all;
    auto add = [&](bool isForTopTargets, const char* setting, int64_t reached, int64_t claimed) {
        // Starts from 0 again for each setting, so a place identifies a prize only together with
        // `isForTopTargets`.
        int64_t place = 0;
        for (auto& box : prizeBoxesOf(setting)) {
            bool isClaimed = vz::hasBit(claimed, place + 1); // places count from 0, bits from 1
            all.push_back({isForTopTargets, place, box, reached, isClaimed});
            place++;
        }
    };
    add(/*isForTopTargets=*/false, "BOUNTY_SCORE_PRIZE", own_.points(), own_.points_reward_stats());
    add(/*isForTopTargets=*/true, "BOUNTY_SS_NUMBER_PRIZE", own_.ss_num(), own_.ss_reward_stats());
    return all;
}

/// An opponent whom the player has lost to can be fought again.
void BountyModel::fight(int index)
{
    if (index < 0 || index >= board_.enemy_size())
        return;
    // `fighted` is negative after a defeat; 0 and above go through the ordinary request.
    if (board_.enemy(index).fighted() < 0)
        ask(&msg::BountyChallengeAgainReq::set_enemy_idx, index);
    else
        ask(&msg::BountyFightEnterReq::set_enemy_idx, index);
}

// --- replies

void BountyModel::onBountyEnterRes(const msg::BountyEnterRes& reply)
{
    board_ = reply;
    // From here on `own_` is the copy that is kept up to date. The stats inside `board_` stay as
    // they were in this reply, so read `own_` instead.
    own_ = reply.stats();
    events.dispatch(BOUNTY_OWN_STATE_CHANGE);
    events.dispatch(BOUNTY_ENTER_RES);
}

template<class Reply, class Request>
void BountyModel::onFight(const Reply& reply, const Request& begun)
{
    // The request that reports the end is prepared now, while the opponent's index is at hand from
    // the request that began the fight.
    auto end = std::make_shared<msg::BountyFightFinishReq>();
    end->set_enemy_idx(begun.enemy_idx());
    openFight({.fight_arg = reply.fight_arg(), .request = end});
}

// Replaces the opponents together with their lineups, which belong to each other by index, before
// anybody hears of it. The rest of `board_` stays.
template<class Reply>
void BountyModel::setOpponents(const Reply& reply)
{
    *board_.mutable_enemy() = reply.enemy();
    *board_.mutable_enemy_unit_0() = reply.enemy_unit_0();
    *board_.mutable_enemy_unit_1() = reply.enemy_unit_1();
    *board_.mutable_enemy_unit_2() = reply.enemy_unit_2();
    events.dispatch(BOUNTY_ENEMY_CHANGE);
}

void BountyModel::onBountyRefreshRes(const msg::BountyRefreshRes& reply)
{
    setOpponents(reply);
}

/// The server has drawn new targets until a top one was among them. `rest_num` is how many draws were saved, or below 0
/// if none came.
void BountyModel::onBountyRefreshOnekeyRes(const msg::BountyRefreshOnekeyRes& reply,
                                           const msg::BountyRefreshOnekeyReq& request)
{
    // The new opponents are shown even if no top target was found.
    setOpponents(reply);
    if (reply.rest_num() < 0)
        return toast(TEXT_NOT_FOUND);
    // With a limit of 10 and `rest_num` 4, the message says 6 draws, and gives the price of 4
    // refreshes as saved.
    toast(text(TEXT_TIMES, {request.limit() - reply.rest_num()}) + "\n" +
          text(TEXT_SAVED, {priceOf(reply.rest_num())}));
}

void BountyModel::onBountyPointRewardRes(const msg::BountyPointRewardRes& reply)
{
    // Nothing is marked as claimed here: `points_reward_stats` is among the fields that
    // `BOUNTY_CHANGED` updates.
    events.dispatch(BOUNTY_BOX_REWARDS, contentsOf("BOUNTY_SCORE_PRIZE", reply.idx()));
}

void BountyModel::onBountyPointRewardOnekeyRes(const msg::BountyPointRewardOnekeyRes& reply)
{
    events.dispatch(BOUNTY_BOX_REWARDS, prizesOf(reply.result()));
    // The prizes for top targets have a request of their own.
    if (std::ranges::any_of(prizes(), [](auto& prize) { return prize.isForTopTargets && prize.isReady(); }))
        send(msg::BountySpecRewardOnekeyReq());
}

void BountyModel::onBountySpecRewardRes(const msg::BountySpecRewardRes&, const msg::BountySpecRewardReq& request)
{
    // The reply's content isn't used; the place comes from the request. Marking comes first, so
    // that the prize already counts as claimed when the rewards are announced.
    markTopClaimed(request.idx());
    events.dispatch(BOUNTY_BOX_REWARDS, contentsOf("BOUNTY_SS_NUMBER_PRIZE", request.idx()));
}

void BountyModel::onBountySpecRewardOnekeyRes(const msg::BountySpecRewardOnekeyRes& reply)
{
    // `prizes()` returns a list of its own, so marking prizes in `own_` doesn't disturb the loop.
    // Those that are ready by the local state are marked, whatever the reply lists.
    for (auto& prize : prizes())
        if (prize.isForTopTargets && prize.isReady())
            markTopClaimed(prize.place);
    events.dispatch(BOUNTY_BOX_REWARDS, prizesOf(reply.result()));
}

/// Marks a prize as claimed; the server sends no notification of it.
void BountyModel::markTopClaimed(int64_t place)
{
    // Place 2 sets bit 3, the same shift by one with which `prizes()` reads it.
    own_.set_ss_reward_stats(vz::withBit(own_.ss_reward_stats(), place + 1)); // bits count from 1
    events.dispatch(BOUNTY_OWN_STATE_CHANGE);
}
