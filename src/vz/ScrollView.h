#pragma once
#include "vz/Node.h"

namespace vz {

/// Scrolls a content that is larger than the view. Starts at the top, or at the left when it goes sideways.
class ScrollView : public Node
{
public:
    enum class Way { Down, Sideways };

    explicit ScrollView(Size view, Way way = Way::Down);
    void build() override;

    /// The node that is scrolled. Set its size with `setContentSize`.
    Node* content() const { return content_; }
    /// Keeps the scroll position.
    void setContentSize(Size size);

    /// 0 = top or left, 100 = bottom or right.
    void scrollTo(float percent, float seconds = 0);
    /// Scrolls a child of the content to the middle, as far as the ends allow.
    void scrollToChild(const Node& child, float seconds = 0);
    float percent() const;
    /// How far the content has moved from its start, in points.
    float offset() const { return offset_; }
    /// No further than to either end.
    void setOffset(float offset);
    void stopScrolling();

    bool bounces = true;
    bool glides = true;
    bool scrolls = true;
    std::function<void()> onScroll;
    std::function<void()> onRest;

    bool touched(const Touch& touch) override;
    bool intercepts(const Touch& touch) override;
    bool scrolled(float steps) override;

protected:
    float maxOffset() const; // the largest offset
    bool isSideways() const { return way_ == Way::Sideways; }

private:
    void move(float offset);
    void place();
    void glide(float seconds);
    /// Where a finger is. Grows in the direction in which it scrolls on: up, or to the left.
    float fingerPosition(Vec2 point) const { return isSideways() ? -point.x : point.y; }

    Way way_;
    Node* content_ = nullptr;
    float offset_ = 0;
    float speed_ = 0;
    bool isGliding_ = false;
    float grabbed_ = 0; // the offset and the finger's position when the touch began
    float grabbedAt_ = 0;
    float lastAt_ = 0;
    double lastTime_ = 0;
};

}
