#include "vz/PageView.h"

namespace vz {

namespace {
constexpr int TURN = 9002;      // tag of the animation
constexpr float THRESHOLD = 50; // points: a shorter drag turns no page
}

PageView::PageView(Size view, bool turnsByHand) : Node(view), turnsByHand_(turnsByHand)
{
    clips = true;
    touchable = turnsByHand;
}

void PageView::addPage(const Ptr<Node>& page)
{
    attach(page);
    place(offset_);
}

void PageView::removePages()
{
    removeChildren();
    page_ = 0;
    offset_ = 0;
}

void PageView::place(float offset)
{
    offset_ = offset;
    float x = -offset;
    for (auto& page : children()) {
        page->position = Vec2{x, 0} + Vec2{page->size.w * page->anchor.x, page->size.h * page->anchor.y};
        page->visible = x > -size.w && x < size.w;
        x += size.w;
    }
}

void PageView::turnTo(int page, bool atOnce)
{
    page = std::clamp(page, 0, std::max(count() - 1, 0));
    bool turned = std::exchange(page_, page) != page;
    float from = offset_, to = size.w * static_cast<float>(page);
    if (atOnce)
        place(to);
    else
        run(tween(
                .25f, [this, from, to](Node&, float part) { place(from + (to - from) * part); }, Ease::QuadOut),
            TURN);
    if (turned && onTurn)
        onTurn(page);
}

bool PageView::intercepts(const Touch& touch)
{
    Vec2 moved = touch.at - touch.from;
    return turnsByHand_ && count() > 1 && std::abs(moved.x) > Touch::TAP && std::abs(moved.x) > std::abs(moved.y);
}

bool PageView::touched(const Touch& touch)
{
    float x = fromScreen(touch.at).x;
    if (touch.phase == Touch::Began) {
        stop(TURN);
        grabbed_ = offset_;
        grabbedAt_ = x;
    } else if (touch.phase == Touch::Moved) {
        place(grabbed_ + grabbedAt_ - x);
    } else {
        float dragged = grabbedAt_ - x;
        turnTo(page_ + (dragged > THRESHOLD ? 1 : dragged < -THRESHOLD ? -1 : 0));
    }
    return true;
}

}
