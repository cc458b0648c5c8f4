#pragma once
#include "app/views/relic/RHRecordPanel.h"

namespace relic {

/// Chooses how often to explore: once, five times, or until all pieces are found.
class RHRobAllStonePanel : public LayerDialog
{
public:
    using Begin = std::function<void(RHRecordPanel::Run run, bool usesPellets)>;
    explicit RHRobAllStonePanel(Begin begin);
    void build() override;

private:
    Begin begin_;
    bool usesPellets_ = false;
};

}
