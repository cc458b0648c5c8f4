#include "app/models/carnival/CarnivalModel.h"
#include "app/manager/constants/tasks.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "table/tasks.pb.h"
#include "vz/Clock.h"
#include "vz/calendar.h"

CarnivalModel::CarnivalModel()
{
    onMessage(&CarnivalModel::onCarnivalShopQueryRes);
    onMessage(&CarnivalModel::onCarnivalGetAwardRes);
    onMessage(&CarnivalModel::onCarnivalProgressAwardRes);
    // After a refusal the state is loaded again: if the connection broke, the server may have done what was requested.
    onRefusal(&CarnivalModel::shopQueryReq);
    for (auto& row : app.configUtils->getTable<Row>()) {
        bool hasPlace = row.where() != "0";                 // a button leads to the place where the task is done
        if (!hasPlace || canGoTo(row.where(), row.extra())) // a task whose place isn't in the game can't be done
            days_[row.open_day()][row.activity_sort()].push_back(&row);
    }
    for (auto& [day, tabs] : days_)
        for (auto& [tab, rows] : tabs)
            std::ranges::stable_sort(rows, {}, [](auto row) { return row->task_sort(); });
}

CarnivalModel& CarnivalModel::get()
{
    if (!app.CarnivalModel)
        app.CarnivalModel = std::make_shared<CarnivalModel>();
    return *app.CarnivalModel;
}

// --- the current carnival

int64_t CarnivalModel::today()
{
    return app.roleModel->getRoleCreatedDays();
}

Carnival CarnivalModel::carnival() const
{
    return carnivalOf(*app.configUtils, today());
}

CarnivalModel::Period CarnivalModel::getCarnivelState() const
{
    auto now = carnival();
    return today() <= now.last ? TASKS : today() <= now.end ? PRIZES : ENDED;
}

int64_t CarnivalModel::getRestTime() const
{
    auto current = carnival();
    int64_t last = getCarnivelState() == TASKS ? current.last : current.end;
    int64_t now = vz::Clock::get().serverTime();
    return std::max<int64_t>(0, vz::dayAfter(now, last + 1 - today()) - now);
}

int CarnivalModel::getDateByDay(int64_t day)
{
    return app.timeUtils.getDateBySec(vz::dayAfter(vz::Clock::get().serverTime(), day - today())).day;
}

// --- tasks

const std::map<int64_t, std::vector<const CarnivalModel::Row*>>& CarnivalModel::getDay(int64_t day) const
{
    static const std::map<int64_t, std::vector<const Row*>> none;
    auto found = days_.find(day);
    return found == days_.end() ? none : found->second;
}

int64_t CarnivalModel::statusOf(const Row& row)
{
    auto record = app.roleModel->getCarnivalByEntry(row.entry());
    return record ? record->stats() : int64_t{TASK_OPEN};
}

int64_t CarnivalModel::progressOf(const Row& row)
{
    auto record = app.roleModel->getCarnivalByEntry(row.entry());
    return record ? record->progress() : 0;
}

bool CarnivalModel::isOffer(const Row& row)
{
    return row.require_type() == TASK_BARGAIN;
}

bool CarnivalModel::canBuy(const Row& offer) const
{
    return today() <= carnival().last && offer.arg_size() >= OFFER_ARGUMENTS && statusOf(offer) == TASK_OPEN &&
           app.roleModel->getVip() >= offer.arg(OFFER_VIP);
}

bool CarnivalModel::hasTypeAward(int64_t day, int64_t tab, bool isShowBuyRed) const
{
    auto now = carnival();
    bool isRunning = now.first <= today() && today() <= now.end, hasDayBegun = day <= today();
    auto rows = getDay(day).find(tab);
    if (!isRunning || !hasDayBegun || rows == getDay(day).end())
        return false;
    return std::ranges::any_of(rows->second, [&](auto row) {
        if (!app.roleModel->getCarnivalByEntry(row->entry()))
            return false; // the server hasn't sent it yet
        if (isOffer(*row))
            return isShowBuyRed && canBuy(*row);
        return statusOf(*row) == TASK_COMPLETE && app.roleModel->getVip() >= row->vip_level();
    });
}

