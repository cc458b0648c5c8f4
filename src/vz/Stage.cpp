#include "vz/Stage.h"
#include "vz/Clock.h"

namespace vz {

Stage& Stage::get()
{
    static Stage* stage = new Stage; // never destroyed: static objects may still hold nodes
    return *stage;
}

Stage::Stage()
{
    clear();
}

void Stage::clear()
{
    if (root)
        root->leaveScene();
    root = make<Node>();
    root->inScene_ = true;
    timeScale = 1;
    takesTouches = true;
    fingers_.clear();
    lateTaps_.forget();
    keys_.clear();
    moving_.clear();
    removed_.clear();
}

void Stage::step(double seconds)
{
    Clock::get().step(seconds);

    float scaled = static_cast<float>(seconds) * timeScale;
    // If the last frame wasn't shown, nothing moves now, or the player would miss a part of it.
    bool isSkipped = std::exchange(skipsNextStep_, false);
    size_t known = isSkipped ? 0 : moving_.size();
    for (size_t i = 0; i < known && i < moving_.size(); i++) { // a callback may clear the stage
        auto node = moving_[i];
        if (node->inScene_)
            node->step(scaled);
    }
    std::erase_if(moving_, [](auto& node) {
        bool over = !node->inScene_ || !node->isMoving();
        if (over)
            node->awake_ = false;
        return over;
    });
    // Destroying a node can remove others.
    while (!removed_.empty())
        std::exchange(removed_, {});
    lateTaps_.watch();
}

// --- touches

void Stage::touch(Touch::Phase phase, Vec2 at, int id)
{
    auto finger = std::ranges::find(fingers_, id, &Finger::id);
    if (phase == Touch::Began) {
        if (!takesTouches)
            return lateTaps_.noteTapInVain(at);
        if (finger != fingers_.end()) // we never heard that it was lifted
            fingers_.erase(finger);
        Finger begun{id, at, Clock::get().now(), {}};
        beginTouch(begun, {phase, at, at, id});
        if (!begun.holders.empty())
            fingers_.push_back(std::move(begun));
        return;
    }
    if (finger == fingers_.end())
        return;

    // A touch that ends while none are taken is no tap any more.
    bool isLate = phase == Touch::Ended && !takesTouches;
    Touch touch{isLate ? Touch::Cancelled : phase, at, finger->from, id};
    if (phase == Touch::Moved) {
        moveTouch(*finger, touch);
        return;
    }
    Finger lifted = std::move(*finger);
    fingers_.erase(finger); // first: a callback may clear the stage, and with it all fingers
    auto tapped = lifted.holders.back().lock();
    if (!touch.isTap())
        lateTaps_.forget();
    else if (tapped && touch.phase == Touch::Ended && lateTaps_.isLate(at, tapped))
        touch.phase = Touch::Cancelled;
    for (auto& holder : lifted.holders)
        if (auto node = holder.lock(); node && node->isInScene())
            node->touched(touch);
}

void Stage::beginTouch(Finger& finger, const Touch& touch)
{
    std::vector<Ptr<Node>> hit;
    root->collectTouchable(touch.at, hit);
    for (auto& node : hit) {
        for (auto above = node->parent(); above; above = above->parent())
            if (above->intercepts(touch)) { // a list that glides: the finger only stops it
                above->touched(touch);
                finger.holders.push_back(above->weak_from_this());
                return;
            }
        if (node->isInScene() && node->touched(touch)) {
            finger.holders.push_back(node);
            if (node->swallows)
                return;
        }
    }
}

void Stage::moveTouch(Finger& finger, const Touch& touch)
{
    auto holders = finger.holders; // a callback may end this touch, and with it `finger`
    for (auto& holder : holders) {
        auto node = holder.lock();
        if (!node || !node->isInScene())
            continue;
        // A list takes over the touch from its cell once it has become a drag.
        for (auto above = node->parent(); above; above = above->parent()) {
            if (!above->intercepts(touch))
                continue;
            Touch lost = touch;
            lost.phase = Touch::Cancelled;
            node->touched(lost);
            Touch begun = touch;
            begun.phase = Touch::Began;
            above->touched(begun);
            if (auto own = std::ranges::find(fingers_, touch.finger, &Finger::id); own != fingers_.end())
                own->holders = {above->weak_from_this()};
            return;
        }
        node->touched(touch);
    }
}

void Stage::tap(Vec2 at)
{
    touch(Touch::Began, at);
    touch(Touch::Ended, at);
}

void Stage::scroll(Vec2 at, float steps)
{
    if (!takesTouches)
        return;
    std::vector<Ptr<Node>> hit;
    root->collectTouchable(at, hit);
    auto node = hit.empty() ? nullptr : hit.front().get();
    while (node && !node->scrolled(steps))
        node = node->parent();
    if (node)
        lateTaps_.forget();
}

bool Stage::isBeingTapped(const Node& node) const
{
    constexpr double LONGEST = .5; // seconds
    auto isInside = [&](auto& holder) {
        auto touched = holder.lock();
        const Node* above = touched.get();
        while (above && above != &node)
            above = above->parent();
        return above != nullptr;
    };
    return std::ranges::any_of(fingers_, [&](auto& finger) {
        return Clock::get().now() - finger.since < LONGEST && std::ranges::any_of(finger.holders, isInside);
    });
}

// --- keys

void Stage::setTextInput(TextInput* input)
{
    textInput_ = input;
    if (showKeyboard)
        showKeyboard(input != nullptr);
}

void Stage::onKey(OwnerRef owner, std::function<bool(int)> call)
{
    std::erase_if(keys_, [](auto& listener) { return listener.owner.expired(); });
    keys_.push_back({std::move(owner), std::move(call)});
}

void Stage::key(int code)
{
    if (!takesTouches)
        return;
    auto listeners = keys_;
    for (auto listener = listeners.rbegin(); listener != listeners.rend(); ++listener)
        if (!listener->owner.expired() && listener->call(code))
            return;
}

}
