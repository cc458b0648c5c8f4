#pragma once
#include "app/manager/events/recruit.h"
#include "app/manager/events/role.h"
#include "app/models/ModelBase.h"
#include "app/rules/displayInfo.h"
#include "message/recruit.pb.h"

/// A draw that is open for some days and has one main prize. Each draw gives points. Points open boxes, and a ranking
/// of all players gives prizes at the end.
class TimedDrawModel : public ModelBase
{
public:
    vz::Events events;
    static constexpr vz::Event<> MAIN_DATA{"TIMED_HERO_MAIN_DATA_GET_EVENT"};
    static constexpr vz::Event<GachaShowData> GACHA{"TIMED_HERO_GACHA_SUCCES_EVENT"};
    static constexpr vz::Event<int> BOX{"TIMED_HERO_GET_SCORE_BOX_SUCCES"}; // number of the box, from 1
    static constexpr vz::Event<> RECORDS{"TimedHeroRecordNotify"};
    static constexpr vz::Event<> PLACES{"LUCKY_RANK_DATA_UPDATE_EVENT"};
    static constexpr vz::Event<> LUCKIEST{"OPEN_LUCKY_RANK_PANEL_EVENT"};
    static constexpr vz::Event<> PRAISED{"LUCKY_PANEL_PARISE_SUCCESS_EVENT"};

    virtual void requestMainData() = 0;
    void requestLuckyLadder() { send(msg::TimedHeroLuckyLadderReq()); }
    void requstLuckyPraise(int64_t id) { ask(&msg::TimedHeroLuckyPraiseReq::set_id, id); }
    void requestGacha(bool ten);
    void requestGetScoreBox(int box);

    struct Prize // the main prize
    {
        int64_t entry = 0, category = 0, trialStage = 0;
    };
    struct Tier
    {
        std::string title;
        int64_t score;
        Prizes awards;
    };
    /// Whether the server has answered.
    bool hasMainData() const { return hasMainData_; }
    const Prize& prize() const { return prize_; }
    int64_t startTime() const { return start_; }
    int64_t endTime() const { return end_; }
    int64_t shownUntil() const { return shownUntil_; } // then the screen closes; draws may end before
    int64_t getOneCost() const { return oneCost_; }
    int64_t getTenCost() const { return tenCost_; }
    bool isFree() const { return stats_.free_used() == 0; }
    const msg::TimedHeroStats& stats() const { return stats_; }
    const std::vector<Prizes>& boxes() const { return boxes_; }
    const std::vector<int64_t>& boxPoints() const { return boxPoints_; }
    const std::vector<Tier>& getRankingInfos() const { return tiers_; }
    const std::vector<msg::TimedHeroLadderRow>& ladder() const { return ladder_; }
    /// Newest first.
    const std::vector<msg::TimedSummonRecord>& records() const { return records_; }
    /// Players who won the main prize with the fewest draws. One of them can be praised each day.
    const std::vector<msg::TimedHeroLuckyRow>& luckiest() const { return luckiest_; }
    bool canPraise() const { return canPraise_; }
    int64_t vip() const { return vip_; } // the VIP level that the rules mention
    /// All servers that take part, including this one.
    const std::vector<std::string>& servers() const { return servers_; }

protected:
    TimedDrawModel();
    virtual void sendGacha(bool ten) = 0;
    virtual void sendBox(int box) = 0;

    template<class Detail>
    void setDetail(const Detail& detail);
    template<class Detail>
    void setTiers(const Detail& detail);
    void setLadder(const google::protobuf::RepeatedPtrField<msg::TimedHeroLadderRow>& places);
    void addRecords(const google::protobuf::RepeatedPtrField<msg::TimedSummonRecord>& records);
    void onDrawn(const google::protobuf::RepeatedPtrField<msg::ClientPrizeEntry>& prizes, bool ten);
    void onBoxOpened(int64_t boxes, int64_t index);
    void onTimedHeroLuckyLadderRes(const msg::TimedHeroLuckyLadderRes& reply);
    void onTimedHeroLuckyPraiseRes(const msg::TimedHeroLuckyPraiseRes& reply);

    bool hasMainData_ = false;
    Prize prize_;
    int64_t start_ = 0, end_ = 0, shownUntil_ = 0;
    int64_t oneCost_ = 0, tenCost_ = 0, vip_ = 0;
    msg::TimedHeroStats stats_;
    std::vector<Prizes> boxes_;
    std::vector<int64_t> boxPoints_;
    std::vector<Tier> tiers_;
    std::vector<msg::TimedHeroLadderRow> ladder_;
    std::vector<msg::TimedSummonRecord> records_;
    std::vector<msg::TimedHeroLuckyRow> luckiest_;
    bool canPraise_ = false;
    std::vector<std::string> servers_;

private:
    std::set<int64_t> newHeroes_; // heroes from the last draw: their notifications come before its reply
};

/// The draw of one server, for a hero or a dragon crystal.
class TimedHeroModel : public TimedDrawModel
{
public:
    enum Type { HERO = 0, CRYSTAL = 1 };
    explicit TimedHeroModel(Type type);
    void requestMainData() override;

private:
    void sendGacha(bool ten) override;
    void sendBox(int box) override;
    void onTimedHeroQueryRes(const msg::TimedHeroQueryRes& reply);
    void onTimedHeroGachaRes(const msg::TimedHeroGachaRes& reply, const msg::TimedHeroGachaReq& request);
    void onTimedHeroPointAwardRes(const msg::TimedHeroPointAwardRes& reply, const msg::TimedHeroPointAwardReq& request);
    void onTimedSummonNotify(const msg::TimedSummonNotify& notice);

    Type type_;
};

/// The draw for a hero that a group of servers shares.
class LimitedTimeGodModel : public TimedDrawModel
{
public:
    LimitedTimeGodModel();
    void requestMainData() override;

private:
    void sendGacha(bool ten) override;
    void sendBox(int box) override;
    void onGlobalTimedHeroQueryRes(const msg::GlobalTimedHeroQueryRes& reply);
    void onGlobalTimedHeroQueryServersRes(const msg::GlobalTimedHeroQueryServersRes& reply);
    void onGlobalTimedHeroGachaRes(const msg::GlobalTimedHeroGachaRes& reply,
                                   const msg::GlobalTimedHeroGachaReq& request);
    void onGlobalTimedHeroPointAwardRes(const msg::GlobalTimedHeroPointAwardRes& reply,
                                        const msg::GlobalTimedHeroPointAwardReq& request);
};
