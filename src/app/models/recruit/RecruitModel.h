#pragma once
#include "app/models/ModelBase.h"
#include "message/draw.pb.h"
#include "table/draws.pb.h"

/// Calling heroes by draws: what the pools cost, when one is free, and what comes.
class RecruitModel : public ModelBase
{
public:
    RecruitModel();

    static constexpr int64_t COMMON = 1000, DIAMOND = 2000;
    vz::Events events;
    static constexpr vz::Event<> CHANGED{"CHANGED"};
    struct Result
    {
        int64_t pool = 0;
        bool isTen = false;
        std::vector<msg::ClientPrizeEntry> prizes;
    };
    static constexpr vz::Event<Result> DRAWN{"DRAWN"};

    /// Nothing until the server has answered.
    const msg::GachaPoolState* state(int64_t pool) const;
    bool isFree(int64_t pool) const;
    /// Tickets go first; they and diamonds are never mixed.
    std::pair<int64_t, int64_t> price(int64_t pool, bool isTen) const; // item and amount
    /// Who can come, the rarest first.
    std::vector<int64_t> heroesOf(int64_t pool) const;
    /// False while an answer is awaited, or when the player can't pay: then it has told him.
    bool draw(int64_t pool, bool isTen);

private:
    void take(const msg::QueryGachaRes& reply);
    void takeResult(const msg::GachaRes& reply);
    void forget(); // what the server has refused

    std::map<int64_t, msg::GachaPoolState> states_;
    std::optional<std::pair<int64_t, bool>> pending_;
};
