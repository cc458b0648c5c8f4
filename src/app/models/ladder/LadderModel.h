#pragma once
#include "app/manager/events/ladder.h"
#include "app/models/ModelBase.h"

/// The requests of the real-time ladder. During the search for an opponent no notification covers the screen.
class LadderModel : public ModelBase
{
public:
    LadderModel();
    ~LadderModel() override;

    void RealtimeLadderReq() { send(msg::RealtimeQueryInfoReq()); }
    void beginLadderReq() { send(msg::RealtimeMatchingReq()); }
    void ladderCancel();
    void realtimeDailyAwardReq(int64_t entry) { ask(&msg::RealtimeDailyAwardReq::set_entry, entry); }
    enum Catalog { HighestGrade = 1, Own = 2 };
    void realtimeProgressReq(Catalog catalog) { ask(&msg::RealtimeProgressReq::set_catalog, catalog); }
    enum Season { ThisSeason = 1, LastSeason = 2 };
    /// Splits a guid, which is valid on all servers, into the player's id and district.
    static std::pair<int64_t, int64_t> getIdAndDistrict(std::string_view guid);
    void requestLadderRanking(Season season) { ask(&msg::RealtimeLadderReq::set_catalog, season); }

private:
    void searchAgainAfterLogin();
    void onRealtimeMatchingRes(const msg::RealtimeMatchingRes&);
    void onRealtimeMatchingCancelRes(const msg::RealtimeMatchingCancelRes& reply);
    void onRealtimeLadderRes(const msg::RealtimeLadderRes& reply, const msg::RealtimeLadderReq& request);
    static void forbidNotify(bool on);

    bool isSearching_ = false;
    bool isReplyOutdated_ = false; // the reply to the first request is still to come, but its search has ended
};
