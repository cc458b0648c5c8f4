#pragma once
#include "app/views/common/FixedRateView.h"

/// A screen with much motion: it doubles the frame rate.
class SmoothView : public FixedRateView
{
public:
    SmoothView() : FixedRateView(1 / 60.) {}
};
