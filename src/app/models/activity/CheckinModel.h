#pragma once
#include "app/manager/constants/activities.h"
#include "app/models/PayingModel.h"
#include "app/rules/displayInfo.h"
#include "message/activity.pb.h"
#include "table/rewards.pb.h"

/// The daily check-in of a month. Lives with its page.
class CheckinModel : public PayingModel
{
public:
    CheckinModel();

    vz::Events events;
    static constexpr vz::Event<> QUERY_SUCCESS{"QUERY_SUCCESS"};
    struct Signed
    {
        int64_t item = 0, amount = 0;
        bool isBonus = false;
    };
    static constexpr vz::Event<Signed> DAILY_CHECK_SUCCESS{"DAILY_CHECK_SUCCESS"};
    static constexpr vz::Event<Prizes> DAILY_TOTAL_SUCCESS{"DAILY_TOTAL_SUCCESS"};

    void QueryCheckinInfo() { send(msg::CheckinQueryReq()); }
    void DailyCheck() { send(msg::CheckinSignReq()); }
    void DailyTotalCheck() { send(msg::CheckinTotalAwardReq()); }

    /// The prizes of the month, a row for each day.
    const std::vector<const table::CheckinInfo*>& days() const { return days_; }
    int64_t today() const { return today_; }
    Checkin isDailyChecked(int64_t day) const;
    /// True for today until it is signed, and again once the VIP level has become high enough to multiply the prize.
    bool canSign(int64_t day) const;

    int64_t daysSigned() const { return daysSigned_; }
    /// 0 when the player has had all prizes for a total of days.
    int64_t daysForNextPrize() const { return daysForNextPrize_; }
    /// The drop of the prize that comes next for the total of days; 0 when the player has had all such prizes.
    int64_t totalDrop() const;

private:
    void query() override { QueryCheckinInfo(); }
    void onCheckinQueryRes(const msg::CheckinQueryRes& reply);
    void onCheckinSignRes(const msg::CheckinSignRes& reply);
    void onCheckinTotalAwardRes(const msg::CheckinTotalAwardRes& reply);

    std::vector<const table::CheckinInfo*> days_;
    int64_t today_ = 0, daysSigned_ = 0, daysForNextPrize_ = 0;
    Checkin sign_ = CHECKIN_OPEN;
};
