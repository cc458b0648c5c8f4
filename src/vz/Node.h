#pragma once
#include "vz/Action.h"
#include "vz/Events.h"
#include "vz/geometry.h"
#include <concepts>
#include <memory>
#include <vector>

namespace vz {

class Node;
class Painter;

template<class T>
using Ptr = std::shared_ptr<T>;

/// Makes an object in two steps, because bases build through hooks that their subclasses replace:
/// the constructor only takes its arguments, then `build` makes the nodes.
template<class T, class... Arguments>
Ptr<T> make(Arguments&&... arguments)
{
    auto made = std::make_shared<T>(std::forward<Arguments>(arguments)...);
    made->build();
    return made;
}

/// Points to a node that may have gone meanwhile: then it is empty.
template<class T>
class Ref
{
public:
    Ref() = default;
    Ref(T* node) { *this = node; }
    Ref(const Ptr<T>& node) : node_(node) {}
    Ref& operator=(T* node)
    {
        node_ = node ? std::static_pointer_cast<T>(node->shared_from_this()) : nullptr;
        return *this;
    }

    T* get() const { return node_.lock().get(); }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    explicit operator bool() const { return get(); }

private:
    std::weak_ptr<T> node_;
};

struct Touch
{
    enum Phase { Began, Moved, Ended, Cancelled };

    Phase phase = Began;
    Vec2 at;   // on the screen
    Vec2 from; // where it began
    int finger = 0;

    /// Within this many points it is a tap, beyond a drag.
    static constexpr float TAP = 10;
    bool isTap() const { return std::abs(at.x - from.x) <= TAP && std::abs(at.y - from.y) <= TAP; }
};

/// Where a new child stands, in its parent's points, from the lower left corner.
struct Place
{
    Vec2 at;
    Vec2 anchor{-1, -1}; // the kind's own unless given
    int z = 0;
    float scale = 1;
    float turn = 0;
};

/// Something on the screen, with its children. What it registers as an owner, its actions and its frame function
/// end when it leaves the scene.
class Node : public Owner, public std::enable_shared_from_this<Node>
{
public:
    Vec2 position;
    Vec2 anchor;        // the point of the node that stands at its position, 0 to 1
    Vec2 scale{1, 1};   // negative mirrors
    float rotation = 0; // degrees, clockwise
    Size size;
    int z = 0; // equal: who was added later is drawn above
    float opacity = 1;
    bool cascades = true; // opacity and tint reach the children
    Color tint;
    bool gray = false;
    bool visible = true;
    bool clips = false;  // children are neither drawn nor touched outside the node's rectangle
    bool paused = false; // its own actions and frame function, not its children's

    bool touchable = false;
    bool swallows = true; // a touch that it takes goes no further
    /// The answer to "began" says whether the node takes the touch; then it gets the rest of it too.
    std::function<bool(const Touch&)> onTouch;

    Node();
    explicit Node(Size size) : Node() { this->size = size; }
    ~Node() override;

    /// Makes the node's content. Called once, after the constructors.
    virtual void build() {}

    // --- tree
    template<class T, class... Arguments>
    T* add(const Place& place, Arguments&&... arguments)
    {
        return add(place, make<T>(std::forward<Arguments>(arguments)...));
    }
    template<std::derived_from<Node> T>
    T* add(const Place& place, const Ptr<T>& child)
    {
        child->stand(place);
        adopt(child);
        return child.get();
    }
    /// Hangs it here where it already stands.
    template<std::derived_from<Node> T>
    T* attach(const Ptr<T>& child)
    {
        adopt(child);
        return child.get();
    }

    /// Leaves the scene at once; safe from inside any of the node's own callbacks.
    void remove();
    void removeChildren();
    /// Hangs it under another parent without leaving the scene, so that everything it waits for goes on.
    void moveTo(Node& parent);

    Node* parent() const { return parent_; }
    const std::vector<Ptr<Node>>& children() const { return children_; }
    bool isInScene() const { return inScene_; }
    /// Shown, as all its ancestors are.
    bool isSeen() const;

    /// The first below this one for which the test holds, in drawing order.
    Node* find(const std::function<bool(Node&)>& test);

    // --- place
    void stand(const Place& place);
    Affine toParent() const;
    Affine toScreen() const;
    Vec2 onScreen(Vec2 own) const { return toScreen()(own); }
    Vec2 fromScreen(Vec2 point) const { return toScreen().inverse()(point); }
    bool covers(Vec2 screenPoint) const;
    Vec2 center() const { return size.center(); }

    // --- motion
    /// Runs an action; under a tag it replaces the one that runs under the same tag.
    void run(ActionPtr action, int tag = 0);
    void stop(int tag);
    void stopActions();
    bool isRunning(int tag) const;
    /// Like `after`, but slowed and sped up with the battle. 0 = next frame.
    void delay(double seconds, std::function<void()> call, int tag = 0);
    /// Called once a frame. A new function replaces the old one, an empty one ends it.
    void everyFrame(std::function<void(float seconds)> call);
    void step(float seconds);
    /// True inside the callback of an action that has been stopped by it.
    bool hasStopped() const { return current_ && current_->over; }

    // --- what kinds of nodes fill in
    virtual void draw(Painter&) {}
    virtual bool touched(const Touch& touch) { return onTouch && onTouch(touch); }
    /// A list asks here whether a touch that one of its cells holds has become a drag of the list.
    virtual bool intercepts(const Touch&) { return false; }
    virtual void entered() {}
    virtual void left() {}

    void paint(Painter& painter);
    /// All that take touches at this point, from the top down.
    void collect(Vec2 screenPoint, std::vector<Ptr<Node>>& hit);

    /// How many nodes exist: a screen that has gone leaves none behind.
    static size_t alive();

private:
    struct Running
    {
        ActionPtr action;
        int tag;
        bool started = false;
        bool over = false;
    };

    void adopt(const Ptr<Node>& child);
    void enterScene();
    void leaveScene();
    void sortChildren();
    void wake();
    bool isMoving() const { return !actions_.empty() || frame_; }

    friend class Stage;

    Node* parent_ = nullptr;
    std::vector<Ptr<Node>> children_;
    uint32_t order_ = 0;
    bool inScene_ = false;
    bool awake_ = false;
    std::vector<std::unique_ptr<Running>> actions_;
    Running* current_ = nullptr;
    std::shared_ptr<std::function<void(float)>> frame_;
};

}
