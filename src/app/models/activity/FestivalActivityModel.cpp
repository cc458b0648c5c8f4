#include "app/models/activity/FestivalActivityModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/functions.h"
#include "app/manager/events/login.h"
#include "app/models/RoleModel.h"
#include "app/models/UserModel.h"
#include "app/models/activity/ActivityModel.h"
#include "app/rules/prize.h"
#include "message/login.pb.h"
#include "table/rewards.pb.h"
#include "table/tasks.pb.h"
#include "vz/Clock.h"
#include "vz/Text.h"

using namespace FestivalDefine;

namespace {

int64_t now()
{
    return vz::Clock::get().serverTime();
}

bool isOpen(const msg::ClientActivitySwitch& window)
{
    return window.start_time() < now() && now() < window.end_time();
}

std::string keyOf(int64_t type, int64_t entry)
{
    const char* kind = KEY_NAME_TASK;
    if (type == TYPE_EXCHANGE)
        kind = KEY_NAME_EXCHANGE;
    else if (type == TYPE_DISCOUNT)
        kind = KEY_NAME_DISCOUNT;
    return fmt::format("{}_{}", kind, entry);
}

/// The number of an activity's picture. The operators write it as a code: "001" to "005" mean the pictures 301 to 305,
/// any other code is the picture's own number.
int64_t iconOf(const std::string& code)
{
    auto number = static_cast<int64_t>(vz::toNumber(code).value_or(0));
    bool isShortened = code.size() == 3 && number >= 1 && number <= 5;
    return isShortened ? 300 + number : number;
}

/// The fields that all three types of reply share.
template<class Reply>
GMActivityDetail detailOf(int64_t type, int64_t entry, const Reply& reply)
{
    return {.keyName = keyOf(type, entry),
            .entry = entry,
            .ac_type = type,
            .pos = reply.pos(),
            .title = reply.title(),
            .short_title = reply.short_title(),
            .keeper = reply.keeper(),
            .says = reply.says()};
}

bool ownsCost(const msg::ClientPrizeEntry& cost)
{
    auto& role = *app.roleModel;
    int64_t held =
        cost.category() == TYPE_ARTIFACT ? role.getArtifactCount(cost.refer()) : role.getItemNum(cost.refer());
    return held >= cost.amount();
}

/// Whether the player has done the task, or owns what the exchange costs. An offer for sale is always ready: only the
/// purchase checks whether he can pay.
bool isReady(const GMActivityTask& row, int64_t type)
{
    if (type == TYPE_TASK)
        return row.left_progress >= row.total_progress; // `left_progress`: what he has done so far
    return type != TYPE_EXCHANGE || std::ranges::all_of(row.costs, ownsCost);
}

/// Sets whether a row can be claimed now, and the number by which the list is sorted.
void updateState(GMActivityTask& row, int64_t type)
{
    bool isUsedUp = row.times >= row.total;
    if (isUsedUp)
        row.state = GMActivityTask::Done;
    else
        row.state = isReady(row, type) ? GMActivityTask::Ready : GMActivityTask::NotYet;

    row.sortIndex = row.sort;
    if (type == TYPE_EXCHANGE) { // exchanges with the same `sort` are ordered by their discount
        constexpr int64_t ABOVE_ANY_DISCOUNT = 1000;
        row.sortIndex = row.sort * ABOVE_ANY_DISCOUNT + row.discount;
    }
}

/// The last day of payments whose prize the player has claimed; 0: none.
int64_t lastClaimedDay(const std::vector<GMActivityTask>& paidDays)
{
    int64_t last = 0;
    for (auto& row : paidDays)
        if (row.state == GMActivityTask::Done && !row.args.empty())
            last = std::max(last, row.args[0]); // the number of the day
    return last;
}

std::string memoOf(int64_t kind, bool daily, int64_t goal)
{
    auto row = app.configUtils->getActivityTaskInfo(kind);
    if (!row || row->desc().empty())
        return "";
    bool hasDailyText = daily && row->desc_size() > 1; // the second one
    return text(row->desc(hasDailyText ? 1 : 0), {goal});
}

}

bool GMActivityTab::isUnlocked() const
{
    return !app.configUtils->getFunctionByEntry(client_mark) || app.roleModel->isOpen(client_mark);
}

