#pragma once
#include "app/models/championship/TopFightModel.h"
#include "app/views/common/ReportPanel.h"
#include "app/views/common/versus.h"

namespace championship {

using Model = std::shared_ptr<TopFightModel>;

/// Somebody is looked for, found and shown; then the fight begins.
class TopFightMatchingView : public vz::Node
{
public:
    explicit TopFightMatchingView(Model model);
    void build() override;
    /// So many strangers pass before the one who is meant.
    void beginMatch(int64_t strangers);

private:
    void showNext();
    void showFound();
    void giveUp();
    vz::Vec2 feetOf(versus::Side side) const;
    void showSide(versus::Side side, const std::string& name, int64_t hero, int64_t power);

    Model model_;
    vz::Node* stranger_ = nullptr;
    vz::Label* words_ = nullptr;
    int64_t left_ = 0;
    bool isFound_ = false;
    vz::Timer faces_, waiting_;
};

/// What fights of this season and places of the last one bring.
class TopFightAwardView : public LayerDialog
{
public:
    explicit TopFightAwardView(Model model);
    void build() override;

private:
    struct Award
    {
        std::string name;
        Prizes prizes;
        bool isReached = false, isClaimed = false;
        std::function<void()> claim;
        std::string progress = {};
    };
    void show();
    void showRow(const Award& award, float y);
    Award rankAward(int64_t rank, int64_t name, int64_t none, const char* setting, bool isClaimed,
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

/// How the last season went.
class TopFightSjReview : public LayerDialog
{
public:
    TopFightSjReview(Model model, msg::ChampionshipReview review);
    void build() override;

private:
    Model model_;
    msg::ChampionshipReview review_;
};

/// The best of this server and of its group, and what each place brings.
void openTopFightRanks(vz::Node& on);

}
