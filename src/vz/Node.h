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

/// Creates a node in two steps, because base classes call virtual functions to create the content: the constructor only
/// stores its arguments, `build` then creates the child nodes.
template<class T, class... Arguments>
Ptr<T> make(Arguments&&... arguments)
{
    auto made = std::make_shared<T>(std::forward<Arguments>(arguments)...);
    made->build();
    return made;
}

/// A weak pointer to a node: null once the node has gone.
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
    Vec2 from; // where the touch began
    int finger = 0;

    /// A touch that moves farther than so many points is a drag, not a tap.
    static constexpr float TAP = 10;
    bool isTap() const { return std::abs(at.x - from.x) <= TAP && std::abs(at.y - from.y) <= TAP; }
};

/// The position of a new child, in its parent's points, from the lower left corner.
struct Place
{
    Vec2 at;
    Vec2 anchor{-1, -1}; // negative: the default of the node's class
    int z = 0;
    float scale = 1;
    float turn = 0;
};

/// A node of the scene graph. Its listeners, timers, actions and frame function end when it leaves the scene.
class Node : public Owner, public std::enable_shared_from_this<Node>
{
public:
    Vec2 position;
    Vec2 anchor;        // the point of the node that lies at `position`, 0 to 1
    Vec2 scale{1, 1};   // negative mirrors
    float rotation = 0; // degrees, clockwise
    Size size;
    int z = 0; // higher is drawn above; among equals, the one added later
    float opacity = 1;
    bool cascades = true; // opacity and tint apply to the children, too
    Color tint;
    bool gray = false;
    bool visible = true;
    bool clips = false;  // children are neither drawn nor touched outside the node's rectangle
    bool paused = false; // pauses the node's own actions and frame function, not its children's

    bool touchable = false;
    bool swallows = true; // a touch that the node accepts doesn't reach the nodes below it
    /// Returns true for `Began` to accept the touch. Only then does the node get the rest of it.
    std::function<bool(const Touch&)> onTouch;

    Node();
    explicit Node(Size size) : Node() { this->size = size; }
    ~Node() override;

    /// Creates the node's content. Called once, after the constructors.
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
        child->setPlace(place);
        adopt(child);
        return child.get();
    }
    /// Adds a child without changing its position.
    template<std::derived_from<Node> T>
    T* attach(const Ptr<T>& child)
    {
        adopt(child);
        return child.get();
    }

    /// Removes the node from its parent immediately. Safe inside any of the node's own callbacks.
    void remove();
    void removeChildren();
    /// Changes the parent without leaving the scene, so that listeners, timers and actions go on.
    void moveTo(Node& parent);

    Node* parent() const { return parent_; }
    const std::vector<Ptr<Node>>& children() const { return children_; }
    bool isInScene() const { return inScene_; }
    /// Whether the node is in the scene, and visible with all its ancestors.
    bool isSeen() const;

    /// The first descendant that passes the test, in drawing order; null if none does.
    Node* find(const std::function<bool(Node&)>& test);

    // --- place
    void setPlace(const Place& place);
    Affine toParent() const;
    Affine toScreen() const;
    Vec2 onScreen(Vec2 own) const { return toScreen()(own); }
    Vec2 fromScreen(Vec2 point) const { return toScreen().inverse()(point); }
    bool covers(Vec2 screenPoint) const;
    Vec2 center() const { return size.center(); }

    // --- motion
    /// Runs an action. It replaces the running one with the same tag; 0 is no tag.
    void run(ActionPtr action, int tag = 0);
    void stop(int tag);
    void stopActions();
    bool isRunning(int tag) const;
    /// Like `after`, but at battle speed (`Stage::timeScale`). 0 seconds: in the next frame.
    void delay(double seconds, std::function<void()> call, int tag = 0);
    /// Sets the function that is called once a frame. An empty one ends it.
    void everyFrame(std::function<void(float seconds)> call);
    void step(float seconds);
    /// Whether the action that is just running has been stopped, by a callback of its own.
    bool isActionStopped() const { return current_ && current_->over; }

    // --- what kinds of nodes fill in
    virtual void draw(Painter&) {}
    virtual bool touched(const Touch& touch) { return onTouch && onTouch(touch); }
    /// Lets an ancestor take over a touch from the node that holds it: a list does so when the touch becomes a drag.
    virtual bool intercepts(const Touch&) { return false; }
    /// Scrolls by steps of a mouse's wheel. False if it can't.
    virtual bool scrolled(float) { return false; }
    virtual void entered() {}
    virtual void left() {}

    void paint(Painter& painter);
    /// All nodes that accept touches at this point, from the top down.
    void collectTouchable(Vec2 screenPoint, std::vector<Ptr<Node>>& hit);

    /// The number of existing nodes. Tests check with it that a closed screen leaves none behind.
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
