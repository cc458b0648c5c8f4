#pragma once
#include "app/models/arena/ArenaModel.h"
#include "app/views/common/LayerDialog.h"

namespace arena {

/// The player's last fights in the arena, with buttons to replay and share them.
class BattleReportPanel : public LayerDialog
{
public:
    BattleReportPanel(ArenaModel& model, const msg::ArenaReportRes& reports);
    void build() override;

private:
    vz::Ptr<vz::Node> makeRow(const msg::ArenaReportEntry& report);
    static void share(const msg::ArenaReportEntry& report);
    void showChange(vz::Node& row, int64_t places);
    void addButtons(vz::Node& row, const msg::ArenaReportEntry& report);

    ArenaModel& model_;
    msg::ArenaReportRes reports_;
};

}
