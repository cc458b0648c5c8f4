#pragma once
#include "app/manager/constants/festival.h"
#include "app/models/ModelBase.h"
#include "app/rules/things.h"
#include "message/activity.pb.h"
#include "message/carnival.pb.h"
#include "message/festival.pb.h"

/// An activity in the list of its hub.
struct GMActivityTab
{
    std::string keyName; // "task_101"
    int64_t eType = 0;   // `FestivalDefine::TYPE_TASK` and its kin
    int64_t entry = 0;
    std::string short_title;
    msg::ClientActivitySwitch sw;
    int64_t pos = 0;
    int64_t sort = 0;
    int64_t client_mark = 0;
    int64_t icon = 0; // image/configImage/activityIcon

    /// The function that its mark names, where it names one, is open to the player.
    bool isUnlocked() const;
};

/// A row of an activity: something to do, to exchange or to buy.
struct GMActivityTask
{
    enum State { NotYet, Ready, Done };

    int64_t entry = 0;
    int64_t activity_entry = 0;
    State state = NotYet;
    int64_t sort = 0, sortIndex = 0; // the smallest first
    Prizes costs, prizes;
    int64_t total = 1, times = 0; // how often it can be had, and was

    // Of a task
    int64_t kind = 0;
    std::string task_memo; // what to do
    int64_t total_progress = 0, left_progress = 0;
    bool daily = false;
    std::string now_arg;
    std::vector<int64_t> args;

    // Of a good, whose price is its cost
    int64_t prime_cost = 0;
    int64_t discount = 0; // in tenths of that; 0 for none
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
    std::vector<GMActivityTask> tasks;
    std::vector<GMActivityTask> tasks2; // those for paying on several days
    int64_t getDay = 0;                 // the last of these days whose prize was claimed
};

/// The operators' activities of one hub: what runs, what each holds, and what the player takes of it. Lives with the
/// hub. Its panels and the hub meet in its events: a panel says what the player wants, the hub asks for it here.
class FestivalActivityModel : public ModelBase
{
public:
    /// `pos` is an `ActivityPlace`.
    explicit FestivalActivityModel(int pos);
    ~FestivalActivityModel() override;

    vz::Events events;
    static constexpr vz::Event<> FESTIVAL_UPDATE_WHOLE{"FESTIVAL_UPDATE_WHOLE"}; // the list
    static constexpr vz::Event<> FESTIVAL_UPDATE_CUR_PANEL{"FESTIVAL_UPDATE_CUR_PANEL"};
    static constexpr vz::Event<> FESTIVAL_UPDATE_RED_POINT{"FESTIVAL_UPDATE_RED_POINT"};
    /// What was asked for has come.
    static constexpr vz::Event<Prizes> FESTIVAL_SHOW_GET_PRIZE_ITEM_1{"FESTIVAL_SHOW_GET_PRIZE_ITEM_1"};
    // From panels
    struct Wish
    {
        GMActivityTask data;
        int64_t num = 1;
    };
    static constexpr vz::Event<Wish> FESTIVAL_GET_PRIZE_TASK{"FESTIVAL_GET_PRIZE_TASK"};
    static constexpr vz::Event<Wish> FESTIVAL_GET_PRIZE_EXCHANGE{"FESTIVAL_GET_PRIZE_EXCHANGE"};
    static constexpr vz::Event<Wish> FESTIVAL_GET_PRIZE_DISCOUNT{"FESTIVAL_GET_PRIZE_DISCOUNT"};

    // --- what runs
    void reqActivityDynamic() { send(msg::ActivitySimpleDataQueryReq()); }
    /// Those that are open now, in their order.
    std::vector<GMActivityTab> getLeftSimpleData() const;
    /// When the first of them ends and began; empty when there is none.
    msg::ClientActivitySwitch getOneTimeInfo() const;

    // --- what an activity holds
    /// Nothing until the server has told; FESTIVAL_UPDATE_CUR_PANEL says so.
    const GMActivityDetail* getItemDataByKeyName(const std::string& keyName);
    void reReqDataByKey(const std::string& keyName);

    void reqRedPointInfo();
    bool getRedPotByKeyName(const std::string& keyName) const;

    // --- what the player takes; one thing at a time
    void finishTask(const Wish& wish);
    void exchange(const Wish& wish);
    void buy(const Wish& wish);

private:
    void listCame(const msg::ActivitySimpleDataQueryRes& reply);
    void tasksCame(const msg::QueryActivityRes& reply);
    void exchangeCame(const msg::ActivityExchangeQueryRes& reply);
    void goodsCame(const msg::ActivityMallQueryRes& reply);
    void dotsCame(const msg::ActivityRedPointsQueryRes& reply);
    void keep(GMActivityDetail detail);
    /// The days of coming back, as an activity like the others.
    void dealSpecialLogin();

    bool begin(const Wish& wish, Prizes prizes);
    void taskFinished(const msg::FinishActivityTaskRes& reply);
    void loginClaimed(const msg::LoginAccumulateRewardRes&);
    void exchanged(const msg::ActivityExchangeRes&);
    void bought(const msg::ActivityMallBuyRes&);
    void failed(const Reply& reply);
    /// Shows its prizes and gives the row that it was for; none when its activity isn't known any more.
    GMActivityTask* end(const char* kind);

    int pos_;
    std::vector<GMActivityTab> tabs_; // of all hubs
    std::map<std::string, GMActivityDetail> details_;
    std::set<std::string> dots_;
    std::optional<Wish> asked_;
    Prizes awards_; // to be shown when the answer comes
};
