#pragma once
#include "app/manager/events/ladder.h"
#include "app/models/ModelBase.h"

/// The messages of the real-time ladder. While an opponent is sought, no news covers the screen.
class LadderModel : public ModelBase
{
public:
    LadderModel();
    ~LadderModel() override;

    void RealtimeLadderReq();
    void beginLadderReq();
    void ladderCancel();
    void realtimeDailyAwardReq(int64_t entry);
    enum Catalog { HighestGrade = 1, Own = 2 };
    void realtimeProgressReq(Catalog catalog);
    enum Season { ThisSeason = 1, LastSeason = 2 };
    void requestLadderRanking(Season season);

private:
    void told(const msg::RealtimeQueryInfoRes& reply);
    void began(const msg::RealtimeMatchingRes&);
    void matched(const msg::RealtimeMatchingNotify& notice);
    void cancelled(const msg::RealtimeMatchingCancelRes& reply);
    void awarded(const msg::RealtimeDailyAwardRes& reply);
    void toldBattles(const msg::RealtimeProgressRes& reply);
    void toldRanking(const msg::RealtimeLadderRes& reply);
    static void forbidNotify(bool on);
};
