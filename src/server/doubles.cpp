#include "server/doubles.h"
#include "app/manager/constants/activities.h"
#include "message/activity.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "vz/Date.h"

namespace server {

namespace {

/// A few times a year twice as much falls. Weeks begin on the 1st, 8th, 15th and 22nd; the fourth lasts to the month's
/// end.
struct Double
{
    const char* title;
    int month, firstWeek, lastWeek;
    int64_t kinds[2];
};
constexpr Double CALENDAR[] = {{"錢箱翻了", 2, 3, 4, {ACTIVITY_NORLEVEL, ACTIVITY_TRIALSDROP}},
                               {"退潮了", 6, 3, 4, {ACTIVITY_ELILEVEL, ACTIVITY_TRIALSDROP}},
                               {"帶兩份走", 8, 4, 4, {ACTIVITY_NORLEVEL, ACTIVITY_TRIALSDROP}}};
constexpr int64_t TIMES = 2, DAY = 86400;

bool isWithin(const Double& each, const vz::Date& date)
{
    int week = std::min(4, (date.day - 1) / 7 + 1);
    return date.month == each.month && each.firstWeek <= week && week <= each.lastWeek;
}

/// Those that run today, each with its first and last second.
template<class List>
void list(const Server& server, List& drops)
{
    drops.Clear();
    int64_t today = vz::startOfDay(server.now());
    for (auto& each : CALENDAR) {
        auto runsAt = [&](int64_t time) { return isWithin(each, vz::localDate(time)); };
        if (!runsAt(today))
            continue;
        int64_t first = today, after = today;
        while (runsAt(first - DAY / 2))
            first = vz::startOfDay(first - DAY / 2);
        while (runsAt(after))
            after = vz::startOfDay(after + DAY + DAY / 2);
        for (int64_t kind : each.kinds) {
            auto& drop = *drops.Add();
            drop.set_acd_type(kind);
            drop.set_acd_value(TIMES - 1);
            drop.set_title(each.title);
            drop.mutable_switch_()->set_start_time(first);
            drop.mutable_switch_()->set_end_time(after - 1);
        }
    }
}

void tellAtLogin(Player& player)
{
    list(player.server, *player.state.get<msg::QueryMyselfActivityRes>().mutable_activities_drop());
}

int query(Player& player, const msg::ActivityDropQueryReq&, msg::ActivityDropQueryRes& reply)
{
    list(player.server, *reply.mutable_cads());
    return 0;
}

Feature feature([] {
    on<msg::ActivityDropQueryReq>(query);
    at(Moment::NewDay, tellAtLogin);
    at(Moment::SignedIn, tellAtLogin);
});

}

int64_t timesNow(const Server& server, int64_t kind)
{
    auto date = vz::localDate(server.now());
    for (auto& each : CALENDAR)
        if (isWithin(each, date) && std::ranges::count(each.kinds, kind))
            return TIMES;
    return 1;
}

void multiply(Prizes& prizes, int64_t times)
{
    for (auto& prize : prizes)
        prize.set_amount(prize.amount() * times);
}

}
