#pragma once
#include "app/manager/events/draws.h"
#include "app/manager/events/role.h"
#include "app/models/ModelBase.h"
#include "message/draw.pb.h"

/// Calling heroes by draws: what the pools cost, when one is free, and who comes.
class RecruitModel : public ModelBase
{
public:
    RecruitModel();

    static constexpr int64_t COMMON = 1000, DIAMOND = 2000;

    void QueryGachaReq();
    /// Nothing happens while the answer to the last one is awaited.
    void GachaReq(int64_t pool, bool ten = false);
    bool isWaiting() const { return awaits<msg::GachaReq>(); }

    /// Nothing until the server has answered.
    const msg::GachaPoolState* getGachaDataByEntry(int64_t pool) const;
    bool isFree(int64_t pool) const;
    struct Cost
    {
        int64_t item = 0, amount = 0;
    };
    Cost getCostInfoByEntry(int64_t pool, bool ten = false) const;
    /// Who can come, himself or by his soul stones, the rarest first.
    std::vector<int64_t> heroesOf(int64_t pool) const;

private:
    void setGachaData(const msg::QueryGachaRes& reply);
    void gachaResOver(const msg::GachaRes& reply, const msg::GachaReq& asked);

    std::map<int64_t, msg::GachaPoolState> pools_;
    std::set<int64_t> newHeroes_; // of the last draw: they come before the answer
};
