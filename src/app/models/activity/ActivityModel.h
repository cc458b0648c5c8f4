#pragma once
#include "app/models/ModelBase.h"
#include "message/activity.pb.h"

/// Which of the operators' activities are open now, for their icons in the town. `app.activityModel`
class ActivityModel : public ModelBase
{
public:
    ActivityModel();
    void query() { send(msg::ActivityBaseDataQueryReq()); }

    /// As last told by the server; nothing for a kind that it didn't name. Kinds are those of `activity_type`.
    const msg::ActivityBaseData* getActivityDataByType(int64_t type) const;
    bool isGMActivityIconVisible(int64_t function) const { return open_.contains(function); }

private:
    void takeReply(const msg::ActivityBaseDataQueryRes& reply) { take(reply.abd()); }
    void takeNews(const msg::ActivityBaseDataNotify& news) { take(news.abd()); }
    void take(const google::protobuf::RepeatedPtrField<msg::ActivityBaseData>& activities);
    void askAgain(const msg::ActivityDataNotify& news);
    void watch();

    std::map<int64_t, msg::ActivityBaseData> activities_;
    std::set<int64_t> open_; // functions
};
