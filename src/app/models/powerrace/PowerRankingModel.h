#pragma once
#include "app/models/rankings/RankingModel.h"

class HeroModel;

/// The race for power in a server's first week: the best, what they win, and the goals for everybody.
class PowerRankingModel : public vz::Owner
{
public:
    PowerRankingModel();

    /// The ranking has come.
    std::function<void()> onRanking;

    struct Place
    {
        RankingModel::Row who;
        int64_t rank = 0, ability = 0;
        int64_t award = 0; // drop
    };
    /// The awarded places, the best first.
    std::vector<Place> getRankingAwardAry() const;
    /// Nothing before the ranking has come.
    struct Standing
    {
        Place place;       // rank 0: he isn't listed
        bool isIn = false; // among those who win something
    };
    std::optional<Standing> getSelfRankingInfo() const;
    static int64_t getAwardByRanking(int64_t rank);

    struct Goal
    {
        int64_t power = 0, award = 0;
    };
    /// The highest first.
    static std::vector<Goal> getPowerAwardAry();

    /// Whom the best one takes home.
    static constexpr int64_t getHeroEntry() { return 4011; }
    static HeroModel* getHeroInfo();

    static std::string getFormatStr(int64_t ability);
    struct Time
    {
        int64_t days = 0;
        std::string clock = "00:00:00";
    };
    static Time getTimeForamt(int64_t seconds);
    /// Seconds until it closes, 0 or less afterwards.
    static int64_t getTimeLeft();

private:
    const RankingModel::Page* page() const;

    RankingModel ladder_;
};
