#include "vz/Stage.h"
#include "vz/Button.h"
#include "vz/Clock.h"
#include "vz/Shield.h"
#include <cstring>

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
    lastTaps_ = {};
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
    watchLastTaps();
}

// --- touches

void Stage::touch(Touch::Phase phase, Vec2 at, int id)
{
    auto finger = std::ranges::find(fingers_, id, &Finger::id);
    if (phase == Touch::Began) {
        if (!takesTouches)
            return;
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
        lastTaps_ = {}; // who drags has looked
    else if (tapped && touch.phase == Touch::Ended && isMeantForOther(at, tapped))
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

static constexpr double SIGHT = .9; // seconds in which a player who taps on and on sees that something else has come

/// All texts in the node, with # for each number.
static std::string textsOf(Node& node)
{
    std::string texts;
    node.find([&texts](Node& part) {
        auto label = dynamic_cast<Label*>(&part);
        for (char c : label ? label->text() : "") {
            bool isNumber = std::strchr("0123456789.,/", c);
            if (!isNumber || !texts.ends_with('#'))
                texts += isNumber ? '#' : c;
        }
        return false;
    });
    return texts;
}

/// What a tap on the node is for: a button's texts, or else its pictures; for other nodes their class. Empty for a
/// layer over the whole screen, such as one that closes at a tap.
static std::string offerOf(Node* node)
{
    if (!node || node->size.w >= Stage::get().size.w)
        return {};
    auto button = dynamic_cast<Button*>(node);
    if (!button)
        return typeid(*node).name();
    std::string offer = textsOf(*button);
    if (offer.empty())
        button->find([&offer](Node& part) {
            if (auto picture = dynamic_cast<Sprite*>(&part))
                offer += picture->path();
            return false;
        });
    return button->about + offer;
}

/// Notes when something else comes where the player has tapped last.
void Stage::watchLastTaps()
{
    double now = Clock::get().now();
    for (auto& last : lastTaps_) {
        if (now - last.newest > SIGHT)
            continue;
        if (!takesTouches) { // until the reply comes he sees the same as before
            last.newest = now;
            continue;
        }
        std::vector<Ptr<Node>> hit;
        root->collectTouchable(last.at, hit);
        auto node = hit.empty() ? nullptr : hit.front();
        auto offer = offerOf(node.get());
        if (node == last.nodeNow.lock() && offer == last.offerNow)
            continue;
        last.nodeNow = node;
        last.offerNow = std::move(offer);
        last.came = now;
    }
}

/// Whether the player taps on where something else has just come. He can't have seen that yet, and means what was there
/// before. If it is the same offer again, such as on a screen that was built anew, only a double tap isn't meant for
/// it.
bool Stage::isMeantForOther(Vec2 at, const Ptr<Node>& node)
{
    constexpr double DOUBLE_TAP = .3; // seconds
    constexpr float THUMB = 200;      // points; what is further away is for the other one
    watchLastTaps();
    auto found = std::ranges::find_if(lastTaps_, [at](auto& tap) { return (tap.at - at).length() < THUMB; });
    auto& last = found != lastTaps_.end() ? *found : *std::ranges::min_element(lastTaps_, {}, &LastTap::newest);
    double now = Clock::get().now();
    if (dynamic_cast<Shield*>(node.get())) {
        last.newest = now;
        return true;
    }
    auto button = dynamic_cast<Button*>(node.get());
    auto offer = offerOf(node.get());
    bool isLayer = offer.empty(), isSameOffer = offer == last.offer;
    bool isSame = node == last.node.lock() && (isSameOffer || textsOf(*node).empty()); // pictures show its state
    bool hasCome = last.came > LONG_AGO && node->covers(last.at);
    double doubleTap = isLayer ? DOUBLE_TAP : button ? std::min(button->coolDown(), DOUBLE_TAP) : 0;
    bool isUnseen = isSameOffer ? now - last.time < doubleTap : now - last.came < (isLayer ? DOUBLE_TAP : SIGHT);
    if (hasCome && !isSame && isUnseen) {
        last.newest = now;
        return true;
    }
    last = {.at = at, .time = now, .newest = now, .node = node, .offer = std::move(offer)};
    watchLastTaps();
    last.came = LONG_AGO;
    return false;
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
