#include "app/views/common/BaseDialog.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/views/common/HeroInfoTip.h"
#include "vz/Stage.h"

BaseDialog::BaseDialog(vz::Size size, vz::Node* parent) : Node(size), parentWanted_(parent)
{
    anchor = {.5f, .5f};
    touchable = true;
    visible = false;
}

/// Adds the dialog above a dark layer. Both are hidden until its turn in the queue has come.
void BaseDialog::build()
{
    auto& parent = parentWanted_ ? *parentWanted_ : *app.scene->getLayerDialog();
    mask_ = parent.add<MaskLayer>({.at = vz::Stage::get().center()});
    mask_->visible = false;
    vz::Ref<BaseDialog> dialog(this); // the mask may still be tapped after the dialog has gone
    mask_->onClick = [dialog](vz::Vec2 at) {
        if (dialog)
            dialog->clickedOutside(at);
    };
    mask_->everyFrame([mask = mask_.get(), dialog](float) {
        if (!dialog || !dialog->isInScene()) // the dialog has been removed without being closed
            mask->remove();
    });

    closeBtn_ =
        add<vz::Button>({.z = 100}, vz::Button::Options{.picture = "ui/close", .sound = "CLOSE", .coolDown = 0});
    closeBtn_->onClick = [this] {
        if (!animating_ && closesOnOutsideTap_) // either both the cross and a tap outside close it, or neither
            close();
    };
    onBackKey(*closeBtn_, [this] { closeBtn_->click(); });
    parent.add({.at = vz::Stage::get().center()}, std::static_pointer_cast<BaseDialog>(shared_from_this()));
    scale = {.1f, .1f};
}

void BaseDialog::resetBtnPos()
{
    closeBtn_->position = {size.w - 4, size.h - 16};
}

BaseDialog& BaseDialog::open()
{
    app.dialogs->open(*this);
    return *this;
}

BaseDialog& BaseDialog::openForce()
{
    if (auto above = app.dialogs->getDialogOpened())
        priority_ = std::max(priority_, above->getPriority() + 1);
    return open();
}

void BaseDialog::close(Answer answer)
{
    bool isOpening = animating_ && visible;
    // A second tap on the button that opened the dialog can hit an answer that has just appeared in the same place.
    bool isLateTap = answer && isOpening;
    if (isClosing_ || isLateTap)
        return;
    answer_ = answer;
    app.dialogs->close(*this);
}

BaseDialog& BaseDialog::setPriority(int priority)
{
    priority_ = priority;
    return *this;
}

BaseDialog& BaseDialog::setOutClose(bool closes)
{
    closesOnOutsideTap_ = closes;
    return *this;
}

BaseDialog& BaseDialog::setClosedCallback(std::function<void(Answer)> call)
{
    closedCallback_ = std::move(call);
    return *this;
}

void BaseDialog::clickedOutside(vz::Vec2 at)
{
    if (!animating_ && closesOnOutsideTap_ && !covers(at))
        close();
}

void BaseDialog::appear()
{
    closeTips(); // they would cover it
    resetBtnPos();
    vz::playButtonSound("OPEN");
    enterAction();
}

void BaseDialog::enterAction()
{
    visible = true;
    if (mask_)
        mask_->visible = true;
    run(seq(vz::scaleTo(1, .3f, vz::Ease::BackOut), vz::call([this] { animating_ = false; })));
}

void BaseDialog::backOutAction()
{
    run(seq(vz::scaleTo(1.2f, .05f), vz::scaleTo(0, .15f), vz::call([this] {
                if (mask_)
                    mask_->visible = false;
            })));
}

void BaseDialog::vanish()
{
    vz::playButtonSound("CLOSE");
    animating_ = isClosing_ = true;
    scale = {1, 1};
    stopActions();
    run(seq(vz::scaleTo(1.2f, .05f), vz::scaleTo(0, .15f), vz::call([this] {
                if (auto call = std::move(closedCallback_))
                    call(answer_);
                afterClosed(answer_);
                if (mask_)
                    mask_->remove();
                remove(); // from the scene; the object lives until the end of the frame
                app.dialogs->closed(*this);
            })));
}
