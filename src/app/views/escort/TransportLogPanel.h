#pragma once
#include "app/models/escort/TransportModel.h"
#include "app/views/common/ReportPanel.h"

namespace escort {

/// The latest robberies, by and of the player, with buttons to watch the fights.
class TransportLogPanel : public ReportPanel
{
public:
    explicit TransportLogPanel(msg::TransportLogRes log);
    void build() override;

private:
    msg::TransportLogRes log_;
};

}
