#pragma once
#include "app/models/championship/TopFightModel.h"
#include "app/views/common/ReportPanel.h"
#include "app/views/common/versus.h"

namespace championship {

/// The settings with the prizes for places.
inline constexpr const char *LOCAL_PRIZES = "CHAMPIONSHIP_RANK_REWARD",
                            *GROUP_PRIZES = "CHAMPIONSHIP_GROUP_RANK_REWARD";

using Model = std::shared_ptr<TopFightModel>;

/// Shows the search for an opponent, and then the opponent; after that the fight begins.
class TopFightMatchingView : public vz::Node
{
public:
    explicit TopFightMatchingView(Model model);
    void build() override;
    /// Shows so many random figures before the opponent.
    void beginMatch(int64_t strangers);

private:
    void showNext();
    void showFound();
    void giveUp();
    vz::Vec2 feetOf(versus::Side side) const;
    void showSide(versus::Side side, const std::string& name, int64_t hero, int64_t power);

    Model model_;
    vz::Node* opponentFigure_ = nullptr;
    vz::Label* words_ = nullptr;
    int64_t left_ = 0;
    bool isFound_ = false;
    vz::Timer faces_, waiting_;
};

/// Prizes for fights in this season, and for places in the last one.
class TopFightAwardView : public LayerDialog
{
public:
    explicit TopFightAwardView(Model model);
    void build() override;

private:
    struct Goal
    {
        std::string name;
        Prizes prizes;
        bool isReached = false, isClaimed = false;
        std::function<void()> claim;
        std::string progress = {};
    };
    void show();
    void showRow(const Goal& goal, float y);
    Goal rankGoal(int64_t rank, int64_t name, int64_t none, const char* setting, bool isClaimed,
                  std::function<void()> claim) const;

    Model model_;
    vz::Node* list_ = nullptr;
};

class TopFightReportView : public ReportPanel
{
public:
    explicit TopFightReportView(Model model);
    void build() override;

private:
    void showReports(const std::vector<msg::ChampionshipReport>& reports);

    Model model_;
};

/// The result of the last season.
class TopFightSjReview : public LayerDialog
{
public:
    TopFightSjReview(Model model, msg::ChampionshipReview review);
    void build() override;

private:
    Model model_;
    msg::ChampionshipReview review_;
};

/// Opens the rankings of this server and of its group, with the prizes for each place.
void openTopFightRanks(vz::Node& on);

}
