#include "server/season.h"
#include "app/manager/constants/activities.h"
#include "message/activity.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/days.h"
#include "server/festival.h"

namespace server {

namespace {

constexpr int64_t FORTNIGHT = 14; // days

/// First and last day of each within the fortnight, from 1.
struct Days
{
    int kind;
    int64_t first, last;
    int64_t shown = 0; // days after the last
};
constexpr Days CALENDAR[] = {{activity_type::AC_SHENJIANG, 1, 7},     {activity_type::AC_TURNTABLE, 3, 9},
                             {activity_type::AC_SHAKE_DIAMOND, 6, 8}, {activity_type::AC_LONGJING, 8, 14},
                             {activity_type::AC_HAPPYBUY, 12, 14},    {GLOBAL_DRAW, 10, 13, 1}};

/// Tells the client when each limited activity of these two weeks begins and ends.
int query(Player& player, const msg::ActivityBaseDataQueryReq&, msg::ActivityBaseDataQueryRes& reply)
{
    auto fill = [&](int kind, auto* data) {
        auto season = seasonOf(player.server, kind);
        data->set_start_time(season.from);
        data->set_end_time(season.to);
    };
    for (auto& [kind, first, last, shown] : CALENDAR) {
        if (kind == GLOBAL_DRAW) // its times are in another message: see `updateGlobalDrawTimes`
            continue;
        auto& activity = *reply.add_abd();
        activity.set_ac_type(kind);
        switch (kind) { // each has a field of its own for its times
        case activity_type::AC_SHAKE_DIAMOND:
            fill(kind, activity.mutable_sd_data());
            break;
        case activity_type::AC_TURNTABLE:
            fill(kind, activity.mutable_lt_data());
            break;
        case activity_type::AC_SHENJIANG:
            fill(kind, activity.mutable_th_date());
            break;
        case activity_type::AC_LONGJING:
            fill(kind, activity.mutable_td_date());
            break;
        case activity_type::AC_HAPPYBUY:
            fill(kind, activity.mutable_gb_date());
            // The client shows this activity until the second before `end_time_show`.
            activity.mutable_gb_date()->set_end_time_show(activity.gb_date().end_time() + 1);
            break;
        }
    }
    notifyFestival(player); // clients send this request whenever a day begins, and a festival may begin with the day
    return 0;
}

/// Sets the times of the draw of all servers. The client asks for this message when it signs in and when a day begins.
void updateGlobalDrawTimes(Player& player)
{
    auto season = seasonOf(player.server, GLOBAL_DRAW);
    auto& window = *player.state.change<msg::QueryMyselfActivityRes>().mutable_global_timed_hero_sw();
    window.set_start_time_show(season.from);
    window.set_end_time_show(season.shown);
}

Feature feature(ALWAYS_OPEN, [] {
    for (auto moment : {Moment::SignedIn, Moment::NewDay})
        at(moment, updateGlobalDrawTimes);
    on<msg::ActivityBaseDataQueryReq>(query);
});

}

Season seasonOf(const Server& server, int kind)
{
    int64_t round = (server.openDays() - 1) / FORTNIGHT;
    auto beginOf = [&](int64_t day) { return dayAfter(server.opened(), round * FORTNIGHT + day - 1); };
    for (auto& days : CALENDAR)
        if (days.kind == kind)
            return {.from = beginOf(days.first),
                    .to = beginOf(days.last + 1) - 1,
                    .shown = beginOf(days.last + days.shown + 1) - 1,
                    .round = round};
    return {};
}
}
