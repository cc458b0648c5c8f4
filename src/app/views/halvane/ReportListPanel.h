#pragma once
#include "app/models/halvane/HalvaneModel.h"
#include "app/views/common/ReportPanel.h"

namespace halvane {

/// The player's latest fights, with buttons to watch them.
class ReportListPanel : public ReportPanel
{
public:
    explicit ReportListPanel(std::shared_ptr<HalvaneModel> model);
    void build() override;

private:
    void showReports(const std::vector<HalvaneModel::Report>& reports);

    std::shared_ptr<HalvaneModel> model_;
};

}
