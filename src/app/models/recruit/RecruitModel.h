#pragma once
#include "app/manager/events/recruit.h"
#include "app/manager/events/role.h"
#include "app/models/ModelBase.h"
#include "message/recruit.pb.h"

/// Recruiting heroes by draws: the pools, their prices and free draws, and the heroes in them.
class RecruitModel : public ModelBase
{
public:
    RecruitModel();

    static constexpr int64_t COMMON = 1000, DIAMOND = 2000;

    void QueryGachaReq();
    void GachaReq(int64_t pool, bool ten = false);

    /// Null until the server has answered.
    const msg::GachaPoolState* getGachaDataByEntry(int64_t pool) const;
    bool isFree(int64_t pool) const;
    struct Cost
    {
        int64_t item = 0, amount = 0;
    };
    Cost getCostInfoByEntry(int64_t pool, bool ten = false) const;
    /// Heroes in a pool, as heroes or as soul stones, the rarest first.
    std::vector<int64_t> heroesOf(int64_t pool) const;

private:
    void setGachaData(const msg::QueryGachaRes& reply);
    void gachaResOver(const msg::GachaRes& reply, const msg::GachaReq& request);

    std::map<int64_t, msg::GachaPoolState> pools_;
    std::set<int64_t> newHeroes_; // heroes from the last draw: their notifications come before its reply
};
