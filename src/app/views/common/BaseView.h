#pragma once
#include "app/manager/Scene.h"
#include "app/views/common/MaskLayer.h"

/// Base of the game's full screens. Touches don't reach what is below.
class BaseView : public vz::Node, public StackedView
{
public:
    BaseView();
    void build() override {}
    bool touched(const vz::Touch&) override { return true; }

    /// Sets the background, which covers the whole screen. Later calls keep the first picture.
    vz::Sprite* showBg(std::string_view picture);
    void fadeBgIn();
    void fadeBgOut(float seconds);

    /// A full-screen layer for the screen's own pop-ups, darkened by `opacity` (0 to 1). The caller adds it.
    static vz::Ptr<MaskLayer> createMaskPanel(float opacity = 0, std::function<void(MaskLayer&)> touched = {});

    /// Removes the screen from the stack, even if another one has opened above it meanwhile.
    void pop();

    /// Blocks or allows all touches, for example during an animation or until a reply.
    void enableTouch(bool able);

private:
    vz::Sprite* background_ = nullptr;
    vz::Ref<vz::Node> lock_;
};
