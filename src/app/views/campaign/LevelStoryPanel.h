#pragma once
#include "app/models/campaign/Stage.h"
#include "app/views/common/LayerDialog.h"

namespace campaign {

/// The stories of passed stages, to be seen again.
class LevelStoryPanel : public LayerDialog
{
public:
    LevelStoryPanel();
    void build() override;

private:
    vz::Ptr<vz::Node> row(const Stage& stage);
};

}
