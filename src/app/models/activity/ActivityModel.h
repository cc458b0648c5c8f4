#pragma once
#include "app/models/ModelBase.h"
#include "app/models/activity/OldRolesModel.h"
#include "message/activity.pb.h"
#include "message/festival.pb.h"

/// Knows which of the operators' activities are open now, for their icons on the home screen: `app.activityModel`.
class ActivityModel : public ModelBase
{
public:
    ActivityModel();
    void query() { send(msg::ActivityBaseDataQueryReq()); }

    /// An activity as the server last described it; null for a type that it didn't name. Types are those of
    /// `activity_type`.
    const msg::ActivityBaseData* getActivityDataByType(int64_t type) const;
    bool isGMActivityIconVisible(int64_t function) const { return open_.contains(function); }

    /// Takes the new list of the activities in all hubs, to notify a hub when one of its activities begins or ends. GM
    /// stands for the operators.
    void addGMActivityData(const msg::ActivitySimpleDataQueryRes& list);
    void clearGMActivityData() { summaries_.clear(); }

    OldRolesModel oldRoles; // kept until the day changes

private:
    struct Summary
    {
        int64_t pos;
        int64_t start_time, end_time; // seconds; both exclusive
        bool is_open;
        bool isNow() const;
    };
    void setFestivalFlag(const msg::CelebrateFestivalNotify& notice);
    void show(int64_t function, bool isShown);
    void onActivityBaseDataQueryRes(const msg::ActivityBaseDataQueryRes& reply) { updateActivities(reply.abd()); }
    void onActivityBaseDataNotify(const msg::ActivityBaseDataNotify& notice) { updateActivities(notice.abd()); }
    void updateActivities(const google::protobuf::RepeatedPtrField<msg::ActivityBaseData>& activities);
    void onActivityDataNotify(const msg::ActivityDataNotify& notice);
    void update();
    void updateIcons();
    void notifyChangedDrops();
    void notifyBegunAndEnded();

    std::map<int64_t, msg::ActivityBaseData> activities_;
    std::set<int64_t> open_;     // functions
    std::vector<int64_t> drops_; // factor for each `MultipleDrop`
    bool isFestivalOn_ = false;
    std::vector<Summary> summaries_;
};
