#pragma once
#include "app/views/common/LayerDialog.h"
#include "app/views/tournament/match.h"

namespace tournament {

/// The fights of a match, with buttons to watch them.
class GroupMatchReportPanel : public LayerDialog
{
public:
    using Play = std::function<void(const msg::MatchReport::Fight& fight)>;
    GroupMatchReportPanel(msg::MatchReport report, Play play);
    void build() override;

private:
    void showSide(Side side);
    void showFight(const msg::MatchReport::Fight& fight, float y);

    msg::MatchReport report_;
    Play play_;
};

}
