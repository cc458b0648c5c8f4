#pragma once
#include "app/manager/screens/campaign.h"
#include "app/views/common/LayerDialog.h"
#include "message/campaign.pb.h"

namespace campaign {

/// Players who have won a stage lately; their fights can be replayed.
class ClearsPanel : public LayerDialog
{
public:
    /// `back` is where a replay returns to.
    ClearsPanel(msg::StageRecordRes clears, LevelViewParam back);
    void build() override;

private:
    vz::Ptr<Node> makeRow(const msg::StageClear& clear) const;

    msg::StageRecordRes clears_;
    LevelViewParam back_;
};

}
