#include "vz/Action.h"
#include "vz/Node.h"

namespace vz {

/// The usual easing curves. `t` is the part of the time that has passed, the result the part of the way.
float eased(Ease ease, float t)
{
    constexpr float PI = 3.14159265f;
    constexpr float BACK = 1.70158f;
    auto bounceOut = [](float t) {
        constexpr float N = 7.5625f;
        if (t < 1 / 2.75f)
            return N * t * t;
        if (t < 2 / 2.75f)
            return t -= 1.5f / 2.75f, N * t * t + .75f;
        if (t < 2.5f / 2.75f)
            return t -= 2.25f / 2.75f, N * t * t + .9375f;
        return t -= 2.625f / 2.75f, N * t * t + .984375f;
    };
    switch (ease) {
    case Ease::Linear:
        return t;
    case Ease::SineIn:
        return 1 - std::cos(t * PI / 2);
    case Ease::SineOut:
        return std::sin(t * PI / 2);
    case Ease::SineInOut:
        return (1 - std::cos(t * PI)) / 2;
    case Ease::QuadIn:
        return t * t;
    case Ease::QuadOut:
        return t * (2 - t);
    case Ease::BackIn:
        return t * t * ((BACK + 1) * t - BACK);
    case Ease::BackOut:
        return t -= 1, t * t * ((BACK + 1) * t + BACK) + 1;
    case Ease::BounceIn:
        return 1 - bounceOut(1 - t);
    case Ease::BounceOut:
        return bounceOut(t);
    case Ease::ExpoIn:
        return t <= 0 ? 0 : std::pow(2.f, 10 * (t - 1));
    case Ease::ExpoOut:
        return t >= 1 ? 1 : 1 - std::pow(2.f, -10 * t);
    case Ease::ElasticOut:
        return t <= 0 || t >= 1 ? t : std::pow(2.f, -10 * t) * std::sin((t - .075f) * 2 * PI / .3f) + 1;
    }
    return t;
}

namespace {

// `step` returns RUNNING or, once the action has ended, how much of the time it didn't need.

/// Calls a function each frame with the elapsed part of the duration, 0 to 1, after easing.
class Tween : public Action
{
public:
    using Change = std::function<void(Node&, float)>;
    using Begin = std::function<Change(Node&)>;

    Tween(float seconds, Ease ease, Begin begin)
        : seconds_(std::max(seconds, 0.f)), // the data of a story can have a negative duration
          ease_(ease), begin_(std::move(begin))
    {}

    void start(Node& node) override
    {
        passed_ = 0;
        change_ = begin_(node);
    }
    float step(Node& node, float seconds) override
    {
        passed_ += seconds;
        bool over = passed_ >= seconds_;
        change_(node, over ? 1 : eased(ease_, passed_ / seconds_));
        return over ? passed_ - seconds_ : RUNNING;
    }

private:
    float seconds_;
    Ease ease_;
    Begin begin_;
    Change change_;
    float passed_ = 0;
};

class Call : public Action
{
public:
    explicit Call(std::function<void(Node&)> function) : function_(std::move(function)) {}
    float step(Node& node, float seconds) override
    {
        function_(node);
        return seconds; // the call took no time: all of it is left for the next action
    }

private:
    std::function<void(Node&)> function_;
};

/// Runs actions one after the other. Each gets the time that the one before it didn't need.
class Sequence : public Action
{
public:
    explicit Sequence(std::vector<ActionPtr> actions) : actions_(std::move(actions)) {}

    void start(Node& node) override
    {
        now_ = 0;
        if (!actions_.empty())
            actions_[0]->start(node);
    }
    float step(Node& node, float seconds) override
    {
        while (now_ < actions_.size()) {
            seconds = actions_[now_]->step(node, seconds); // leaves the time that the action didn't need
            if (seconds == RUNNING)
                return RUNNING;
            // A callback may have stopped it all. If the sequence now reported its end, an action around it could still
            // start the next one.
            if (node.isActionStopped())
                return RUNNING;
            if (++now_ < actions_.size())
                actions_[now_]->start(node);
        }
        return seconds;
    }

private:
    std::vector<ActionPtr> actions_;
    size_t now_ = 0;
};

class Together : public Action
{
public:
    explicit Together(std::vector<ActionPtr> actions) : actions_(std::move(actions)) {}

    void start(Node& node) override
    {
        sinceEnd_.assign(actions_.size(), RUNNING);
        for (auto& action : actions_)
            action->start(node);
    }
    float step(Node& node, float seconds) override
    {
        float rest = seconds; // the time since the last of them has ended
        bool running = false;
        for (size_t i = 0; i < actions_.size(); i++) {
            bool hadEnded = sinceEnd_[i] != RUNNING;
            if (hadEnded)
                sinceEnd_[i] += seconds;
            else
                sinceEnd_[i] = actions_[i]->step(node, seconds);
            if (sinceEnd_[i] == RUNNING)
                running = true;
            else
                rest = std::min(rest, sinceEnd_[i]);
        }
        return running ? RUNNING : rest;
    }

private:
    std::vector<ActionPtr> actions_;
    std::vector<float> sinceEnd_; // how long ago each has ended, or RUNNING
};

class Repeat : public Action
{
public:
    Repeat(int times, ActionPtr action) : times_(times), action_(std::move(action)) {}

