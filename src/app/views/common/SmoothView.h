#pragma once
#include "app/views/common/PacedView.h"

/// A screen full of moving things: the game is drawn twice as often.
class SmoothView : public PacedView
{
public:
    SmoothView() : PacedView(1 / 60.) {}
};
