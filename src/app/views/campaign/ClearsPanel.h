#pragma once
#include "app/manager/screens/campaign.h"
#include "app/views/common/LayerDialog.h"
#include "message/campaign.pb.h"

namespace campaign {

/// Who has won a stage lately, and how: each fight can be watched.
class ClearsPanel : public LayerDialog
{
public:
    /// A fight that was watched leads back to that place.
    ClearsPanel(msg::StageRecordRes clears, LevelViewParam back);
    void build() override;

private:
    vz::Ptr<Node> makeRow(const msg::StageClear& clear) const;

    msg::StageRecordRes clears_;
    LevelViewParam back_;
};

}
