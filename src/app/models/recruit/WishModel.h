#pragma once
#include "app/models/ModelBase.h"
#include "app/rules/things.h"
#include "message/login.pb.h"
#include "message/wish.pb.h"

namespace table {
class DipperChestInfo;
class DipperLevelInfo;
class DipperPrizePoolInfo;
}

/// The wish tree: how far it has grown, what it can give, and what the player may still wish for today.
/// `app.wishModel`, kept from one visit to the next.
class WishModel : public ModelBase
{
public:
    WishModel();
    /// The one that lives, made when it is first needed.
    static WishModel& get();

    static constexpr vz::Event<> WISH_REFRESH_VIEW{"wish_refresh_view"};
    static constexpr vz::Event<Prizes> WISH_GACHA_RES{"wish_gacha_res"};
    static constexpr vz::Event<int> WISH_PROGRESS_OPEN_BOX{"wish_progress_open_box"}; // from 1
    static constexpr vz::Event<int64_t> WISH_TASK_REWARD{"wish_task_reward"};

    void queryInfoReq() { send(msg::DipperQueryReq()); }
    /// Nothing happens while the answer to the last one is awaited.
    void wishGachaReq();
    void quitReq() { send(msg::DipperQuitReq()); }
    void getProgressBoxRewardReq(int chest);
    void getTaskRewardReq(int64_t task);

    /// Nothing before the server's first answer.
    const std::optional<msg::DipperPlayer>& player() const { return player_; }
    const std::vector<msg::DipperRecord>& records() const { return records_; }

    const table::DipperLevelInfo* getWishTreeLevelVo() const;
    const table::DipperPrizePoolInfo* getWishLevelPrizesVo() const;
    const table::DipperChestInfo* getWishCurrChestVo() const;
    int64_t getWishValue() const;
    /// How much faster the tree grows: a fraction. Yesterday's tasks have yesterday's.
    double getAccleRate() const;
    double getYesAccleRate() const;
    bool getProgressBoxStatus(int chest) const;
    /// A task is done, and the tree hasn't grown by it yet.
    static bool hasTaskToClaim();
    int64_t getRestTimes() const;

    struct WishPrize
    {
        int64_t category = 0, entry = 0, amount = 0;
        std::optional<int64_t> max_num, rateNum; // the share of draws in percent
    };
    static std::vector<WishPrize> parseJsonPrizes(std::string_view text);
    /// 25000 as 2萬.
    static std::string numToSt(int64_t amount);

private:
    void take(const msg::DipperQueryRes& reply);
    void wished(const msg::DipperGachaRes& reply);
    void chestOpened(const msg::DipperBoxAwardRes& reply);
    void taskRewarded(const msg::DipperTaskAwardRes& reply);
    double rateOf(int64_t days) const;
    template<class Rows>
    auto rowOfLevel(const Rows& rows) const -> decltype(&*rows.begin());

    std::optional<msg::DipperPlayer> player_;
    std::vector<msg::DipperRecord> records_;
};
