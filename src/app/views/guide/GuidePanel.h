#pragma once
#include "app/manager/events/guide.h"
#include "app/views/common/kit.h"

namespace guide {

/// A step of the tutorial: darkens everything except one control, points at it and explains it. Only that control can
/// be touched.
class GuidePanel : public vz::Node
{
public:
    GuidePanel(GuideStep step, std::function<void(vz::Vec2)> tapped);
    void build() override;
    bool touched(const vz::Touch& touch) override;

    /// The area that stays bright and can be touched; empty for a step that only shows a text.
    vz::Rect window() const;

private:
    void show(const vz::Rect& around);
    void darken(const vz::Rect& around);
    void frame(const vz::Rect& at);
    void point(const vz::Rect& at);
    void speak(const vz::Rect& beside);
    vz::Rect textBox(const vz::Rect& control) const;

    vz::Rect shown_; // the window when it was last drawn
    GuideStep step_;
    std::function<void(vz::Vec2)> tapped_;
};

}
