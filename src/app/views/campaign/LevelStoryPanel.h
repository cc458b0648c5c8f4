#pragma once
#include "app/models/campaign/Stage.h"
#include "app/views/common/LayerDialog.h"

namespace campaign {

/// Replays the stories of passed stages.
class LevelStoryPanel : public LayerDialog
{
public:
    LevelStoryPanel();
    void build() override;

private:
    vz::Ptr<vz::Node> row(const Stage& stage);
};

}
