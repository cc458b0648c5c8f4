#pragma once
#include "vz/LateTaps.h"
#include <string_view>

namespace vz {

/// Everything on the screen: the root of all nodes, their time, touches and keys. Needs no window.
class Stage
{
public:
    static Stage& get();

    /// The visible area in design points: always 640 high; the width follows the window.
    Size size{1136, 640};
    Vec2 center() const { return size.center(); }
    Ptr<Node> root;

    /// Battle speed: scales actions, delays and frame functions, not the clock and its timers.
    float timeScale = 1;
    /// While this is false, the player's touches and keys are ignored, and those that have begun end as if cancelled.
    bool takesTouches = true;

    /// Lets time pass, for the clock with its timers and then for everything that moves.
    void step(double seconds);

    /// Skips the next step of everything that moves, because the last frame wasn't shown.
    void skipNextStep() { skipsNextStep_ = true; }

    /// Touches and keys, from the player or from code.
    void touch(Touch::Phase phase, Vec2 at, int finger = 0);
    void tap(Vec2 at);
    /// Turns the mouse's wheel; more than 0 leads up, or to the left.
    void scroll(Vec2 at, float steps);
    /// Whether a finger has come down on something in this node a moment ago, and hasn't lifted yet.
    bool isBeingTapped(const Node& node) const;
    /// Calls the listeners until one returns true, the newest first: a dialog takes the back key before the screen
    /// beneath it.
    void key(int code);
    void onKey(OwnerRef owner, std::function<bool(int code)> call);

    /// Receives what the player types. Ends when its node leaves the scene.
    class TextInput
    {
    public:
        virtual ~TextInput() = default;
        virtual void typed(std::string_view text) = 0;
        virtual void composing(std::string_view text) = 0; // text that the input method hasn't confirmed yet
        virtual void erased() = 0;
        virtual void confirmed() = 0;
        virtual Node& node() = 0;
    };
    void setTextInput(TextInput* input);
    TextInput* textInput() const { return textInput_; }
    std::function<void(bool isShown)> showKeyboard;

    /// Keeps a removed node alive until the end of the step, so that its running callbacks can return safely.
    void keepUntilStepEnds(Ptr<Node> node) { removed_.push_back(std::move(node)); }
    /// The number of nodes with actions or frame functions.
    size_t moving() const { return moving_.size(); }
    void clear();

private:
    friend class Node;

    struct KeyListener
    {
        OwnerRef owner;
        std::function<bool(int)> call;
    };
    struct Finger
    {
        int id;
        Vec2 from;
        double since;
        std::vector<std::weak_ptr<Node>> holders;
    };

    Stage();
    void beginTouch(Finger& finger, const Touch& touch);
    void moveTouch(Finger& finger, const Touch& touch);

    std::vector<Ptr<Node>> moving_;
    std::vector<Ptr<Node>> removed_;
    std::vector<KeyListener> keys_;
    std::vector<Finger> fingers_;
    LateTaps lateTaps_;
    TextInput* textInput_ = nullptr;
    bool skipsNextStep_ = false;
};

inline constexpr int KEY_BACK = 1;

}
