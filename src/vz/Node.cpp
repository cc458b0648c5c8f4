#include "vz/Node.h"
#include "vz/Painter.h"
#include "vz/Stage.h"

namespace vz {

namespace {
size_t nodes = 0;
uint32_t lastOrder = 0;
}

Node::Node()
{
    nodes++;
}

Node::~Node()
{
    nodes--;
    for (auto& child : children_)
        child->parent_ = nullptr;
}

size_t Node::alive()
{
    return nodes;
}

// --- tree

void Node::adopt(const Ptr<Node>& child)
{
    if (child->parent_)
        child->remove();
    child->parent_ = this;
    child->order_ = ++lastOrder;
    children_.push_back(child);
    if (inScene_)
        child->enterScene();
}

void Node::remove()
{
    auto self = weak_from_this().lock();
    if (!self || !parent_)
        return;
    std::erase(parent_->children_, self);
    parent_ = nullptr;
    if (inScene_)
        leaveScene();
    Stage::get().keepUntilStepEnds(std::move(self)); // one of its own callbacks may have removed it
}

void Node::removeChildren()
{
    while (!children_.empty())
        children_.back()->remove();
}

void Node::moveTo(Node& parent)
{
    auto self = shared_from_this();
    if (!parent_ || parent_->inScene_ != parent.inScene_) {
        parent.adopt(self);
        return;
    }
    std::erase(parent_->children_, self);
    parent_ = &parent;
    order_ = ++lastOrder;
    parent.children_.push_back(self);
}

void Node::enterScene()
{
    inScene_ = true;
    if (isMoving())
        wake();
    entered();
    auto below = children_; // a copy, since `entered` may add and remove some
    for (auto& child : below)
        if (child->parent_ == this && !child->inScene_)
            child->enterScene();
}

void Node::leaveScene()
{
    inScene_ = false;
    auto below = children_;
    for (auto& child : below)
        if (child->inScene_)
            child->leaveScene();
    stopActions();
    everyFrame(nullptr);
    left();
    endCallbacks();
}

bool Node::isSeen() const
{
    for (auto node = this; node; node = node->parent_)
        if (!node->visible)
            return false;
    return inScene_;
}

Node* Node::find(const std::function<bool(Node&)>& test)
{
    for (auto& child : children_) {
        if (test(*child))
            return child.get();
        if (auto found = child->find(test))
            return found;
    }
    return nullptr;
}

void Node::sortChildren()
{
    auto before = [](const Ptr<Node>& a, const Ptr<Node>& b) {
        return a->z != b->z ? a->z < b->z : a->order_ < b->order_;
    };
    if (!std::ranges::is_sorted(children_, before))
        std::ranges::sort(children_, before);
}

// --- place

/// Sets where and how a new child is shown. Its class may have set an anchor and a scale before.
void Node::setPlace(const Place& place)
{
    position = place.at;
    bool hasAnchor = place.anchor.x >= 0;
    if (hasAnchor)
        anchor = place.anchor;
    z = place.z;
    scale = scale * place.scale;
    rotation = place.turn;
}

Affine Node::toParent() const
{
    float cosine = 1, sine = 0;
    if (rotation != 0) {
        float angle = -rotation * 3.14159265f / 180;
        cosine = std::cos(angle);
        sine = std::sin(angle);
    }
    Affine m{cosine * scale.x, sine * scale.x, -sine * scale.y, cosine * scale.y, position.x, position.y};
    // The anchor lies at `position`, but the node's own points count from its lower left corner.
    Vec2 origin = m({-anchor.x * size.w, -anchor.y * size.h});
    m.x = origin.x;
    m.y = origin.y;
    return m;
}

Affine Node::toScreen() const
{
    Affine m = toParent();
    for (auto node = parent_; node; node = node->parent_)
        m = node->toParent() * m;
    return m;
}

bool Node::covers(Vec2 screenPoint) const
{
    return Rect{0, 0, size.w, size.h}.contains(fromScreen(screenPoint));
}

void Node::collectTouchable(Vec2 point, std::vector<Ptr<Node>>& hit)
{
    if (!visible || (clips && !covers(point)))
        return;
    // From the top down: children with a negative z lie below the node itself.
    sortChildren();
    size_t over = children_.size();
    for (; over > 0 && children_[over - 1]->z >= 0; over--)
        children_[over - 1]->collectTouchable(point, hit);
    if (touchable && covers(point))
        hit.push_back(shared_from_this());
    for (; over > 0; over--)
        children_[over - 1]->collectTouchable(point, hit);
}

// --- motion

void Node::run(ActionPtr action, int tag)
{
    if (tag)
        stop(tag);
    actions_.push_back(std::make_unique<Running>(std::move(action), tag));
    wake();
}

void Node::stop(int tag)
{
    for (auto& running : actions_)
        if (running->tag == tag)
            running->over = true;
}

void Node::stopActions()
{
    for (auto& running : actions_)
        running->over = true;
}

bool Node::isRunning(int tag) const
{
    return std::ranges::any_of(actions_, [tag](auto& running) { return running->tag == tag && !running->over; });
}

void Node::delay(double seconds, std::function<void()> function, int tag)
{
    run(seq(wait(static_cast<float>(seconds)), call(std::move(function))), tag);
}

void Node::everyFrame(std::function<void(float)> function)
{
    frame_ = function ? std::make_shared<std::function<void(float)>>(std::move(function)) : nullptr;
    if (frame_)
        wake();
}

void Node::wake()
{
    if (inScene_ && !awake_) {
        awake_ = true;
        Stage::get().moving_.push_back(shared_from_this());
    }
}

void Node::step(float seconds)
{
    if (paused)
        return;
    // Actions that a callback starts begin with the next frame.
    size_t known = actions_.size();
    for (size_t i = 0; i < known; i++) {
        Running& running = *actions_[i];
        if (running.over)
            continue;
        current_ = &running; // for `isActionStopped`
        if (!std::exchange(running.started, true))
            running.action->start(*this);
        if (running.action->step(*this, seconds) != Action::RUNNING)
            running.over = true;
        current_ = nullptr;
    }
    std::erase_if(actions_, [](auto& running) { return running->over; });
    if (auto frame = frame_) // a copy, since the function may replace itself
        (*frame)(seconds);
}

// --- drawing

void Node::paint(Painter& painter)
{
    if (!visible || opacity <= 0)
        return;
    Painter::State before = painter.state;
    painter.state.at = before.at * toParent();
    painter.state.color = before.color * tint;
    painter.state.color.a = static_cast<uint8_t>(std::lround(painter.state.color.a * std::min(opacity, 1.f)));
    painter.state.gray |= gray;
    Painter::State own = painter.state;
    Painter::State inherited = own;
    if (!cascades) // the children keep their own colour and opacity
        inherited.color = before.color;

    if (clips)
        painter.pushClip({0, 0, size.w, size.h});
    sortChildren();
    size_t i = 0;
    painter.state = inherited;
    for (; i < children_.size() && children_[i]->z < 0; i++)
        children_[i]->paint(painter);
    painter.state = own;
    draw(painter);
    painter.state = inherited;
    for (; i < children_.size(); i++)
        children_[i]->paint(painter);
    if (clips)
        painter.popClip();
    painter.state = before;
}

}
