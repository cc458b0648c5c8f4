#include "app/models/activity/CheckinModel.h"
#include "app/config/ConfigUtils.h"
#include "app/models/RoleBase.h"

CheckinModel::CheckinModel()
{
    onReply(&CheckinModel::onCheckinQueryRes);
    onReply(&CheckinModel::onCheckinSignRes);
    onReply(&CheckinModel::onCheckinTotalAwardRes);
}

void CheckinModel::onCheckinQueryRes(const msg::CheckinQueryRes& reply)
{
    sign_ = static_cast<Checkin>(reply.status());
    daysSigned_ = reply.progress_now();
    daysForNextPrize_ = reply.progress_total();
    today_ = reply.day();
    days_.clear();
    for (auto& row : app.configUtils->getTable<table::CheckinInfo>())
        if (row.month() == reply.daily_month())
            days_.push_back(&row);
    events.dispatch(QUERY_SUCCESS);
}

Checkin CheckinModel::isDailyChecked(int64_t day) const
{
    return day < today_ ? CHECKIN_COMPLETE : day == today_ ? sign_ : CHECKIN_OPEN;
}

bool CheckinModel::canSign(int64_t day) const
{
    bool isInMonth = day >= 1 && day <= std::ssize(days_);
    if (day != today_ || !isInMonth)
        return false;
    if (sign_ == CHECKIN_OPEN)
        return true;
    // From this VIP level on the day's prize is multiplied. A player who reaches the level only after signing can sign
    // once more, for the rest of the prize. With that the day is CHECKIN_COMPLETE.
    int64_t vipForMore = days_[static_cast<size_t>(day) - 1]->vip();
    return sign_ == CHECKIN_SIGNED && app.role().getVip() >= vipForMore;
}

int64_t CheckinModel::totalDrop() const
{
    auto row = app.configUtils->row<table::CheckinTotal>(daysForNextPrize_);
    return row ? row->drop_id() : 0;
}

void CheckinModel::onCheckinSignRes(const msg::CheckinSignRes& reply)
{
    if (sign_ == CHECKIN_OPEN) // signing again, for the VIP prize, doesn't count as another day
        daysSigned_++;
    today_ = reply.day();
    sign_ = static_cast<Checkin>(reply.status());
    Signed result{.amount = reply.amount(), .isBonus = reply.is_bonus()};
    if (today_ >= 1 && today_ <= std::ssize(days_))
        result.item = days_[static_cast<size_t>(today_) - 1]->refer_id();
    events.dispatch(DAILY_CHECK_SUCCESS, result);
}

void CheckinModel::onCheckinTotalAwardRes(const msg::CheckinTotalAwardRes& reply)
{
    daysSigned_ = reply.progress_now();
    daysForNextPrize_ = reply.progress_total();
    events.dispatch(DAILY_TOTAL_SUCCESS, prizesOf(reply));
}
