#pragma once
#include "app/views/common/Role.h"

namespace ladder {

/// While an opponent is sought: the player's own hero waits, faces of others pass by.
class LadderPanel : public vz::Node
{
public:
    LadderPanel();
    void build() override;
    void updateEnterAction();

private:
    void showNext();

    vz::Node* stranger_ = nullptr;
    vz::Timer faces_;
};

}
