/*
 * Brings both friends into one room, starts the fight, and compares the reports that the server
 * keeps for them. The leader opens the room and starts, and the member joins and gets ready. Each
 * has a single fight left at the beginning, so a count of 0 tells that the fight has been charged.
 * At the end both leave the room, or it would still be there for the next scene.
 */
#include "app/manager/screens/halvane.h"
#include "Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/home.h"
#include "app/rules/halvane.h"
#include "message/crossteam.pb.h"
#include "save/halvane.pb.h"

namespace duo {

static save::HalvaneFighter& fighterOf(server::Player& role)
{
    return role.state.change<save::HalvaneFighter>();
}

/// Both fight in the same team of five, and see the fight.
static const Scene halvane{
    "halvane", [](Evening& evening) {
        auto& [leader, member] = evening.friends;
        for (auto& each : evening.friends) {
            each.changes([](server::Player& role) { fighterOf(role).set_times(1); });
            // The leader is a reference to one of the friends, so comparing addresses tells which
            // of them this is.
            each.opens(FUNCTION_HALVANE).taps("五人聯戰").waits(1).taps(&each == &leader ? "建立房間" : "隊伍");
        }
        member.waitsToSee(leader.name).tapsBeside(leader.name, "加入").waits(1).taps("準備");
        // Asks the server anew at each call, so that waiting for the team sees changes.
        auto room = [&] {
            msg::GeneralTeamRoomDetailQueryRes reply;
            leader.requests(msg::GeneralTeamRoomDetailQueryReq(), &reply);
            return reply.room_info();
        };
        // The leader starts the fight instead of getting ready, so in a team of five four members
        // must be ready.
        auto isReady = [&] {
            return std::ranges::count_if(room().member_info(), &msg::GeneralTeamMemberInfo::ready) ==
                   HALVANE_PLACES - 1;
        };
        evening.expect(evening.waitsFor(isReady, 60), "the team doesn't get ready");
        leader.waits(1).taps("出發");
        auto hasFought = [](Friend& each) { return fighterOf(each.role()).times() == 0; };
        evening.expect(evening.waitsFor([&] { return hasFought(leader) && hasFought(member); }, 30),
                       "the fight isn't counted for both");
        evening.trouble(); // while both are told
        for (auto& each : evening.friends) {
            // The answer isn't checked, since a closed game doesn't come back to the fight and
            // that is no fault.
            evening.waitsFor([&] { return each.view() == HALVANE_BATTLE_VIEW.name; });
            if (each.view() != HOME_VIEW.name) // unless the game was closed
                each.waitsToSee("繼續", 200).taps("繼續");
        }
        // The newest reports are compared as a whole, so a difference in any field is found.
        auto reports = [&](Friend& each) { return fighterOf(each.role()).reports().rbegin()->SerializeAsString(); };
        evening.expect(reports(leader) == reports(member), "the two have different reports of their fight");
        // The room's number is asked for once, before the first of them leaves.
        msg::GeneralTeamLeaveRoomReq leaving;
        leaving.set_kind(HALVANE_TEAM_KIND);
        leaving.set_room_id(room().room_id());
        for (auto& each : evening.friends) // a closed game leaves the room only after a while
            each.goesHome().requests<msg::GeneralTeamLeaveRoomRes>(leaving);
    }};

}
