#pragma once
#include "vz/geometry.h"
#include <functional>
#include <memory>
#include <vector>

namespace vz {

class Node;

/// Something that a node does over time. It may be run anew after its end.
class Action
{
public:
    virtual ~Action() = default;
    virtual void start(Node&) {}
    /// The time left over when it has ended, or RUNNING.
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
/// A cubic curve from where the node stands.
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
/// Anything else that changes with the part (0 to 1) of a time.
ActionPtr tween(float seconds, std::function<void(Node&, float part)> change, Ease ease = Ease::Linear);

ActionPtr sequence(std::vector<ActionPtr> actions);
ActionPtr together(std::vector<ActionPtr> actions);
ActionPtr repeat(int times, ActionPtr action);
ActionPtr forever(ActionPtr action);
/// Eases a whole sequence.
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
/// All at once; ends with the longest.
template<class... Actions>
ActionPtr spawn(ActionPtr first, Actions&&... more)
{
    return together(list(std::move(first), std::forward<Actions>(more)...));
}

}
