#include "server/multipliers.h"
#include "message/activity.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/calendar.h"

namespace server {

namespace {

/// Calls with each row of the activities that multiply drops at the moment.
void forEachMultiplier(Server& server,
                       const std::function<void(const Activity&, const Window&, const Activity::Row&)>& each)
{
    for (auto& activity : calendarOf(server)) {
        auto window = windowOf(*activity, server.now());
        if (activity->kind != Activity::Double || !window.isOpen(server.now()))
            continue;
        for (auto& row : activity->rows)
            each(*activity, window, row);
    }
}

/// The drops that are multiplied now, each with its first and last second.
template<class List>
void fillMultipliedDrops(Server& server, List& drops)
{
    drops.Clear();
    forEachMultiplier(server, [&](const Activity& activity, const Window& window, const Activity::Row& row) {
        auto& drop = *drops.Add();
        drop.set_acd_type(row.drop());
        drop.set_acd_value(row.times - 1); // 1 for twice as much
        drop.set_title(activity.name);
        drop.mutable_switch_()->set_start_time(window.from);
        drop.mutable_switch_()->set_end_time(window.to - 1);
        drop.set_keeper(activity.keeper);
        drop.set_says(activity.says);
    });
}

/// The client asks for them when it signs in and when a day begins.
void updateMultipliedDrops(Player& player)
{
    fillMultipliedDrops(player.server, *player.state.change<msg::QueryMyselfActivityRes>().mutable_activities_drop());
}

int query(Player& player, const msg::ActivityDropQueryReq&, msg::ActivityDropQueryRes& reply)
{
    fillMultipliedDrops(player.server, *reply.mutable_cads());
    return 0;
}

Feature feature(ALWAYS_OPEN, [] {
    on<msg::ActivityDropQueryReq>(query);
    at(Moment::NewDay, updateMultipliedDrops);
    at(Moment::SignedIn, updateMultipliedDrops);
});

}

int64_t prizeFactor(Server& server, int64_t dropKind)
{
    int64_t factor = 1;
    forEachMultiplier(server, [&](const Activity&, const Window&, const Activity::Row& row) {
        if (row.drop() == dropKind)
            factor = std::max(factor, row.times);
    });
    return factor;
}

void multiply(Prizes& prizes, int64_t times)
{
    for (auto& prize : prizes)
        prize.set_amount(prize.amount() * times);
}

}
