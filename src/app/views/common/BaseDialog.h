#pragma once
#include "app/manager/Dialogs.h"
#include "app/views/common/MaskLayer.h"
#include "vz/Button.h"
#include <optional>

/// A pop-up that waits in a queue, scales in above a dark layer, and closes only once. Create it and call `open`:
/// `vz::make<StoreBuyDialog>(goods)->open()`.
class BaseDialog : public vz::Node, public QueuedDialog
{
public:
    /// How the dialog was closed: true by OK, false by cancel, empty by the cross or a tap outside.
    using Answer = std::optional<bool>;
    static constexpr Answer BY_OK = true, BY_CANCEL = false;

    explicit BaseDialog(vz::Size size, vz::Node* parent = nullptr);
    void build() override;

    /// Adds it to the queue. Higher priorities come first.
    BaseDialog& open();
    /// Opens it at once, above all other dialogs.
    BaseDialog& openForce();
    void close(Answer answer = {});

    BaseDialog& setPriority(int priority);
    int getPriority() const override { return priority_; }
    /// With false neither the cross nor a tap outside closes it.
    BaseDialog& setOutClose(bool closes);
    BaseDialog& setClosedCallback(std::function<void(Answer)> call);

    /// Hides the dialog while the player looks at something else, and shows it again.
    void backOutAction();
    void enterAction();

    vz::Button* closeBtn() const { return closeBtn_; }
    bool isAnimating() const { return animating_; }

    bool touched(const vz::Touch&) override { return true; }

protected:
    /// Runs after the closed callback, while the dialog is still there.
    virtual void afterClosed(Answer) {}
    virtual void resetBtnPos();
    virtual void clickedOutside(vz::Vec2 at);

private:
    void appear() override;
    void vanish() override;
    vz::Node& node() override { return *this; }

    vz::Node* parentWanted_;
    vz::Ref<MaskLayer> mask_;
    vz::Button* closeBtn_ = nullptr;
    int priority_ = 0;
    bool closesOnOutsideTap_ = true;
    bool animating_ = true;
    bool isClosing_ = false;
    Answer answer_;
    std::function<void(Answer)> closedCallback_;
};
