#pragma once
#include "app/manager/constants/festival.h"
#include "app/models/ModelBase.h"
#include "app/rules/displayInfo.h"
#include "message/activity.pb.h"
#include "message/carnival.pb.h"
#include "message/festival.pb.h"

/// An activity in the list of its hub.
struct GMActivityTab
{
    std::string keyName; // "task_101"
    int64_t eType = 0;   // `FestivalDefine::TYPE_TASK`, TYPE_EXCHANGE or TYPE_DISCOUNT
    int64_t entry = 0;
    std::string short_title;
    msg::ClientActivitySwitch sw;
    int64_t pos = 0;
    int64_t sort = 0;
    int64_t client_mark = 0;
    int64_t icon = 0; // image/configImage/activityIcon

    /// Whether the player may use the function that `client_mark` names; true when it names none.
    bool isUnlocked() const;
};

/// A row of an activity: a task, an exchange or an offer.
struct GMActivityTask
{
    enum State { NotYet, Ready, Done };

    int64_t entry = 0;
    int64_t activity_entry = 0;
    State state = NotYet;
    int64_t sort = 0, sortIndex = 0; // ascending
    Prizes costs, prizes;
    int64_t total = 1, times = 0; // how often it can be claimed, and has been

    // Of tasks
    int64_t kind = 0;
    std::string task_memo; // what to do
    int64_t total_progress = 0, left_progress = 0;
    bool daily = false;
    std::string now_arg;
    std::vector<int64_t> args;

    // Of offers; `costs` is the price
    int64_t prime_cost = 0;
    int64_t discount = 0; // the price in tenths of `prime_cost`; 0: no discount
};

struct GMActivityDetail
{
    std::string keyName;
    int64_t entry = 0;
    int64_t ac_type = 0;
    int64_t pos = 0;
    std::string title, short_title;
    std::string desc; // "|" begins a new line
    int64_t start_time = 0, end_time = 0;
    int64_t funId = 0; // its client mark
    int64_t keeper = 0;
    std::string says;
    FestivalDefine::TaskShowType specialType = FestivalDefine::TASK_SHOW_TYPE_NORAML;
    bool isSorted = false; // `tasks` keep this order, also when one has been claimed
    std::vector<GMActivityTask> tasks;
    std::vector<GMActivityTask> tasks2; // tasks to pay something each day, shown as a row of days
    int64_t getDay = 0;                 // the last of these days whose prize has been claimed
};

/// The operators' activities of one hub: the list, the rows of each, and what the player claims or buys. Lives with the
/// hub, which also shares its events: a panel dispatches what the player wants, and the hub calls the model.
class FestivalActivityModel : public ModelBase
{
public:
    /// `hub` is an `ActivityPlace`, such as ACTIVITY_POS_FESTIVAL.
    explicit FestivalActivityModel(int hub);
    ~FestivalActivityModel() override;

    vz::Events events;
    static constexpr vz::Event<> FESTIVAL_UPDATE_WHOLE{"FESTIVAL_UPDATE_WHOLE"}; // the list
    static constexpr vz::Event<> FESTIVAL_UPDATE_CUR_PANEL{"FESTIVAL_UPDATE_CUR_PANEL"};
    static constexpr vz::Event<> FESTIVAL_UPDATE_RED_POINT{"FESTIVAL_UPDATE_RED_POINT"};
    /// What the player claimed or bought, to show it.
    static constexpr vz::Event<Prizes> FESTIVAL_SHOW_GET_PRIZE_ITEM_1{"FESTIVAL_SHOW_GET_PRIZE_ITEM_1"};
    // From panels
    struct TaskAction
    {
        GMActivityTask data;
        int64_t num = 1;
    };
    static constexpr vz::Event<TaskAction> FESTIVAL_GET_PRIZE_TASK{"FESTIVAL_GET_PRIZE_TASK"};
    static constexpr vz::Event<TaskAction> FESTIVAL_GET_PRIZE_EXCHANGE{"FESTIVAL_GET_PRIZE_EXCHANGE"};
    static constexpr vz::Event<TaskAction> FESTIVAL_GET_PRIZE_DISCOUNT{"FESTIVAL_GET_PRIZE_DISCOUNT"};

    // --- the list of activities
    void reqActivityDynamic() { send(msg::ActivitySimpleDataQueryReq()); }
    /// The activities that are open now, sorted, for the tabs on the hub's left side.
    std::vector<GMActivityTab> getLeftSimpleData() const;
    /// The time window of the first open one in the server's list; empty when there is none.
    msg::ClientActivitySwitch getOneTimeInfo() const;

    // --- the rows of an activity
    /// Null until the server has answered; then FESTIVAL_UPDATE_CUR_PANEL comes.
    const GMActivityDetail* getItemDataByKeyName(const std::string& keyName);
    /// Requests the activity's rows. Its key is its type and number, such as "task_101".
    void reReqDataByKey(const std::string& keyName);
    /// The others' rows may have changed, and are loaded again when they are needed.
    void forgetAllBut(const std::string& keyName);

    void reqRedPointInfo();
    bool getRedPotByKeyName(const std::string& keyName) const;

    // --- claiming, exchanging, buying: one request at a time
    void finishTask(const TaskAction& action);
    void exchange(const TaskAction& action);
    void buy(const TaskAction& action);

private:
    void onActivitySimpleDataQueryRes(const msg::ActivitySimpleDataQueryRes& reply);
    void onQueryActivityRes(const msg::QueryActivityRes& reply);
    void onActivityExchangeQueryRes(const msg::ActivityExchangeQueryRes& reply);
    void onActivityMallQueryRes(const msg::ActivityMallQueryRes& reply);
    void onActivityRedPointsQueryRes(const msg::ActivityRedPointsQueryRes& reply);
    void storeDetail(GMActivityDetail detail);
    /// Presents the prizes for signing in on several days as an activity like the others.
    void dealSpecialLogin();

    bool begin(const TaskAction& action, Prizes prizes);
    void onFinishActivityTaskRes(const msg::FinishActivityTaskRes& reply);
    void onLoginAccumulateRewardRes(const msg::LoginAccumulateRewardRes&);
    void onActivityExchangeRes(const msg::ActivityExchangeRes&);
    void onActivityMallBuyRes(const msg::ActivityMallBuyRes&);
    void onRefused(const Reply& reply);
    /// Ends the pending request: shows its prizes, and counts it in its row. Returns the row; null if it is unknown by
    /// now.
    GMActivityTask* end(const char* kind);

    int hub_;
    std::vector<GMActivityTab> tabs_; // of all hubs
    std::map<std::string, GMActivityDetail> details_;
    std::set<std::string> dots_;
    std::optional<TaskAction> pending_;
    Prizes prizes_; // of the pending request
};
