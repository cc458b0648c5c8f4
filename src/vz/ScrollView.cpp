#include "vz/ScrollView.h"
#include "vz/Clock.h"

namespace vz {

namespace {
constexpr int SCROLL = 9001;    // tag of a timed scroll
constexpr float FRICTION = 3.5; // the speed falls by a factor of e^FRICTION in a second
constexpr float SPRING = 12;    // the higher, the faster a list returns from beyond its ends
constexpr float SLOW = 20;      // points a second; a slower list comes to rest
constexpr float FAST = 100;     // points a second; slower lists hardly move during a tap
}

ScrollView::ScrollView(Size view, Way way) : Node(view), way_(way)
{
    clips = true;
    touchable = true;
}

void ScrollView::build()
{
    content_ = add<Node>({}, size);
    place();
}

float ScrollView::maxOffset() const
{
    return std::max(0.f, isSideways() ? content_->size.w - size.w : content_->size.h - size.h);
}

void ScrollView::setContentSize(Size inner)
{
    content_->size = inner;
    offset_ = std::clamp(offset_, 0.f, maxOffset());
    place();
}

void ScrollView::place()
{
    content_->position = isSideways() ? Vec2{-offset_, 0} : Vec2{0, size.h - content_->size.h + offset_};
}

void ScrollView::setOffset(float offset)
{
    move(std::clamp(offset, 0.f, maxOffset()));
}

void ScrollView::move(float offset)
{
    if (offset == offset_)
        return;
    offset_ = offset;
    place();
    if (onScroll)
        onScroll();
}

float ScrollView::percent() const
{
    return maxOffset() > 0 ? offset_ / maxOffset() * 100 : 0;
}

void ScrollView::stopScrolling()
{
    stop(SCROLL);
    everyFrame(nullptr);
    isGliding_ = false;
    speed_ = 0;
}

void ScrollView::scrollTo(float percent, float seconds)
{
    stopScrolling();
    float to = maxOffset() * std::clamp(percent, 0.f, 100.f) / 100;
    if (seconds <= 0) {
        setOffset(to);
        return;
    }
    float from = offset_;
    run(seq(tween(
                seconds, [this, from, to](Node&, float part) { setOffset(from + (to - from) * part); }, Ease::QuadOut),
            call([this] {
                if (onRest)
                    onRest();
            })),
        SCROLL);
}

void ScrollView::scrollToChild(const Node& child, float seconds)
{
    Vec2 middle = child.center();
    for (auto node = &child; node && node != content_; node = node->parent())
        middle = node->toParent()(middle);
    float at = isSideways() ? middle.x - size.w / 2 : content_->size.h - middle.y - size.h / 2;
    if (maxOffset() > 0)
        scrollTo(std::clamp(at / maxOffset(), 0.f, 1.f) * 100, seconds);
}

/// Whether the list takes a touch away from the cell beneath the finger. It does so when the finger drags the list, and
/// when it stops a list that is gliding fast: the player doesn't mean the cell that is just passing.
bool ScrollView::intercepts(const Touch& touch)
{
    if (touch.phase == Touch::Began) {
        bool isFast = isGliding_ && std::abs(speed_) > FAST;
        bool isAtEnd = offset_ <= 0 || offset_ >= maxOffset(); // then it stands still, though `speed_` is still high
        return scrolls && isFast && !isAtEnd;
    }
    if (!scrolls || maxOffset() <= 0)
        return false;
    Vec2 moved = touch.at - touch.from;
    float along = std::abs(isSideways() ? moved.x : moved.y), across = std::abs(isSideways() ? moved.y : moved.x);
    return along > Touch::TAP && along > across;
}

bool ScrollView::scrolled(float steps)
{
    constexpr float STEP = 80;
    float before = offset_;
    if (scrolls && glides) // others choose what a finger leaves in the middle
        setOffset(before - steps * STEP);
    return offset_ != before;
}

bool ScrollView::touched(const Touch& touch)
{
    if (onTouch)
        onTouch(touch);
    float at = fingerPosition(fromScreen(touch.at)); // grows as the finger scrolls on: upwards, or to the left
    double now = Clock::get().now();
    switch (touch.phase) {
    case Touch::Began: // comes also when the list takes over a touch that began on a cell
        if (!scrolls)
            return false;
        stopScrolling();
        grabbed_ = offset_;
        grabbedAt_ = lastAt_ = at;
        lastTime_ = now;
        return true;
    case Touch::Moved: {
        if (maxOffset() <= 0)
            return true;
        float to = grabbed_ + at - grabbedAt_;
        float over = to < 0 ? to : to > maxOffset() ? to - maxOffset() : 0;
        move(bounces ? to - over / 2 : to - over); // beyond its ends a list follows the finger half as far
        if (now > lastTime_) {
            speed_ = (at - lastAt_) / static_cast<float>(now - lastTime_);
            lastAt_ = at;
            lastTime_ = now;
        }
        return true;
    }
    default:
        bool hasRested = now - lastTime_ > .1; // the finger, before it was lifted
        if (!glides || hasRested)
            speed_ = 0;
        isGliding_ = true;
        everyFrame([this](float seconds) { glide(seconds); });
        return true;
    }
}

/// Inertia: scrolls on after the finger has left, slower and slower, and springs back from beyond the ends.
void ScrollView::glide(float seconds)
{
    float end = std::clamp(offset_, 0.f, maxOffset());
    if (offset_ != end) {
        speed_ = 0;
        float to = offset_ + (end - offset_) * std::min(1.f, SPRING * seconds);
        move(std::abs(end - to) < .5f ? end : to);
    } else if (std::abs(speed_) > SLOW) {
        float to = offset_ + speed_ * seconds;
        speed_ *= std::exp(-FRICTION * seconds);
        move(bounces ? to : std::clamp(to, 0.f, maxOffset()));
    } else {
        stopScrolling();
        if (onRest)
            onRest();
    }
}

}
