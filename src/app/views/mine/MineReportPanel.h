#pragma once
#include "app/models/mine/MineModel.h"
#include "app/views/common/ReportPanel.h"

namespace mine {

/// Attacks on the player's points, and their results.
class MineReportPanel : public ReportPanel
{
public:
    explicit MineReportPanel(std::shared_ptr<MineModel> model);
    void build() override;

private:
    void showReports(const std::vector<msg::MineDefenceReport>& reports);

    std::shared_ptr<MineModel> model_;
};

}
