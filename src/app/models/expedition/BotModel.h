#pragma once
#include "app/models/ModelBase.h"
#include "app/rules/displayInfo.h"
#include "message/expedition.pb.h"
#include "table/towers.pb.h"

class HeroModel;

/// Expeditions: heroes leave for a site, and come back hours later with what they found. `app.botModel`
class BotModel : public ModelBase
{
public:
    BotModel();
    static BotModel& get();

    vz::Events events;
    static constexpr vz::Event<> BOT_GET_INFO_CPL{"BOT_GET_INFO_CPL"};
    static constexpr vz::Event<> BOT_GET_DETAIL_INFO_CPL{"BOT_GET_DETAIL_INFO_CPL"};
    static constexpr vz::Event<> BOT_START_SUCCESS{"BOT_START_SUCCESS"};
    static constexpr vz::Event<Prizes> BOT_GET_REWARD_CPL{"BOT_GET_REWARD_CPL"};

    using Site = table::RuinExplorersName;
    enum class State { Idle, Running, Finished };
    struct Expedition
    {
        int64_t endTime = 0; // server time in seconds; 0: no expedition
        std::vector<int64_t> heroes = {};
        Prizes found = {}; // so far

        State state() const;
    };
    const Expedition& expedition(int64_t site) { return expeditions_[site]; }

    void getAllStatus() { send(msg::RuinExplorersQueryReq()); }
    void getDetailInfo(int64_t site) { ask(&msg::RuinExplorersJoinInfoReq::set_scence_id, site); }
    void startBot(int64_t site, const std::vector<int64_t>& heroes);
    void getReward(int64_t site) { ask(&msg::RuinExplorersReceiveReq::set_scence_id, site); }

    /// Heroes who aren't on an expedition, the highest grade first. After one they are available again once its prizes
    /// are claimed.
    std::vector<HeroModel*> getSortedHeroList() const;
    bool isAway(int64_t hero) const;

private:
    void onRuinExplorersQueryRes(const msg::RuinExplorersQueryRes& reply);
    void onRuinExplorersJoinInfoRes(const msg::RuinExplorersJoinInfoRes& reply,
                                    const msg::RuinExplorersJoinInfoReq& request);
    void onRuinExplorersPlayRes(const msg::RuinExplorersPlayRes& reply, const msg::RuinExplorersPlayReq& request);
    void onRuinExplorersReceiveRes(const msg::RuinExplorersReceiveRes& reply,
                                   const msg::RuinExplorersReceiveReq& request);

    std::map<int64_t, Expedition> expeditions_;
};
