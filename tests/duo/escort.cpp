/*
 * Sends one friend's carrier off, lets the other attack it, and compares what both are left with.
 * The starting conditions are written straight into the server's records, and the rest is done on
 * the screens. The robbery may be won or lost, so the expected amounts follow from the robber's
 * log. The amounts of badges are noted before the attack and again just before the arrival, since
 * the checks look at differences.
 */
#include "Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/battle.h"
#include "message/escort.pb.h"
#include "save/escort.pb.h"

namespace duo {

constexpr int64_t BADGE = 450, BEST_LOAD = 4;
constexpr int64_t ROBBED = 15; // percent of the load, by each robbery

static msg::TransportEnterRes& roadOf(server::Player& role)
{
    return role.state.change<msg::TransportEnterRes>();
}

/// Lets the player meet others on the road until the friend's carrier is among them.
static bool meets(Friend& player, Friend& owner)
{
    // A refresh brings a new choice of carriers, which needn't contain the friend's, so the search
    // is repeated but has an end.
    constexpr int MOST = 400;
    for (int tries = 0; tries < MOST; tries++) {
        player.role().state.change<save::Escort>().set_refreshed(0);
        msg::TransportRefreshEnemyRes reply;
        player.requests(msg::TransportRefreshEnemyReq(), &reply);
        if (std::ranges::count(reply.rob_goods(), owner.name, &msg::EscortCarrier::name))
            return true;
    }
    return false;
}

// Used for the owner's log of defences and the robber's log of attacks. In both, is_win has to
// mean that the robber won, or the two counts couldn't be equal.
static int64_t attacksIn(const google::protobuf::RepeatedPtrField<msg::EscortLogEntry>& log, Friend& other, bool areWon)
{
    return std::ranges::count_if(log,
                                 [&](auto& entry) { return entry.name() == other.name && entry.is_win() == areWon; });
}

/// One robs the other's carrier, which then arrives with the rest of its load.
static const Scene escort{
    "escort", [](Evening& evening) {
        auto& [owner, robber] = evening.friends;
        owner.changes([](server::Player& role) {
            roadOf(role).set_gold_goods_quality(BEST_LOAD);
            roadOf(role).set_rest_gold_times(1);
        });
        robber.changes([](server::Player& role) { roadOf(role).set_rest_rob_times(1); });
        owner.opens(FUNCTION_TRANSPORT).waits(2).taps("護送").taps("出發");
        // The arrival time is set once the carrier is on its way, and the wait for the arrival
        // below is calculated from it.
        evening.waitsFor([&] { return roadOf(owner.role()).arrive_time() > 0; });
        int64_t before = robber.role().amount(BADGE);
        bool isChosen = false;
        // Carriers can cover each other, so the tap may choose a stranger's. Then a new choice of
        // carriers is drawn and the screen opened again.
        for (int tries = 0; tries < 9 && !isChosen; tries++) {
            evening.expect(meets(robber, owner), "the robber doesn't meet the carrier");
            robber.goesHome().opens(FUNCTION_TRANSPORT).waits(3).taps(owner.name).waits(1);
            isChosen = robber.sees(" " + owner.name); // unless another one flies in front of it
        }
        robber.taps("攔路");
        evening.trouble();
        evening.expect(evening.waitsFor([&] { return roadOf(robber.role()).rest_rob_times() == 0; }),
                       "the robbery isn't counted");
        // A reference to the server's record, so robberies that happen later are seen through it,
        // too.
        auto& robbed = owner.role().state.change<save::Escort>();
        auto& attacks = robber.role().state.change<save::Escort>().log().log_atk();
        // The newest attack is read below, which needs at least one entry.
        if (attacks.empty())
            return evening.expect(false, "the robber's log has no attack");
        for (bool areWon : {false, true})
            evening.expectEqual(fmt::format("the owner's number of {} robberies", areWon ? "successful" : "failed"),
                                attacksIn(robbed.log().log_def(), robber, areWon), attacksIn(attacks, owner, areWon));
        // The division rounds down: a load of 990 gives a share of 990 * 15 / 100 = 148.
        int64_t load = roadOf(owner.role()).my_number(), share = load * ROBBED / 100;
        evening.expectEqual("the robber's share", robber.role().amount(BADGE) - before,
                            attacks.rbegin()->is_win() ? share : 0);
        if (robber.view() == BATTLE_VIEW.name)
            robber.waitsToSee("繼續", 600).waits(3).taps("繼續");
        auto left = [&] { return static_cast<double>(roadOf(owner.role()).arrive_time() - evening.server->now()); };
        // Stops just before the arrival, so that the number of robberies is nearly final and the
        // load isn't paid out yet. The 4 seconds below then pass the arrival.
        evening.waits(left() - 1);
        int64_t robberies = robbed.robbed(); // bots rob carriers, too
        before = owner.role().amount(BADGE);
        evening.waits(4);
        // The robberies are multiplied before the division, so it's rounded once: two of them take
        // 297 from 990, not 2 * 148, and 693 arrive.
        evening.expectEqual("what arrives", owner.role().amount(BADGE) - before,
                            load - load * robberies * ROBBED / 100);
        // The line break keeps ×69 from being found in ×693.
        evening.expect(owner.sees(fmt::format("×{}\n", owner.role().amount(BADGE) - before)),
                       "the owner doesn't see what has arrived");
    }};

}
