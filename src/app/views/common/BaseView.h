#pragma once
#include "app/manager/Scene.h"
#include "app/views/common/MaskLayer.h"

/// A full screen of the game. No touch falls through it.
class BaseView : public vz::Node, public StackedView
{
public:
    BaseView();
    void build() override {}
    bool touched(const vz::Touch&) override { return true; }

    /// The picture behind, stretched over the whole screen. Later calls keep the first picture.
    vz::Sprite* showBg(std::string_view picture);
    void fadeBg(bool in, float seconds = .2f);

    /// A full-screen layer for the screen's own pop-ups, darkened by `opacity` (0 to 1). The caller adds it.
    static vz::Ptr<MaskLayer> createMaskPanel(float opacity = 0, std::function<void(MaskLayer&)> touched = {});

    /// Takes it from the stack, whatever has come over it while it slid away.
    void pop();

    /// Locks the whole screen, for the length of an animation or until a reply has come.
    void enableTouch(bool able);

private:
    vz::Sprite* background_ = nullptr;
    vz::Ref<vz::Node> lock_;
};
