#pragma once
#include "app/models/ModelBase.h"
#include "app/rules/displayInfo.h"
#include "message/recruit.pb.h"

/// Astrology: five masters. A reading with one of them can activate the next. Lives as long as its screen.
class AstrologyModel : public ModelBase
{
public:
    AstrologyModel();

    vz::Events events;
    static constexpr vz::Event<> ASTROLOGY_GET_INFO_CPL{"ASTROLOGY_GET_INFO_CPL"};
    struct SummonResult
    {
        Prizes prizes;
        bool isAgain = false;
        int64_t index = 0;
        bool isNext = false; // the next master has become active
    };
    static constexpr vz::Event<SummonResult> ASTROLOGY_SUMMON_SUCCESS{"ASTROLOGY_SUMMON_SUCCESS"};
    /// A request was refused, or not answered for too long.
    static constexpr vz::Event<> ASTROLOGY_RES_ERRO_EVENT{"ASTROLOGY_RES_ERRO_EVENT"};

    void getAllStatus() { send(msg::AstrologyQueryReq()); }
    void startAstrology(int64_t index);
    void masterActive();

    /// Whether the state has been loaded.
    bool getMainState() const { return isLoaded_; }
    int64_t getActiveTimes() const { return readingsToday_; }
    int64_t getBuyTimes() const { return purchasesToday_; }
    bool getActiveByIndex(int64_t index) const;
    /// The master whom the player asks next: the highest active one; 0 without any.
    int64_t getCurIndex() const;

    /// What the player has won since the screen opened: the first prize of each reading.
    const Prizes& getAllRewards() const { return allPrizes_; }
    void recoveryAllRewards() { allPrizes_.clear(); }

    /// False from the start of a reading until its prize has been shown.
    bool getClickEnableFlag() const { return clickEnabled_; }
    void setClickEnableFlag(bool enabled) { clickEnabled_ = enabled; }

    struct Cost
    {
        int64_t item = 0, amount = 0;
    };
    Cost cost(int64_t index) const;
    int64_t heroOfMaster(int64_t index) const; // whose face is shown
    std::vector<int64_t> previewItems(int64_t index) const;
    int64_t getOneBtnNeedVip() const;

private:
    void onAstrologyQueryRes(const msg::AstrologyQueryRes& reply);
    void onAstrologySummonRes(const msg::AstrologySummonRes& reply);
    void onAstrologyMasterActiveRes(const msg::AstrologyMasterActiveRes& reply);
    void setActive(int64_t index, bool awake = true);
    void finishSummon(const SummonResult& result);
    void startErroHandle(); // gives up when no reply comes
    void onFailure();

    std::vector<bool> active_;
    int64_t readingsToday_ = 0;
    int64_t purchasesToday_ = 0;
    bool isLoaded_ = false;
    bool clickEnabled_ = true;
    Prizes allPrizes_;
    vz::Timer timeout_;
};
