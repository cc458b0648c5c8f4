#pragma once
#include "app/manager/App.h"
#include "app/views/common/BaseView.h"
#include <optional>

/// A screen full of moving things: the game is drawn twice as often while it is on top.
class SmoothView : public BaseView
{
public:
    void onFocus() override
    {
        if (!usualInterval_)
            usualInterval_ = std::exchange(app.frameInterval, 1 / 60.);
    }
    double onLoseFocus() override
    {
        if (usualInterval_)
            app.frameInterval = *std::exchange(usualInterval_, {});
        return BaseView::onLoseFocus();
    }

private:
    std::optional<double> usualInterval_;
};
