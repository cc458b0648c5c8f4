#pragma once
#include "app/manager/events/draws.h"
#include "app/manager/events/role.h"
#include "app/models/ModelBase.h"
#include "app/rules/things.h"
#include "message/draw.pb.h"

/// A draw that is open for some days and has one great prize. Every draw brings points; points open boxes, and places
/// among all players bring prizes at the end.
class TimedDrawModel : public ModelBase
{
public:
    vz::Events events;
    static constexpr vz::Event<> MAIN_DATA{"TIMED_HERO_MAIN_DATA_GET_EVENT"};
    static constexpr vz::Event<GachaShowData> GACHA{"TIMED_HERO_GACHA_SUCCES_EVENT"};
    static constexpr vz::Event<int> BOX{"TIMED_HERO_GET_SCORE_BOX_SUCCES"}; // from 1
    static constexpr vz::Event<> RECORDS{"TimedHeroRecordNotify"};
    static constexpr vz::Event<> PLACES{"LUCKY_RANK_DATA_UPDATE_EVENT"};
    static constexpr vz::Event<> LUCKIEST{"OPEN_LUCKY_RANK_PANEL_EVENT"};
    static constexpr vz::Event<> PRAISED{"LUCKY_PANEL_PARISE_SUCCESS_EVENT"};

    virtual void requestMainData() = 0;
    void requestLuckyLadder() { send(msg::TimedHeroLuckyLadderReq()); }
    void requstLuckyPraise(int64_t id) { ask(&msg::TimedHeroLuckyPraiseReq::set_id, id); }
    /// Nothing happens while the answer to the last one is awaited.
    void requestGacha(bool ten);
    void requestGetScoreBox(int box);

    struct Prize // that the draw is about
    {
        int64_t entry = 0, category = 0, tryStage = 0;
    };
    struct Tier
    {
        std::string title;
        int64_t score;
        Prizes awards;
    };
    /// Nothing before the server has answered.
    bool hasMainData() const { return hasMainData_; }
    const Prize& prize() const { return prize_; }
    int64_t startTime() const { return start_; }
    int64_t endTime() const { return end_; }
    int64_t showEnds() const { return showEnds_; } // the ranking can be read for a while longer
    int64_t getOneCost() const { return oneCost_; }
    int64_t getTenCost() const { return tenCost_; }
    bool isFree() const { return stats_.free_used() == 0; }
    const msg::TimedHeroStats& stats() const { return stats_; }
    const std::vector<Prizes>& boxes() const { return boxes_; }
    const std::vector<int64_t>& boxPoints() const { return boxPoints_; }
    const std::vector<Tier>& getRankingInfos() const { return tiers_; }
    const std::vector<msg::TimedHeroLadderRow>& ladder() const { return ladder_; }
    /// The newest first.
    const std::vector<msg::TimedSummonRecord>& records() const { return records_; }
    /// Who found a great prize with the fewest draws; one of them can be praised each day.
    const std::vector<msg::TimedHeroLuckyRow>& luckiest() const { return luckiest_; }
    bool canPraise() const { return canPraise_; }
    int64_t vip() const { return vip_; } // that the rules name
    /// That take part, with this one.
    const std::vector<std::string>& servers() const { return servers_; }

protected:
    TimedDrawModel();
    virtual void sendGacha(bool ten) = 0;
    virtual void sendBox(int box) = 0;

    template<class Detail>
    void takeDetail(const Detail& detail);
    void takeLadder(const google::protobuf::RepeatedPtrField<msg::TimedHeroLadderRow>& places);
    void addRecords(const google::protobuf::RepeatedPtrField<msg::TimedSummonRecord>& records);
    void drawn(const google::protobuf::RepeatedPtrField<msg::ClientPrizeEntry>& prizes, bool ten);
    void boxOpened(int64_t boxes, int64_t index);
    void takeLuckiest(const msg::TimedHeroLuckyLadderRes& reply);
    void praised(const msg::TimedHeroLuckyPraiseRes& reply);

    bool hasMainData_ = false;
    Prize prize_;
    int64_t start_ = 0, end_ = 0, showEnds_ = 0;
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
    std::set<int64_t> newHeroes_; // of the last draw: they come before the answer
};

/// A hero, or a dragon crystal, on this server.
class TimedHeroModel : public TimedDrawModel
{
public:
    enum Type { HERO = 0, CRYSTAL = 1 };
    explicit TimedHeroModel(Type type);
    void requestMainData() override;

private:
    void sendGacha(bool ten) override;
    void sendBox(int box) override;
    void take(const msg::TimedHeroQueryRes& reply);
    void takeGacha(const msg::TimedHeroGachaRes& reply, const msg::TimedHeroGachaReq& asked);
    void takeBox(const msg::TimedHeroPointAwardRes& reply, const msg::TimedHeroPointAwardReq& asked);
    void takeNews(const msg::TimedSummonNotify& news);

    Type type_;
};

/// A hero for all servers of a group.
class LimitedTimeGodModel : public TimedDrawModel
{
public:
    LimitedTimeGodModel();
    void requestMainData() override;

private:
    void sendGacha(bool ten) override;
    void sendBox(int box) override;
    void take(const msg::GlobalTimedHeroQueryRes& reply);
    void takeGacha(const msg::GlobalTimedHeroGachaRes& reply, const msg::GlobalTimedHeroGachaReq& asked);
    void takeBox(const msg::GlobalTimedHeroPointAwardRes& reply, const msg::GlobalTimedHeroPointAwardReq& asked);
};