FestivalActivityModel::FestivalActivityModel(int hub) : hub_(hub)
{
    onReply(&FestivalActivityModel::onActivitySimpleDataQueryRes);
    onReply(&FestivalActivityModel::onQueryActivityRes);
    onReply(&FestivalActivityModel::onActivityExchangeQueryRes);
    onReply(&FestivalActivityModel::onActivityMallQueryRes);
    onReply(&FestivalActivityModel::onActivityRedPointsQueryRes);
    onReply(&FestivalActivityModel::onFinishActivityTaskRes);
    onReply(&FestivalActivityModel::onLoginAccumulateRewardRes);
    onReply(&FestivalActivityModel::onActivityExchangeRes);
    onReply(&FestivalActivityModel::onActivityMallBuyRes);
    onRefusal(&FestivalActivityModel::onRefused);
    // The prizes for signing in on several days (LJDL) aren't requested like other activities: the model builds their
    // rows from the player's state. After a lost connection that state has been loaded anew.
    listen(app.userModel->events, EVENT_LOGIN_SUCCESS, [this] {
        if (details_.contains(keyOf(TYPE_TASK, FUNCTION_LJDL)))
            dealSpecialLogin();
    });
}

FestivalActivityModel::~FestivalActivityModel()
{
    if (app.activityModel)
        app.activityModel->clearGMActivityData(); // it only watches them to notify an open hub
}

// --- the list of activities

/// Stores the activities as tabs for the hub. The activity model gets them, too: it notices when one begins or ends.
void FestivalActivityModel::onActivitySimpleDataQueryRes(const msg::ActivitySimpleDataQueryRes& reply)
{
    if (app.activityModel)
        app.activityModel->addGMActivityData(reply);
    tabs_.clear();
    for (auto& group : reply.simple_data()) {
        int64_t type = group.ac_type();
        bool hasRows = type == TYPE_EXCHANGE || type == TYPE_TASK || type == TYPE_DISCOUNT;
        if (!hasRows) // other types have screens of their own
            continue;
        for (auto& info : group.infos())
            tabs_.push_back({.keyName = keyOf(type, info.id()),
                             .eType = type,
                             .entry = info.id(),
                             .short_title = info.short_title(),
                             .sw = info.sw(),
                             .pos = info.pos(),
                             .sort = info.sort(),
                             .client_mark = info.client_mark(),
                             .icon = iconOf(info.icon())});
    }
    events.dispatch(FESTIVAL_UPDATE_WHOLE);
}

std::vector<GMActivityTab> FestivalActivityModel::getLeftSimpleData() const
{
    std::vector<GMActivityTab> open;
    for (auto& tab : tabs_)
        if (tab.pos == hub_ && isOpen(tab.sw))
            open.push_back(tab);
    std::ranges::stable_sort(open, {}, [](auto& tab) { return std::pair(tab.sort, -tab.entry); });
    return open;
}

msg::ClientActivitySwitch FestivalActivityModel::getOneTimeInfo() const
{
    auto first = std::ranges::find_if(tabs_, [this](auto& tab) { return tab.pos == hub_ && isOpen(tab.sw); });
    return first == tabs_.end() ? msg::ClientActivitySwitch() : first->sw;
}

// --- the rows of an activity

const GMActivityDetail* FestivalActivityModel::getItemDataByKeyName(const std::string& keyName)
{
    if (!details_.contains(keyName))
        reReqDataByKey(keyName);
    auto found = details_.find(keyName); // the prizes for signing in need no request, so they are there already
    if (found == details_.end())
        return nullptr;
    auto& detail = found->second;
    for (auto* rows : {&detail.tasks, &detail.tasks2})
        for (auto& row : *rows)
            updateState(row, detail.ac_type);
    detail.getDay = lastClaimedDay(detail.tasks2);
    return &detail;
}

