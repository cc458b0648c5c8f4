#include "app/models/activity/ActivityModel.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/events/festival.h"
#include "app/manager/events/home.h"
#include "app/models/RoleBase.h"
#include "vz/Clock.h"

using namespace activity_type;

ActivityModel::ActivityModel()
{
    onMessage(&ActivityModel::onActivityBaseDataQueryRes);
    onMessage(&ActivityModel::onActivityBaseDataNotify);
    onMessage(&ActivityModel::onActivityDataNotify);
    onMessage(&ActivityModel::setFestivalFlag);
    every(1, [this] { update(); });
    query();
}

void ActivityModel::updateActivities(const google::protobuf::RepeatedPtrField<msg::ActivityBaseData>& activities)
{
    for (auto& activity : activities)
        activities_[activity.ac_type()] = activity;
    update();
}

/// The server has changed some activities: `is_expired` says that the client's data is no longer true, not that the
/// activity ends.
void ActivityModel::onActivityDataNotify(const msg::ActivityDataNotify& notice)
{
    bool concernsHubs = false;
    for (auto& activity : notice.activities_data()) {
        if (!activity.is_expired())
            continue;
        switch (activity.ac_type()) {
        case AC_N_ACTIVITY: // multiplied drops
            send(msg::ActivityDropQueryReq());
            break;
        case AC_EXCHANGE:
        case AC_TASK:
        case AC_DISCOUNT:
            concernsHubs = true;
            break;
        default:
            query();
        }
    }
    if (concernsHubs)
        app.events.dispatch(UPDATE_FESTIVAL_DATA_CHANGE_EVENT); // the hub that is open loads its activities again
}

const msg::ActivityBaseData* ActivityModel::getActivityDataByType(int64_t type) const
{
    auto found = activities_.find(type);
    return found == activities_.end() ? nullptr : &found->second;
}

/// Whether the activity is running. The turntable is also shown for a while after its end.
static bool isOpen(const msg::ActivityBaseData& activity)
{
    int64_t now = vz::Clock::get().serverTime();
    auto isWithin = [now](auto& data) { return data.start_time() <= now && now <= data.end_time(); };
    switch (activity.ac_type()) {
    case AC_SHAKE_DIAMOND:
        return isWithin(activity.sd_data());
    case AC_TURNTABLE:
        return isWithin(activity.lt_data()) ||
               (activity.lt_data().start_time_show() <= now && now <= activity.lt_data().end_time_show());
    case AC_SHENJIANG:
        return isWithin(activity.th_date());
    case AC_HAPPYBUY:
        return isWithin(activity.gb_date());
    case AC_LONGJING:
        return isWithin(activity.td_date());
    }
    return false;
}

void ActivityModel::update()
{
    updateIcons();
    notifyChangedDrops();
    notifyBegunAndEnded();
}

void ActivityModel::updateIcons()
{
    constexpr std::pair<int, int> ICONS[] = {{FUNCTION_SHAKE_DIAMOND, AC_SHAKE_DIAMOND},
                                             {FUNCTION_TUENTABLE, AC_TURNTABLE},
                                             {FUNCTION_LIMIT_HERO, AC_SHENJIANG},
                                             {FUNCTION_GUILD_HAPPYBUY, AC_HAPPYBUY},
                                             {FUNCTION_LIMIT_DRAGON_CRYSTAL, AC_LONGJING}};
    for (auto [function, type] : ICONS) {
        auto activity = getActivityDataByType(type);
        show(function, activity && isOpen(*activity) && app.role().isOpen(function));
    }
    show(FUNCTION_FESTIVAL, isFestivalOn_ && app.role().isOpen(FUNCTION_FESTIVAL));
}

/// In some activities of the operators the modes' prizes are worth more.
void ActivityModel::notifyChangedDrops()
{
    std::vector<int64_t> drops;
    for (int kind = ACTIVITY_PARADISEBOX; kind <= ACTIVITY_ARENAPOINTS; kind++)
        drops.push_back(app.role().getActivityDropValueByType(kind));
    if (std::exchange(drops_, drops) != drops)
        app.events.dispatch(UPDATE_N_ACTIVITY_TIP_EVENT);
}

/// Each hub of activities lists those that are open. Notifies the hubs in which one has begun or ended since the last
/// call.
void ActivityModel::notifyBegunAndEnded()
{
    std::set<int> hubs;
    for (auto& summary : summaries_) {
        bool isOpenNow = summary.isNow();
        if (isOpenNow == summary.is_open)
            continue;
        summary.is_open = isOpenNow;
        // There are three hubs, but the event knows only two: that of returning players is notified as the festival's.
        hubs.insert(summary.pos == ACTIVITY_POS_NORMAL ? ACTIVITY_POS_NORMAL : ACTIVITY_POS_FESTIVAL);
    }
    for (int hub : hubs)
        app.events.dispatch(UPDATE_FESTIVAL_OPEN_CHANGE_EVENT, hub);
}

void ActivityModel::show(int64_t function, bool isShown)
{
    if (isShown == open_.contains(function))
        return;
    if (isShown)
        open_.insert(function);
    else
        open_.erase(function);
    app.events.dispatch(UPDATE_ACTIVITY_ICON_EVENT, {function, isShown});
}

// --- the operators' activities

/// The festival itself begins or ends, not one of its activities.
void ActivityModel::setFestivalFlag(const msg::CelebrateFestivalNotify& notice)
{
    isFestivalOn_ = notice.status();
    update();
    app.events.dispatch(UPDATE_FESTIVAL_OPEN_CHANGE_EVENT, WHOLE_FESTIVAL); // so no hub has to load its list again
}

bool ActivityModel::Summary::isNow() const
{
    int64_t now = vz::Clock::get().serverTime();
    return start_time < now && now < end_time;
}

void ActivityModel::addGMActivityData(const msg::ActivitySimpleDataQueryRes& list)
{
    summaries_.clear();
    for (auto& group : list.simple_data())
        for (auto& info : group.infos()) {
            Summary summary{.pos = info.pos(),
                            .start_time = info.sw().start_time(),
                            .end_time = info.sw().end_time(),
                            .is_open = false};
            summary.is_open = summary.isNow();
            summaries_.push_back(summary);
        }
}
