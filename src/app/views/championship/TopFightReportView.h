/*
 * Panel of the player's recorded championship fights: building it asks the shared model for them,
 * and the model's reply event fills the rows.
 */
#pragma once
#include "app/models/championship/TopFightModel.h"
#include "app/views/common/ReportPanel.h"

namespace championship {

class TopFightReportView : public ReportPanel
{
public:
    explicit TopFightReportView(std::shared_ptr<TopFightModel> model);
    void build() override;

private:
    void showReports(const std::vector<msg::ChampionshipReport>& reports);

    std::shared_ptr<TopFightModel> model_;
};

}
