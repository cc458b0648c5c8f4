#pragma once
#include "vz/geometry.h"
#include <functional>
#include <memory>
#include <vector>

namespace vz {

class Node;

/// An animation of a node. It can be started again after its end.
class Action
{
public:
    virtual ~Action() = default;
    virtual void start(Node&) {}
    /// Returns RUNNING or, once the action has ended, the part of `seconds` that it didn't need.
    virtual float step(Node& node, float seconds) = 0;

    static constexpr float RUNNING = -1;
};

using ActionPtr = std::unique_ptr<Action>;

enum class Ease {
    Linear,
    SineIn,
    SineOut,
    SineInOut,
    QuadIn,
    QuadOut,
    BackIn,
    BackOut,
    BounceIn,
    BounceOut,
    ExpoIn,
    ExpoOut,
    ElasticOut
};
float eased(Ease ease, float part);

ActionPtr wait(float seconds);
ActionPtr call(std::function<void()> function);
ActionPtr moveTo(Vec2 to, float seconds, Ease ease = Ease::Linear);
ActionPtr moveBy(Vec2 by, float seconds, Ease ease = Ease::Linear);
/// Along a cubic Bézier curve from the node's position.
ActionPtr curveTo(Vec2 control1, Vec2 control2, Vec2 to, float seconds, Ease ease = Ease::Linear);
ActionPtr scaleTo(Vec2 to, float seconds, Ease ease = Ease::Linear);
inline ActionPtr scaleTo(float to, float seconds, Ease ease = Ease::Linear)
{
    return scaleTo({to, to}, seconds, ease);
}
ActionPtr rotateTo(float degrees, float seconds, Ease ease = Ease::Linear);
ActionPtr rotateBy(float degrees, float seconds, Ease ease = Ease::Linear);
ActionPtr fadeTo(float opacity, float seconds, Ease ease = Ease::Linear);
inline ActionPtr fadeIn(float seconds, Ease ease = Ease::Linear)
{
    return fadeTo(1, seconds, ease);
}
inline ActionPtr fadeOut(float seconds, Ease ease = Ease::Linear)
{
    return fadeTo(0, seconds, ease);
}
ActionPtr show();
ActionPtr hide();
ActionPtr removeSelf();
/// Any other animation: `change` gets the elapsed part of the duration, 0 to 1.
ActionPtr tween(float seconds, std::function<void(Node&, float part)> change, Ease ease = Ease::Linear);

ActionPtr sequence(std::vector<ActionPtr> actions);
ActionPtr together(std::vector<ActionPtr> actions);
ActionPtr repeat(int times, ActionPtr action);
ActionPtr forever(ActionPtr action);
/// Applies easing to a whole action of that length.
ActionPtr ease(Ease ease, float seconds, ActionPtr action);

template<class... Actions>
std::vector<ActionPtr> list(Actions&&... actions)
{
    std::vector<ActionPtr> all;
    (all.push_back(std::forward<Actions>(actions)), ...);
    return all;
}

/// One after the other: `run(seq(wait(.2), fadeOut(.3), removeSelf()))`.
template<class... Actions>
ActionPtr seq(ActionPtr first, Actions&&... more)
{
    return sequence(list(std::move(first), std::forward<Actions>(more)...));
}
/// In parallel; ends with the longest.
template<class... Actions>
ActionPtr spawn(ActionPtr first, Actions&&... more)
{
    return together(list(std::move(first), std::forward<Actions>(more)...));
}

}
