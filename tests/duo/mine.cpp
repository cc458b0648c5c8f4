/*
 * Lets both friends attack one free point of the mine at once and checks that it has a single
 * winner. For this they are put into the same room, and the point is cleared on the server. The
 * winner is told by the point's record and must be the one whose score has grown. Only the winner
 * has a fight to watch to its end.
 */
#include "Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/battle.h"
#include "message/mine.pb.h"
#include "save/mine.pb.h"

namespace duo {

static save::Miner& minerOf(server::Player& role)
{
    return role.state.change<save::Miner>();
}

/// Both attack the same point in the same moment: one gets it, and the other keeps his energy.
static const Scene mine{
    "mine", [](Evening& evening) {
        constexpr int64_t POINT = 12;
        auto& [one, other] = evening.friends;
        for (auto& each : evening.friends)
            each.requests<msg::MiningQueryRes>(msg::MiningQueryReq());
        int64_t room = minerOf(one.role()).room();
        // In different rooms the same number would be two different points.
        other.changes([room](server::Player& role) { minerOf(role).set_room(room); });
        auto& points = *evening.server->state.change<save::Mines>().mutable_points();
        // Points are kept by room and number: point 12 of room 3 has the key 312.
        points.erase(room * 100 + POINT);
        int64_t before[] = {minerOf(one.role()).score(), minerOf(other.role()).score()};
        for (auto& each : evening.friends)
            each.opens(FUNCTION_MINE_NORMAL).taps("星礦").waits(1).taps("星礦洞").waits(1);
        // Without a free point there is no race, so the scene ends here without a fault.
        if (points.contains(room * 100 + POINT))
            return; // a bot was quicker
        for (auto& each : evening.friends)
            each.tapsAtOnce("挑戰");
        evening.waits(.2);
        evening.trouble();
        // Looks the point up again at each call, since it has no entry until somebody wins it.
        auto hasWon = [&](Friend& each) {
            auto point = points.find(room * 100 + POINT);
            return point != points.end() && point->second.winner() == each.role().info().id();
        };
        evening.expect(evening.waitsFor([&] { return hasWon(one) || hasWon(other); }), "nobody has won the point");
        // Checked in both directions: the winner's score must have grown, and the loser's must
        // not.
        for (size_t i : {0, 1})
            evening.expect(hasWon(evening.friends[i]) == (minerOf(evening.friends[i].role()).score() > before[i]),
                           "the winner isn't the one who has fought");
        for (auto& each : evening.friends)
            if (hasWon(each) && each.view() == BATTLE_VIEW.name)
                each.waitsToSee("繼續", 600).waits(3).taps("繼續").waitsToSee("駐守");
    }};

}
