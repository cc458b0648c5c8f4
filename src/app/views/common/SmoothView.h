#pragma once
#include "app/views/common/PacedView.h"

/// A screen with much motion: it doubles the frame rate.
class SmoothView : public PacedView
{
public:
    SmoothView() : PacedView(1 / 60.) {}
};
