/*
 * Puts a guild's membership through a full circle: a member is removed, applies again, is accepted
 * and becomes the leader. Both keep the hall open where they can, since the point is that an open
 * screen follows changes made by the other. The roles are swapped at the end, and the next play
 * has to start from there.
 */
#include "Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/guild.h"
#include "app/rules/guild.h"
#include "message/login.pb.h"
#include "save/save.pb.h"
#include "server/guild.h"

namespace duo {

static void entersHall(Friend& member, const char* page)
{
    if (member.view() != GUILD_HALL_VIEW.name)
        member.goesHome().opens(FUNCTION_GUILD_HALL);
    member.taps(page).waits(1);
}

/// The leader removes a member who stands in the hall, takes him in again, and hands the guild over to him.
static const Scene hall{
    "hall", [](Evening& evening) {
        // The scene hands the guild over, so when it is played again, the other friend is the
        // leader.
        bool isFirst = evening.friends[0].role().stats().guild_job() == LEADER;
        auto &leader = evening.friends[isFirst ? 0 : 1], &member = evening.friends[isFirst ? 1 : 0];
        for (auto each : {&leader, &member})
            entersHall(*each, "成員");
        leader.taps("請離").taps("確定").waits(2);
        evening.expect(!member.sees("退出公會"), "who was removed still sees the guild");

        evening.waits(60); // until the bots that want to join a new guild have applied
        // The button to accept is tapped without naming an applicant, so nobody else may be on the
        // list.
        server::guildOf(leader.role())->clear_applies();
        entersHall(leader, "審核");
        member.goesHome().opens(FUNCTION_SOCIATY).taps("輸入公會名稱").types("麵攤").taps("搜尋").taps("申請加入");
        evening.trouble();
        // Opens the hall again if the trouble has closed the leader's game; otherwise it only taps
        // the page.
        entersHall(leader, "審核");
        leader.waitsToSee(member.name).taps("接受").waits(2);
        evening.expect(member.role().stats().guild_id() != 0, "the leader's yes doesn't count");

        for (auto each : {&leader, &member})
            entersHall(*each, "成員");
        leader.taps("任命").taps("會長").taps("確定").waits(2);
        evening.takesPictures("hall");
        evening.expectEqual("the new leader's job", member.role().stats().guild_job(), LEADER);
        // Neither has reopened the page since the appointment, so the buttons must have changed by
        // themselves.
        evening.expect(member.sees("任命") && !leader.sees("任命"),
                       "the hall's buttons are still those of the old jobs");
    }};

}
