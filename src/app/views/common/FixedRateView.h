#pragma once
#include "app/manager/App.h"
#include "app/views/common/BaseView.h"
#include <optional>

/// A screen with its own frame rate while it is on top, whatever the player's setting.
class FixedRateView : public BaseView
{
public:
    explicit FixedRateView(double interval = 1 / 30.) : interval_(interval) {}
    void onFocus() override
    {
        // A screen that can't be left gets the focus again without having lost it. Then its own rate is already set.
        if (!previousInterval_)
            previousInterval_ = std::exchange(app.frameInterval, interval_);
    }
    double onLoseFocus() override
    {
        if (previousInterval_)
            app.frameInterval = *std::exchange(previousInterval_, {});
        return BaseView::onLoseFocus();
    }

private:
    double interval_; // seconds
    std::optional<double> previousInterval_;
};
