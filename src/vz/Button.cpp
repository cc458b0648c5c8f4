#include "vz/Button.h"
#include "vz/Clock.h"

namespace vz {

std::function<void(std::string_view)> playButtonSound = [](std::string_view) {};

namespace {

constexpr double HOLD = .4;    // seconds after which a press counts as holding
constexpr double REPEAT = .06; // seconds from one `onHold` to the next
}

Button::Button(Options options) : options_(std::move(options))
{
    anchor = {.5f, .5f};
    touchable = true;
}

void Button::build()
{
    if (options_.size.w > 0 && !options_.picture.empty())
        face_ = add<NinePatch>({}, options_.picture, options_.size);
    else
        face_ = add<Sprite>({}, options_.picture);
    size = options_.size.w > 0 ? options_.size : face_->size;
    face_->position = center();
    face_->size = size;
    setTitle(options_.title); // also when it is empty: callers rely on the label
}

void Button::setTitle(const std::string& title)
{
    options_.title = title;
    if (label_)
        label_->setText(title);
    else
        label_ = face_->add<Label>({.at = face_->center()}, title, options_.style);
}

void Button::setPicture(std::string_view path)
{
    Size before = face_->size;
    face_->show(path); // gives the face the picture's own size
    bool hasFixedSize = options_.size.w > 0;
    if (hasFixedSize)
        face_->size = before;
}

void Button::setEnabled(bool enabled, bool gray)
{
    enabled_ = enabled;
    this->gray = !enabled && gray;
}

void Button::click()
{
    double now = Clock::get().now();
    if (!enabled_ || now < readyAt_)
        return;
    readyAt_ = now + options_.coolDown;
    if (!options_.sound.empty())
        playButtonSound(options_.sound);
    if (auto call = onClick) // a copy, since the call may replace `onClick`
        call();
}

bool Button::touched(const Touch& touch)
{
    if (onTouch)
        onTouch(touch);
    switch (touch.phase) {
    case Touch::Began:
        if (!enabled_)
            return true; // a disabled button still swallows the touch
        press(true);
        if (onHold)
            holding_ = after(HOLD, [this] { repeatHold(); });
        return true;
    case Touch::Moved:
        press(covers(touch.at));
        return true;
    case Touch::Ended: {
        bool wasHeld = held_;
        press(false);
        if (covers(touch.at) && !wasHeld)
            click();
        return true;
    }
    case Touch::Cancelled:
        press(false);
        return true;
    }
    return true;
}

void Button::press(bool down)
{
    constexpr int ZOOM = 1; // tag of the animation
    if (!down) {
        holding_.stop();
        held_ = false;
    }
    if (options_.zooms && enabled_)
        face_->run(scaleTo(down ? .94f : 1.f, .06f), ZOOM);
}

void Button::repeatHold()
{
    held_ = true;
    onHold();
    holding_ = every(REPEAT, [this] { onHold(); });
}

}