void FestivalActivityModel::reReqDataByKey(const std::string& keyName)
{
    auto parts = vz::split(keyName, "_");
    auto entry = static_cast<int64_t>(vz::toNumber(parts.back()).value_or(0));
    if (parts.front() == KEY_NAME_EXCHANGE)
        return ask(&msg::ActivityExchangeQueryReq::set_id, entry);
    if (parts.front() == KEY_NAME_DISCOUNT)
        return ask(&msg::ActivityMallQueryReq::set_mall_entry, entry);
    if (parts.front() != KEY_NAME_TASK)
        return;
    if (entry == FUNCTION_LJDL)
        return dealSpecialLogin();
    // The reply to the first request tells whether this is a notice, which is only a text. From then on a notice has a
    // request of its own, with the same reply.
    auto known = details_.find(keyName);
    bool isKnownAsNotice = known != details_.end() && known->second.funId == MARK_NOTICE;
    if (!isKnownAsNotice)
        return ask(&msg::QueryActivityReq::set_entry, entry);
    msg::QueryActivityNoticeReq request;
    request.set_entry(entry);
    send<msg::QueryActivityRes>(request);
}

void FestivalActivityModel::forgetAllBut(const std::string& keyName)
{
    std::erase_if(details_, [&](auto& each) { return each.first != keyName; });
}

void FestivalActivityModel::storeDetail(GMActivityDetail detail)
{
    auto key = detail.keyName;
    details_[key] = std::move(detail);
    events.dispatch(FESTIVAL_UPDATE_CUR_PANEL);
}

void FestivalActivityModel::onQueryActivityRes(const msg::QueryActivityRes& reply)
{
    if (!reply.has_activity())
        return;
    auto& activity = reply.activity();
    auto detail = detailOf(TYPE_TASK, activity.entry(), activity);
    detail.desc = activity.desc();
    detail.start_time = activity.start_time();
    detail.end_time = activity.end_time();
    detail.funId = activity.client_mark();
    for (auto& task : activity.tasks()) {
        // Tasks to pay something each day are kept apart: a panel of their own shows them as a row of days.
        bool isDayOfPayment = task.kind() == ACTIVITY_TASK_RECHARGE_ACCUMULATE_DAILY;
        auto& rows = isDayOfPayment ? detail.tasks2 : detail.tasks;
        rows.push_back({.entry = task.entry(),
                        .activity_entry = activity.entry(),
                        .sort = task.sort(),
                        .prizes = prizesOf(task),
                        .total = task.total_awards(),
                        .times = task.awards(),
                        .kind = task.kind(),
                        .task_memo = memoOf(task.kind(), task.daily(), task.total_progress()),
                        .total_progress = task.total_progress(),
                        .left_progress = task.progress(),
                        .daily = task.daily(),
                        .now_arg = task.now_arg(),
                        .args = {task.args().begin(), task.args().end()}});
    }
    bool hasDaysOfPayment = !detail.tasks2.empty();
    if (hasDaysOfPayment)
        detail.specialType = TASK_SHOW_TYPE_RECHARGE;
    storeDetail(std::move(detail));
}

/// Stores an activity in which players exchange items for others. Each of its rows is one exchange.
void FestivalActivityModel::onActivityExchangeQueryRes(const msg::ActivityExchangeQueryRes& reply)
{
    auto& activity = reply.ex();
    if (activity.tasks().empty())
        return;
    auto detail = detailOf(TYPE_EXCHANGE, activity.id(), activity);
    detail.desc = activity.memo();
    detail.start_time = activity.sw().start_time();
    detail.end_time = activity.sw().end_time();
    detail.funId = activity.client_mark();
    for (auto& row : activity.tasks())
        detail.tasks.push_back({.entry = row.id(),
                                .activity_entry = activity.id(),
                                .sort = row.sort(),
                                .costs = prizesOf(row.ex_bef()),  // what the player has before the exchange
                                .prizes = prizesOf(row.ex_aft()), // and after it
                                .total = row.ex_limit_times(),
                                .times = row.times(),
                                .discount = row.discount()});
    storeDetail(std::move(detail));
}

/// Stores an activity that sells goods at a discount. Each of its rows is one offer.
void FestivalActivityModel::onActivityMallQueryRes(const msg::ActivityMallQueryRes& reply)
{
    if (!reply.has_goods_list())
        return;
    auto& mall = reply.goods_list();
    auto detail = detailOf(TYPE_DISCOUNT, mall.mall_entry(), mall);
    detail.desc = mall.memo();
    detail.start_time = mall.sw().start_time();
    detail.end_time = mall.sw().end_time();
    for (auto& goods : mall.goods_list()) {
        auto price = makePrize(goods.item_id(), goods.cost_amount());
        // The price in tenths of the full one, rounded up.
        int64_t full = goods.prime_cost(), tenths = full > 0 ? (goods.cost_amount() * 10 + full - 1) / full : 0;
        detail.tasks.push_back({.entry = goods.entry(),
                                .activity_entry = mall.mall_entry(),
                                .sort = goods.entry(),
                                .costs = {price},
                                .prizes = prizesOf(goods),
                                .total = goods.buy_limit_times(),
                                .times = goods.goods_buy_count(),
                                .prime_cost = full,
                                .discount = tenths});
    }
    storeDetail(std::move(detail));
}

