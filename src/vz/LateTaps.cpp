#include "vz/LateTaps.h"
#include "vz/Button.h"
#include "vz/Clock.h"
#include "vz/Shield.h"
#include "vz/Stage.h"
#include <cstring>

namespace vz {

namespace {

constexpr double SIGHT = .9;      // seconds until he has seen that something else has come
constexpr double DOUBLE_TAP = .3; // seconds

/// What a tap on the node is for: a button's texts, with # for each number, and for other nodes their class. Empty for
/// a button that is free or has no texts, and for a layer over the whole screen, such as one that closes at a tap.
std::string offerOf(Node* node)
{
    if (!node || node->size.w >= Stage::get().size.w)
        return {};
    auto button = dynamic_cast<Button*>(node);
    if (!button)
        return typeid(*node).name();
    if (button->isFree)
        return {};
    std::string offer = button->about;
    button->find([&offer](Node& part) {
        auto label = dynamic_cast<Label*>(&part);
        for (char c : label ? label->text() : "") {
            bool isNumber = std::strchr("0123456789.,/", c);
            if (!isNumber || !offer.ends_with('#'))
                offer += isNumber ? '#' : c;
        }
        return false;
    });
    return offer;
}
}

void LateTaps::watch()
{
    auto& stage = Stage::get();
    double now = Clock::get().now();
    for (auto& last : last_) {
        if (now - last.newest > SIGHT)
            continue;
        if (!stage.takesTouches) { // until the reply comes he sees the same as before
            last.newest = now;
            continue;
        }
        std::vector<Ptr<Node>> hit;
        stage.root->collectTouchable(last.at, hit);
        auto node = hit.empty() ? nullptr : hit.front();
        auto offer = offerOf(node.get());
        if (node == last.nodeNow.lock() && offer == last.offerNow)
            continue;
        last.nodeNow = node;
        last.offerNow = std::move(offer);
        last.came = now;
    }
}

/// The last tap of the same thumb.
LateTaps::Tap& LateTaps::lastNear(Vec2 at)
{
    constexpr float REACH = 200; // points
    auto near = std::ranges::find_if(last_, [at](auto& tap) { return (tap.at - at).length() < REACH; });
    return near != last_.end() ? *near : *std::ranges::min_element(last_, {}, &Tap::newest);
}

/// Whether the node has come where he has tapped last, and he can't have seen that yet.
bool LateTaps::isUnseen(Node& node, const std::string& offer, const Tap& last)
{
    bool isSameOffer = offer == last.offer, isSameNode = last.node.lock().get() == &node;
    if (last.hasLooked || last.nodeNow.lock().get() != &node || (isSameNode && isSameOffer))
        return false;
    double now = Clock::get().now();
    if (!isSameOffer)
        return now - last.came < (offer.empty() ? DOUBLE_TAP : SIGHT);
    // The same again, such as on a screen that was built anew: only the second tap of a double tap isn't meant for it.
    // If it came late, who has tapped on in vain does so again at once; that only matters where he pays.
    auto button = dynamic_cast<Button*>(&node);
    bool tapsOn = !offer.empty() && last.inVain && last.came - last.time > DOUBLE_TAP;
    double since = tapsOn ? last.came : last.time;
    return now - since < (button ? std::min(button->coolDown(), DOUBLE_TAP) : DOUBLE_TAP);
}

void LateTaps::noteTapInVain(Vec2 at)
{
    lastNear(at).inVain = true;
}

bool LateTaps::isLate(Vec2 at, const Ptr<Node>& tapped)
{
    watch();
    auto& last = lastNear(at);
    double now = Clock::get().now();
    auto offer = offerOf(tapped.get());
    if (dynamic_cast<Shield*>(tapped.get()) || isUnseen(*tapped, offer, last)) {
        last.newest = now;
        last.inVain = true;
        last.hasLooked = false;
        return true;
    }
    // Who taps a button that lies only here has looked for it, unless he taps on and on here, too.
    bool isChoice = dynamic_cast<Button*>(tapped.get()) && !offer.empty();
    bool tapsOn = tapped->covers(last.at) && now - last.newest < SIGHT;
    for (auto& other : last_)
        other.hasLooked |= isChoice && !tapsOn && !tapped->covers(other.at);
    last = {.at = at, .time = now, .newest = now, .node = tapped, .offer = std::move(offer)};
    watch();
    last.came = LONG_AGO; // what lies there before the tap does anything
    return false;
}

}
