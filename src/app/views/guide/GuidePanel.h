#pragma once
#include "app/manager/events/guide.h"
#include "app/views/common/kit.h"

namespace guide {

/// Darkens everything but one control, points at it and says why. Only that control can be touched.
class GuidePanel : public vz::Node
{
public:
    GuidePanel(GuideStep step, std::function<void(vz::Vec2)> tapped);
    void build() override;
    bool touched(const vz::Touch& touch) override;

    /// What stays bright, and can be touched.
    vz::Rect window() const;

private:
    void show(const vz::Rect& around);
    void darken(const vz::Rect& around);
    void point(const vz::Rect& at);
    void speak(const vz::Rect& beside);
    vz::Vec2 placeOfWords(const vz::Rect& beside) const;

    static constexpr vz::Size BOX{460, 120}; // of the words

    vz::Rect shown_; // the window as it is drawn
    GuideStep step_;
    std::function<void(vz::Vec2)> tapped_;
};

}