std::optional<int64_t> CarnivalModel::hasDayAward(int64_t day, bool isShowBuyRed) const
{
    for (auto& [tab, rows] : getDay(day))
        if (hasTypeAward(day, tab, isShowBuyRed))
            return tab;
    return {};
}

bool CarnivalModel::getCarnivalRedPot() const
{
    auto start = getAutoShowInfo(); // if any day has something to claim, it is this one
    return hasDayAward(start.day) || isHaveProgressRewardCanGet();
}

CarnivalModel::Start CarnivalModel::getAutoShowInfo() const
{
    auto now = carnival();
    for (int64_t day = now.first; day <= now.last; day++)
        if (auto tab = hasDayAward(day))
            return {day, *tab};
    return {now.first, 1};
}

// --- the great prize

int64_t CarnivalModel::getProgressMax() const
{
    return valueOf(*app.configUtils, "CARNIVAL_MAX_PROGRESS", carnival());
}

int64_t CarnivalModel::getGreatPrize() const
{
    return valueOf(*app.configUtils, "CARNIVAL_PROGRESS_PRIZE", carnival());
}

/// Whether a step has been reached that lies above the last claimed one, `progressStatus`.
bool CarnivalModel::isHaveProgressRewardCanGet() const
{
    return std::ranges::any_of(app.configUtils->getVariable("CARNIVAL_TASK_PRIZE").pairs(), [this](auto& tier) {
        return !tier.empty() && static_cast<double>(progressStatus) < tier[0] &&
               tier[0] <= static_cast<double>(rewardProgress);
    });
}

// --- requests

void CarnivalModel::shopQueryReq()
{
    app.roleModel->carnivalShopQueryReq(carnival().kind);
}

template<class Request>
void CarnivalModel::sendForCarnival(Request request)
{
    request.set_type(carnival().kind);
    send(request);
}

void CarnivalModel::getPrizeReq(int64_t entry)
{
    msg::CarnivalGetAwardReq request;
    request.set_entry(entry);
    sendForCarnival(request);
}

void CarnivalModel::buyItemsReq(const Row& offer)
{
    msg::CarnivalBuyItemReq request;
    request.set_entry(offer.entry());
    sendForCarnival(request);
}

void CarnivalModel::getProgressReward()
{
    sendForCarnival(msg::CarnivalProgressAwardReq());
}

void CarnivalModel::getTotalPrize()
{
    msg::CarnivalTotalAwardReq request;
    request.set_idx(0); // there is only one such prize
    send(request);
}

/// Takes over the player's progress towards the great prize, and the prizes on the way there.
void CarnivalModel::onCarnivalShopQueryRes(const msg::CarnivalShopQueryRes& reply)
{
    if (!reply.has_progress()) // such a reply only tells how many offers were bought
        return;
    rewardProgress = reply.progress();
    progressStatus = reply.status();  // the progress up to which he has claimed the prizes
    progressSwitch = reply.switch_(); // above 0: this carnival has a great prize
    app.events.dispatch(CARNIVAL_PROGRESS);
}

void CarnivalModel::onCarnivalGetAwardRes(const msg::CarnivalGetAwardRes& reply)
{
    app.events.dispatch(CARNIVAL_AWARD_SHOW, {reply.prize().begin(), reply.prize().end()});
    shopQueryReq(); // updates the progress towards the great prize
}

void CarnivalModel::onCarnivalProgressAwardRes(const msg::CarnivalProgressAwardRes& reply)
{
    app.events.dispatch(CARNIVAL_AWARD_SHOW, prizesOf(reply));
    shopQueryReq();
}