void FestivalActivityModel::dealSpecialLogin()
{
    constexpr int64_t TEXT_TITLE = 150961, TEXT_RULE = 9500944, TEXT_DAYS = 410042, TEXT_SAYS = 48814;
    constexpr int64_t LAMPLIGHTER = 6021;
    GMActivityDetail detail{.keyName = keyOf(TYPE_TASK, FUNCTION_LJDL),
                            .entry = FUNCTION_LJDL,
                            .ac_type = TYPE_TASK,
                            .title = text(TEXT_TITLE),
                            .short_title = text(TEXT_TITLE),
                            .desc = text(TEXT_RULE),
                            .keeper = LAMPLIGHTER,
                            .says = text(TEXT_SAYS),
                            .isSorted = true};
    auto dropOf = [](int64_t days) {
        auto row = app.configUtils->row<table::LoginAccumulate>(days);
        return row ? row->drops() : 0;
    };
    enum { CLAIMABLE_FIRST = 1, THEN_TO_COME, CLAIMED_LAST };
    for (auto& row : app.roleModel->getLoginAccumulate()) {
        bool isClaimed = row.stats() == LOGIN_CLAIMED;
        int64_t days = row.carnival_entry(); // the row's number is also how many days it asks for
        detail.tasks.push_back({.entry = days,
                                .activity_entry = FUNCTION_LJDL,
                                .sort = isClaimed                        ? CLAIMED_LAST
                                        : row.stats() == LOGIN_CLAIMABLE ? CLAIMABLE_FIRST
                                                                         : THEN_TO_COME,
                                .prizes = app.roleModel->getItemsByDropId(dropOf(days)),
                                .times = isClaimed,
                                .task_memo = text(TEXT_DAYS, {days}),
                                .total_progress = days,
                                .left_progress = row.progress()});
    }
    std::ranges::sort(detail.tasks, {}, [](auto& row) { return std::pair(row.sort, row.entry); });
    storeDetail(std::move(detail));
}

// --- red dots

/// Asks for the red dots of the hub's activities. The server sends those of the festival's hub on their own, and those
/// of the other two hubs together.
void FestivalActivityModel::reqRedPointInfo()
{
    ask(&msg::ActivityRedPointsQueryReq::set_icon_type,
        hub_ == ACTIVITY_POS_FESTIVAL ? ACTIVITY_POS_FESTIVAL : ACTIVITY_POS_NORMAL);
}

void FestivalActivityModel::onActivityRedPointsQueryRes(const msg::ActivityRedPointsQueryRes& reply)
{
    dots_.clear();
    for (auto& group : reply.value()) {
        // Offers for sale have no dots.
        bool canHaveDots = group.ac_type() == TYPE_EXCHANGE || group.ac_type() == TYPE_TASK;
        if (canHaveDots)
            for (int64_t entry : group.ac_entry())
                dots_.insert(keyOf(group.ac_type(), entry));
    }
    // The dot for signing in on several days (LJDL) comes with the player's state instead.
    bool hasLoginDot = app.roleModel->getRedPointState(FUNCTION_LJDL) == 1;
    if (hasLoginDot)
        dots_.insert(keyOf(TYPE_TASK, FUNCTION_LJDL));
    events.dispatch(FESTIVAL_UPDATE_RED_POINT);
}

bool FestivalActivityModel::getRedPotByKeyName(const std::string& keyName) const
{
    return dots_.contains(keyName);
}

// --- claiming, exchanging, buying

/// Notes what the player claims or buys, and its prizes, which are shown when the server has agreed. False while an
/// earlier request is pending.
bool FestivalActivityModel::begin(const TaskAction& action, Prizes prizes)
{
    // The great prize for several days of payments lies in a box that opens slowly. It is claimed only when the box is
    // open, and the player may just have claimed another prize.
    if (pending_)
        return false;
    pending_ = action;
    prizes_ = std::move(prizes);
    return true;
}

