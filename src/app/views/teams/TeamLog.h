#pragma once
#include "app/models/teams/TeamLevelModel.h"
#include "app/views/common/LayerDialog.h"

namespace teams {

/// The player's latest fights, with buttons to watch them.
class TeamLog : public LayerDialog
{
public:
    using Watch = std::function<void(const msg::TeamLogRow&)>;
    TeamLog(const msg::TeamLogRes& log, Watch watch);
    void build() override;

private:
    vz::Ptr<Node> rowOf(const msg::TeamLogRow& fight);

    msg::TeamLogRes log_;
    Watch watch_;
};

}
