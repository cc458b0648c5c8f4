#pragma once
#include "app/views/rebirth/RebirthPanel.h"

namespace rebirth {

/// Resets an artifact and returns what was put into it.
class ArtifactRebornPanel : public RebirthPanel
{
public:
    explicit ArtifactRebornPanel(Model model);

private:
    void show() override;
    void pick();
    void celebrate(const Prizes& prizes);

    int64_t artifact_ = 0;
};

}