void FestivalActivityModel::finishTask(const TaskAction& action)
{
    if (!begin(action, action.data.prizes))
        return;
    if (action.data.activity_entry == FUNCTION_LJDL)
        return ask(&msg::LoginAccumulateRewardReq::set_entry, action.data.entry);
    ask<msg::FinishActivityTaskReq>([&](auto& request) {
        request.set_activity_entry(action.data.activity_entry);
        request.set_task_entry(action.data.entry);
    });
}

void FestivalActivityModel::exchange(const TaskAction& action)
{
    if (begin(action, action.data.prizes))
        ask<msg::ActivityExchangeReq>([&](auto& request) {
            request.set_ex_id(action.data.activity_entry);
            request.set_ex_task_id(action.data.entry);
        });
}

void FestivalActivityModel::buy(const TaskAction& action)
{
    auto shown = action.data.prizes; // what one piece contains
    // By the game's rules, only the festival's hub shows all pieces that were bought. The others show one.
    bool showsAllPieces = hub_ == ACTIVITY_POS_FESTIVAL;
    if (showsAllPieces)
        for (auto& prize : shown)
            prize.set_amount(prize.amount() * action.num);
    if (begin(action, std::move(shown)))
        ask<msg::ActivityMallBuyReq>([&](auto& request) {
            request.set_goods_entry(action.data.entry);
            request.set_goods_buy_count(action.num);
            request.set_mall_entry(action.data.activity_entry);
        });
}

/// When claiming, exchanging or buying has failed, loads the activity's rows again: the server may have done it before
/// the connection broke.
void FestivalActivityModel::onRefused(const Reply& reply)
{
    const char* kind = nullptr; // of the activity; null if the reply is only a list that couldn't be loaded
    if (is<msg::FinishActivityTaskRes>(reply.body) || is<msg::LoginAccumulateRewardRes>(reply.body))
        kind = KEY_NAME_TASK;
    else if (is<msg::ActivityExchangeRes>(reply.body))
        kind = KEY_NAME_EXCHANGE;
    else if (is<msg::ActivityMallBuyRes>(reply.body))
        kind = KEY_NAME_DISCOUNT;
    if (!kind || !pending_)
        return;
    auto failed = *std::exchange(pending_, std::nullopt);
    reReqDataByKey(fmt::format("{}_{}", kind, failed.data.activity_entry));
    reqRedPointInfo();
}

GMActivityTask* FestivalActivityModel::end(const char* kind)
{
    if (!pending_)
        return nullptr;
    auto action = *std::exchange(pending_, std::nullopt);
    events.dispatch(FESTIVAL_SHOW_GET_PRIZE_ITEM_1, std::exchange(prizes_, {}));
    auto detail = details_.find(fmt::format("{}_{}", kind, action.data.activity_entry));
    if (detail == details_.end())
        return nullptr;
    for (auto* rows : {&detail->second.tasks, &detail->second.tasks2})
        for (auto& row : *rows)
            if (row.entry == action.data.entry) {
                row.times += action.num;
                return &row;
            }
    return nullptr;
}

void FestivalActivityModel::onFinishActivityTaskRes(const msg::FinishActivityTaskRes& reply)
{
    if (auto row = end(KEY_NAME_TASK); row && reply.has_task()) {
        row->now_arg = reply.task().now_arg();
        row->left_progress = reply.task().progress();
        row->times = reply.task().awards();
    }
    events.dispatch(FESTIVAL_UPDATE_CUR_PANEL);
}

void FestivalActivityModel::onLoginAccumulateRewardRes(const msg::LoginAccumulateRewardRes&)
{
    if (auto row = end(KEY_NAME_TASK))
        app.roleModel->markLoginClaimed(row->entry);
    events.dispatch(FESTIVAL_UPDATE_CUR_PANEL);
}

void FestivalActivityModel::onActivityExchangeRes(const msg::ActivityExchangeRes&)
{
    end(KEY_NAME_EXCHANGE);
    events.dispatch(FESTIVAL_UPDATE_CUR_PANEL);
}

void FestivalActivityModel::onActivityMallBuyRes(const msg::ActivityMallBuyRes&)
{
    end(KEY_NAME_DISCOUNT);
    events.dispatch(FESTIVAL_UPDATE_CUR_PANEL);
}
