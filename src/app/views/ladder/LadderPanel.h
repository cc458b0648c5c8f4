#pragma once
#include "app/views/common/Role.h"

namespace ladder {

/// Shown while an opponent is searched for: the player's own hero, and passing heads of others.
class LadderPanel : public vz::Node
{
public:
    LadderPanel();
    void build() override;
    void updateEnterAction();

private:
    void showNext();

    vz::Node* opponentFigure_ = nullptr;
    vz::Timer faces_;
};

}