    void start(Node& node) override
    {
        done_ = 0;
        action_->start(node);
    }
    /// Repeats the action as often as it fits into the step. But one that takes no time runs only once a step, and a
    /// very short one a few times, so that they can't block the frame.
    float step(Node& node, float seconds) override
    {
        constexpr int MAX_ROUNDS = 8;
        for (int round = 0; round < MAX_ROUNDS; round++) {
            float rest = action_->step(node, seconds);
            if (rest == RUNNING)
                return RUNNING;
            if (times_ > 0 && ++done_ >= times_)
                return rest;
            action_->start(node);
            bool isStepOver = rest <= 0, tookNoTime = rest >= seconds;
            if (isStepOver || tookNoTime)
                break;
            seconds = rest;
        }
        return RUNNING; // the next step goes on
    }

private:
    int times_; // 0 = for ever
    ActionPtr action_;
    int done_ = 0;
};

class Eased : public Action
{
public:
    Eased(Ease ease, float seconds, ActionPtr action) : ease_(ease), seconds_(seconds), action_(std::move(action)) {}

    void start(Node& node) override
    {
        passed_ = 0;
        action_->start(node);
    }
    float step(Node& node, float seconds) override
    {
        // How much of the whole action is done before and after this step. The action gets the time between the two,
        // which is longer or shorter than the time that has really passed.
        float before = eased(ease_, std::min(passed_ / seconds_, 1.f));
        passed_ += seconds;
        float after = eased(ease_, std::min(passed_ / seconds_, 1.f));
        float progress = std::max(after - before, 0.f); // some curves swing back, but an action can't
        float rest = action_->step(node, progress * seconds_);
        bool isOver = passed_ >= seconds_ || rest != RUNNING;
        return isOver ? std::max(passed_ - seconds_, 0.f) : RUNNING;
    }

private:
    Ease ease_;
    float seconds_;
    ActionPtr action_;
    float passed_ = 0;
};

template<class Value>
Value between(Value from, Value to, float part)
{
    return from + (to - from) * part;
}

/// Animates a field of the node from its value at the start.
template<class Field>
ActionPtr changeTo(Field Node::*field, Field to, float seconds, Ease ease)
{
    return std::make_unique<Tween>(seconds, ease, [=](Node& node) -> Tween::Change {
        return [=, from = node.*field](Node& node, float part) { node.*field = between(from, to, part); };
    });
}
template<class Field>
ActionPtr changeBy(Field Node::*field, Field by, float seconds, Ease ease)
{
    return std::make_unique<Tween>(seconds, ease, [=](Node& node) -> Tween::Change {
        return [=, from = node.*field](Node& node, float part) { node.*field = between(from, from + by, part); };
    });
}
}

ActionPtr wait(float seconds)
{
    return std::make_unique<Tween>(seconds, Ease::Linear, [](Node&) -> Tween::Change { return [](Node&, float) {}; });
}

ActionPtr call(std::function<void()> function)
{
    return std::make_unique<Call>([function = std::move(function)](Node&) { function(); });
}

ActionPtr moveTo(Vec2 to, float seconds, Ease ease)
{
    return changeTo(&Node::position, to, seconds, ease);
}
ActionPtr moveBy(Vec2 by, float seconds, Ease ease)
{
    return changeBy(&Node::position, by, seconds, ease);
}
ActionPtr scaleTo(Vec2 to, float seconds, Ease ease)
{
    return changeTo(&Node::scale, to, seconds, ease);
}
ActionPtr rotateTo(float to, float seconds, Ease ease)
{
    return changeTo(&Node::rotation, to, seconds, ease);
}
ActionPtr rotateBy(float by, float seconds, Ease ease)
{
    return changeBy(&Node::rotation, by, seconds, ease);
}
ActionPtr fadeTo(float to, float seconds, Ease ease)
{
    return changeTo(&Node::opacity, to, seconds, ease);
}

ActionPtr curveTo(Vec2 control1, Vec2 control2, Vec2 to, float seconds, Ease ease)
{
    return std::make_unique<Tween>(seconds, ease, [=](Node& node) -> Tween::Change {
        Vec2 from = node.position;
        return [=](Node& node, float t) {
            float u = 1 - t;
            node.position =
                from * (u * u * u) + control1 * (3 * u * u * t) + control2 * (3 * u * t * t) + to * (t * t * t);
        };
    });
}

ActionPtr show()
{
    return std::make_unique<Call>([](Node& node) { node.visible = true; });
}
ActionPtr hide()
{
    return std::make_unique<Call>([](Node& node) { node.visible = false; });
}
ActionPtr removeSelf()
{
    return std::make_unique<Call>([](Node& node) { node.remove(); });
}

ActionPtr tween(float seconds, std::function<void(Node&, float)> change, Ease ease)
{
    return std::make_unique<Tween>(seconds, ease, [change = std::move(change)](Node&) { return change; });
}

ActionPtr sequence(std::vector<ActionPtr> actions)
{
    return std::make_unique<Sequence>(std::move(actions));
}
ActionPtr together(std::vector<ActionPtr> actions)
{
    return std::make_unique<Together>(std::move(actions));
}
ActionPtr repeat(int times, ActionPtr action)
{
    return times > 0 ? std::make_unique<Repeat>(times, std::move(action)) : sequence({});
}
ActionPtr forever(ActionPtr action)
{
    return std::make_unique<Repeat>(0, std::move(action));
}
ActionPtr ease(Ease how, float seconds, ActionPtr action)
{
    return std::make_unique<Eased>(how, seconds, std::move(action));
}

}
