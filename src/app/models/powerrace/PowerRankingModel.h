#pragma once
#include "app/models/rankings/RankingModel.h"

class HeroModel;

/// The power ranking in a server's first week: the best players and their prizes, and goals for everybody.
class PowerRankingModel : public vz::Owner
{
public:
    PowerRankingModel();

    /// Called when the ranking has been loaded.
    std::function<void()> onRanking;

    struct Place
    {
        RankingModel::Row who;
        int64_t rank = 0, ability = 0;
        int64_t award = 0; // drop
    };
    /// The places with a prize, the best first.
    std::vector<Place> getRankingAwardAry() const;
    /// The player's own place; empty until the ranking has been loaded.
    struct Standing
    {
        Place place;       // rank 0: not listed
        bool isIn = false; // wins a prize
    };
    std::optional<Standing> getSelfRankingInfo() const;
    static int64_t getAwardByRanking(int64_t rank);

    struct Goal
    {
        int64_t power = 0, award = 0;
    };
    /// Sorted from the highest.
    static std::vector<Goal> getPowerAwardAry();

    /// The hero that the winner gets.
    static constexpr int64_t getHeroEntry() { return 4011; }
    static HeroModel* getHeroInfo();

    /// "9800", "12萬", "12.5萬"
    static std::string getFormatStr(int64_t ability);
    struct Time
    {
        int64_t days = 0;
        std::string clock = "00:00:00";
    };
    static Time getTimeForamt(int64_t seconds);
    /// Seconds until the ranking closes; 0 or less afterwards.
    static int64_t getTimeLeft();

private:
    const RankingModel::Page* page() const;

    RankingModel rankings_;
};
