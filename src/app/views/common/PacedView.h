#pragma once
#include "app/manager/App.h"
#include "app/views/common/BaseView.h"
#include <optional>

/// A screen with its own frame rate while it is on top, whatever the player's setting.
class PacedView : public BaseView
{
public:
    explicit PacedView(double interval = 1 / 30.) : interval_(interval) {}
    void onFocus() override
    {
        if (!usualInterval_)
            usualInterval_ = std::exchange(app.frameInterval, interval_);
    }
    double onLoseFocus() override
    {
        if (usualInterval_)
            app.frameInterval = *std::exchange(usualInterval_, {});
        return BaseView::onLoseFocus();
    }

private:
    double interval_; // seconds
    std::optional<double> usualInterval_;
};
