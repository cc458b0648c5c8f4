#pragma once
#include "app/models/ModelBase.h"
#include "app/rules/carnival.h"
#include "app/rules/displayInfo.h"
#include "message/carnival.pb.h"
#include "message/login.pb.h"

namespace table {
class CarnivalInfo;
}

/// The opening carnival: fourteen days from the player's first, each with its tasks and offers. `app.CarnivalModel`
class CarnivalModel : public ModelBase
{
public:
    CarnivalModel();
    static CarnivalModel& get();

    using Row = table::CarnivalInfo;
    static constexpr vz::Event<Prizes> CARNIVAL_AWARD_SHOW{"CARNIVAL_AWARD_SHOW"};
    static constexpr vz::Event<> CARNIVAL_PROGRESS{"CARNIVAL_PROGRESS"};

    enum Period { ENDED, PRIZES, TASKS };

    /// The carnival that runs today.
    Carnival carnival() const;
    static int64_t today();
    Period getCarnivelState() const;
    /// Seconds until the period ends.
    int64_t getRestTime() const;

    /// The rows of a day by tab, sorted.
    const std::map<int64_t, std::vector<const Row*>>& getDay(int64_t day) const;
    static int64_t statusOf(const Row& row);
    static int64_t progressOf(const Row& row);
    static bool isOffer(const Row& row);
    /// Whether a tab has something to claim or, with `isShowBuyRed`, an offer that the player may buy.
    bool hasTypeAward(int64_t day, int64_t tab, bool isShowBuyRed = false) const;
    /// The day's first such tab, if it has one.
    std::optional<int64_t> hasDayAward(int64_t day, bool isShowBuyRed = false) const;
    bool getCarnivalRedPot() const;
    struct Start
    {
        int64_t day, tab;
    };
    /// The day and tab that the screen shows first: where there is something to claim, or else the first of all.
    Start getAutoShowInfo() const;
    /// The day of the month of a day of the carnival.
    static int getDateByDay(int64_t day);

    int64_t rewardProgress = 0;
    int64_t progressStatus = 0; // progress up to which prizes were claimed
    int64_t progressSwitch = 0; // 0: there is no great prize
    int64_t getProgressMax() const;
    int64_t getGreatPrize() const; // a drop
    bool isHaveProgressRewardCanGet() const;

    void shopQueryReq();
    void getPrizeReq(int64_t entry);
    void buyItemsReq(const Row& offer);
    void getProgressReward();
    /// Claims the prize for all tasks together. Only the older dialogs have it.
    void getTotalPrize();

private:
    bool canBuy(const Row& offer) const;
    void onCarnivalShopQueryRes(const msg::CarnivalShopQueryRes& reply);
    void onCarnivalGetAwardRes(const msg::CarnivalGetAwardRes& reply);
    void onCarnivalProgressAwardRes(const msg::CarnivalProgressAwardRes& reply);
    template<class Request>
    void sendForCarnival(Request request); // tells which carnival it is about

    std::map<int64_t, std::map<int64_t, std::vector<const Row*>>> days_;
};
