/*
 * Forms a team of the two friends, starts a stage, and sees both through to the choice of a card.
 * The leader opens the room, the member joins it, and the start is tapped when the server reports
 * two ready players. Whether the stage was fought is read from the server, because a closed game
 * can't show it. Both leave the room at the end, so that the next scene can start without one.
 */
#include "app/manager/screens/teams.h"
#include "Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/home.h"
#include "message/team.pb.h"

namespace duo {

static msg::TeamInfoRes& recordOf(server::Player& role)
{
    return role.state.change<msg::TeamInfoRes>();
}

/// Both win a team stage, see it, and each takes a card.
static const Scene team{
    "team", [](Evening& evening) {
        auto& [leader, member] = evening.friends;
        for (auto& each : evening.friends) {
            // With one fight left, a rest of 0 later means that this fight was counted.
            each.changes([](server::Player& role) { recordOf(role).set_rest_fight_times(1); });
            each.opens(FUNCTION_TEAM).taps("進 入");
            if (&each == &leader)
                each.taps("建立房間");
        }
        member.waitsToSee(leader.name).tapsBeside(leader.name, "加入").waitsToSee("離開").tapsBeside("離開", "準備");
        // Only the member taps the button, yet two must be ready, so the leader counts as ready as
        // well.
        auto isReady = [&] {
            msg::TeamQueryRoomInfoRes room;
            leader.requests(msg::TeamQueryRoomInfoReq(), &room);
            return std::ranges::count_if(room.room_info().member_info(), &msg::TeamRoomMember::ready) == 2;
        };
        evening.expect(evening.waitsFor(isReady, 30), "the team doesn't get ready");
        leader.tapsAtOnce("出 發");
        // When lines are slow by .4 s, the start is still on its way at this moment.
        evening.waits(.2);
        evening.trouble();
        auto hasFought = [](Friend& each) { return recordOf(each.role()).rest_fight_times() == 0; };
        evening.expect(evening.waitsFor([&] { return hasFought(leader) && hasFought(member); }, 30),
                       "the fight isn't counted for both");
        for (auto& each : evening.friends) {
            // A closed game doesn't get here, so the answer isn't checked and the view decides
            // below.
            evening.waitsFor([&] { return each.view() == TEAM_FIELD_VIEW.name; });
            if (each.view() != HOME_VIEW.name) // unless the game was closed
                each.waitsToSee("繼續", 60).taps("繼續").tapsPicture("ui/flip_back").waits(2).taps("繼續");
        }
        for (auto& each : evening.friends) // a closed game leaves the room only after a while
            each.goesHome().requests<msg::TeamQuitRes>(msg::TeamQuitReq());
    }};

}
