#pragma once
#include "app/models/ModelBase.h"
#include "app/models/activity/OldRolesModel.h"
#include "message/activity.pb.h"
#include "message/festival.pb.h"

/// Which of the operators' activities are open now, for their icons in the town. `app.activityModel`
class ActivityModel : public ModelBase
{
public:
    ActivityModel();
    void query() { send(msg::ActivityBaseDataQueryReq()); }

    /// As last told by the server; nothing for a kind that it didn't name. Kinds are those of `activity_type`.
    const msg::ActivityBaseData* getActivityDataByType(int64_t type) const;
    bool isGMActivityIconVisible(int64_t function) const { return open_.contains(function); }

    /// What the hubs of the operators' activities show, so that they hear when one begins or ends.
    void addGMActivityData(const msg::ActivitySimpleDataQueryRes& list);
    void clearGMActivityData() { summaries_.clear(); }

    OldRolesModel oldRoles; // until the day ends

private:
    struct Summary
    {
        int64_t pos;
        int64_t start_time, end_time; // neither is included
        bool is_open;
        bool isNow() const;
    };
    void setFestivalFlag(const msg::CelebrateFestivalNotify& news);
    void show(int64_t function, bool isShown);
    void takeReply(const msg::ActivityBaseDataQueryRes& reply) { take(reply.abd()); }
    void takeNews(const msg::ActivityBaseDataNotify& news) { take(news.abd()); }
    void take(const google::protobuf::RepeatedPtrField<msg::ActivityBaseData>& activities);
    void askAgain(const msg::ActivityDataNotify& news);
    void watch();

    std::map<int64_t, msg::ActivityBaseData> activities_;
    std::set<int64_t> open_;     // functions
    std::vector<int64_t> drops_; // how many times as much of each `MultipleDrop` falls
    bool festivalFlag_ = false;
    std::vector<Summary> summaries_;
};
