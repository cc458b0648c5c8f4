#pragma once
#include "app/models/ModelBase.h"
#include "app/rules/displayInfo.h"
#include "message/login.pb.h"
#include "message/wish.pb.h"

namespace table {
class DipperChestInfo;
class DipperLevelInfo;
class DipperPrizePoolInfo;
}

/// The wish tree: its growth, its prizes, and the wishes left today: `app.wishModel`. Kept when its screen closes.
class WishModel : public ModelBase
{
public:
    WishModel();
    static WishModel& get();

    static constexpr vz::Event<> WISH_REFRESH_VIEW{"wish_refresh_view"};
    static constexpr vz::Event<Prizes> WISH_GACHA_RES{"wish_gacha_res"};
    static constexpr vz::Event<int> WISH_PROGRESS_OPEN_BOX{"wish_progress_open_box"}; // number of the box, from 1
    static constexpr vz::Event<int64_t> WISH_TASK_REWARD{"wish_task_reward"};

    void queryInfoReq() { send(msg::DipperQueryReq()); }
    void wishGachaReq();
    void quitReq() { send(msg::DipperQuitReq()); }
    void getProgressBoxRewardReq(int box);
    void getTaskRewardReq(int64_t task);

    /// Empty until the server has answered.
    const std::optional<msg::DipperPlayer>& player() const { return player_; }
    const std::vector<msg::DipperRecord>& records() const { return records_; }

    const table::DipperLevelInfo* getWishTreeLevelVo() const;
    const table::DipperPrizePoolInfo* getWishLevelPrizesVo() const;
    const table::DipperChestInfo* getWishCurrChestVo() const;
    int64_t getWishValue() const;
    /// How much faster the tree grows, as a fraction: today, and for yesterday's tasks.
    double getAccleRate() const;
    double getYesAccleRate() const;
    bool getProgressBoxStatus(int box) const;
    /// Whether a completed task hasn't been claimed yet, which makes the tree grow.
    static bool hasTaskToClaim();
    int64_t getRestTimes() const;

    struct WishPrize
    {
        int64_t category, entry, amount;
        std::optional<int64_t> max_num; // the most, if the amount is drawn at random
        std::optional<int64_t> rateNum; // the chance in percent
    };
    /// The text has three to five numbers for each prize, such as "[[20,452,1,3,25],[20,1,8000,8000,75]]".
    static std::vector<WishPrize> parseJsonPrizes(std::string_view text);

private:
    void onDipperQueryRes(const msg::DipperQueryRes& reply);
    void onDipperGachaRes(const msg::DipperGachaRes& reply);
    void onDipperBoxAwardRes(const msg::DipperBoxAwardRes& reply);
    void onDipperTaskAwardRes(const msg::DipperTaskAwardRes& reply);
    template<class Rows>
    auto presentRow(const Rows& rows) const -> decltype(&*rows.begin());

    std::optional<msg::DipperPlayer> player_;
    std::vector<msg::DipperRecord> records_;
};
