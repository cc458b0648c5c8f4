#include "app/views/common/Marquee.h"
#include "app/manager/Scene.h"
#include "app/views/common/MaskLayer.h"
#include "vz/Figure.h"
#include "vz/RichText.h"

namespace {

constexpr float HEIGHT = 40;
constexpr float SPEED = 90;       // points a second
constexpr float NARROWEST = 360;  // the narrowest strip in which text is readable
constexpr float EDGE = 40;        // ends of the ribbon without text
constexpr float DISTANCE = 12;    // distance to what is beside it
constexpr float STOPS_NEWS = 160; // the width from which a passing node does; names and numbers are narrower
constexpr double STAYS = 1;       // seconds after which narrower ones do, too

constexpr double CHECK_INTERVAL = .2;
constexpr double TIMEOUT = 10;
constexpr double OLD = 120;

/// Whether a node is a text, or a picture of one.
bool isWords(const vz::Node& node)
{
    if (auto label = dynamic_cast<const vz::Label*>(&node))
        return !label->text().empty();
    auto picture = dynamic_cast<const vz::Sprite*>(&node);
    return picture && picture->path().starts_with("word/");
}

/// Whether a node may not be covered: frames, texts, figures and pictures of buttons. Everything else is scenery.
bool isObstacle(const vz::Node& node, bool isInButton)
{
    if (isWords(node) || dynamic_cast<const vz::Figure*>(&node) || dynamic_cast<const NoMarqueeArea*>(&node))
        return true;
    auto picture = dynamic_cast<const vz::Sprite*>(&node);
    if (!picture || picture->path().empty())
        return false;
    bool isRibbon = std::ranges::any_of(picture->children(), [](auto& child) { return isWords(*child); });
    return isInButton || isRibbon || dynamic_cast<const vz::NinePatch*>(picture);
}

/// Calls the function for each obstacle in the strip, with its left and right end.
template<class Call>
void forEachObstacle(const vz::Node& node, const vz::Affine& toStrip, const Call& call, bool isInButton = false)
{
    constexpr float SCREEN = 700; // larger nodes only take touches for the whole screen
    if (!node.visible || dynamic_cast<const Marquee*>(&node))
        return;
    auto one = toStrip({0, 0}), other = toStrip({node.size.w, node.size.h});
    bool isInBand = std::min(one.y, other.y) < HEIGHT && std::max(one.y, other.y) > 0;
    if (node.clips && !isInBand)
        return;
    isInButton |= node.touchable && node.size.w < SCREEN;
    if (isInBand && isObstacle(node, isInButton))
        call(std::min(one.x, other.x), std::max(one.x, other.x));
    for (auto& child : node.children())
        forEachObstacle(*child, toStrip * child->toParent(), call, isInButton);
}

}

/// Whether it is a message of the operators that has waited long enough for a free place.
bool Marquee::Line::ignoresObstacles() const
{
    return !flips && vz::Clock::get().now() - since >= TIMEOUT;
}

/// Whether it is news about players that has waited too long to be worth showing.
bool Marquee::Line::isOld() const
{
    return flips && vz::Clock::get().now() - since >= OLD;
}

Marquee::Marquee(float width) : Node(vz::Size{width, HEIGHT})
{
    visible = false;
}

void Marquee::build()
{
    ribbon_ = add<vz::NinePatch>({.at = center()}, "ui/ribbon_toast", size);
    window_ = add<Node>({.at = {EDGE, 0}}, vz::Size{size.w - 2 * EDGE, HEIGHT});
    window_->clips = true;
    every(CHECK_INTERVAL, [this] { updateNews(); });
}

void Marquee::queue(const Line& line)
{
    auto before = std::ranges::find_if(waiting_, [&](auto& other) { return other.priority < line.priority; });
    waiting_.insert(before, line);
    if (!shownNews_)
        next();
}

void Marquee::updateNews()
{
    std::erase_if(waiting_, [](auto& line) { return line.isOld(); });
    if (shownNews_) {
        updateObstacles();
        if (canContinueNews())
            return;
        waiting_.insert(waiting_.begin(), *shownNews_); // it will be shown again from its beginning
        hideNews();
    }
    next();
}

/// Whether the news can go on: the screen is the same, and the place of the text is still free. A message that ignores
/// obstacles only gives way to dialogs.
bool Marquee::canContinueNews()
{
    if (shownNews_->ignoresObstacles())
        return !isCovered();
    if (screen_ != app.scene->getTopViewName() || isObstructed())
        return false;
    // Free stretches end at a distance from what is beside them. A running text stays even if something comes closer,
    // as long as it isn't covered.
    return std::ranges::any_of(freeStretches(STOPS_NEWS), [this](auto& stretch) {
        Stretch withDistance{stretch.from - DISTANCE, stretch.to + DISTANCE};
        return place_.isWithin(withDistance);
    });
}

/// Finds what has come into the strip while the news runs, such as a hero or a row of cards.
void Marquee::updateObstacles()
{
    constexpr float STILL = 3; // points; figures move a little while they breathe
    double now = vz::Clock::get().now();
    std::vector<Obstacle> there;
    forEachObstacle(*app.scene, toStrip(), [&](float from, float to) {
        if (to <= place_.from || from >= place_.to)
            return;
        auto known = std::ranges::find_if(obstacles_, [&](auto& obstacle) {
            return std::abs(obstacle.at.from - from) < STILL && std::abs(obstacle.at.to - to) < STILL;
        });
        there.push_back({{from, to}, known == obstacles_.end() ? now : known->since});
    });
    obstacles_ = std::move(there);
}

/// Whether something stands still in the strip.
bool Marquee::isObstructed() const
{
    double now = vz::Clock::get().now();
    return std::ranges::any_of(obstacles_, [now](auto& obstacle) { return now - obstacle.since >= STAYS; });
}

vz::Affine Marquee::toStrip() const
{
    return toScreen().inverse() * app.scene->toScreen();
}

/// Shows the next line in the widest free place. A message that ignores obstacles takes the whole strip.
void Marquee::next()
{
    if (waiting_.empty())
        return;
    auto free = freeStretches();
    auto widest = std::ranges::max_element(free, {}, &Stretch::width);
    if (widest != free.end() && widest->width() >= NARROWEST)
        return showFirstWaiting(*widest);
    auto urgent = std::ranges::find_if(waiting_, &Line::ignoresObstacles);
    if (urgent == waiting_.end() || isCovered())
        return;
    std::rotate(waiting_.begin(), urgent, urgent + 1); // makes it the first
    showFirstWaiting({0, size.w});
}

/// Takes the first waiting line, and shows it in this part of the strip. When it has gone, the next one follows.
void Marquee::showFirstWaiting(const Stretch& place)
{
    shownNews_ = waiting_.front();
    waiting_.erase(waiting_.begin());
    place_ = place;
    obstacles_.clear();
    screen_ = app.scene->getTopViewName();
    ribbon_->position.x = (place.from + place.to) / 2;
    ribbon_->size.w = place.width();
    window_->position.x = place.from + EDGE;
    window_->size.w = place.width() - 2 * EDGE;
    visible = true;

    auto words = vz::make<vz::RichText>(vz::RichText::UNWRAPPED, style::LABEL.sized(19));
    words->setText(shownNews_->text);
    window_->attach(words);
    auto motion = shownNews_->flips ? flip(*words) : scrollThrough(*words);
    words->run(seq(vz::wait(static_cast<float>(shownNews_->delay)), std::move(motion), vz::call([this] {
                       hideNews();
                       next();
                   })));
}

void Marquee::hideNews()
{
    shownNews_.reset();
    visible = false;
    window_->removeChildren();
}

bool Marquee::isCovered() const
{
    std::vector<vz::Ptr<Node>> hit;
    app.scene->collectTouchable(onScreen(center()), hit);
    return std::ranges::any_of(hit, [](auto& node) { return dynamic_cast<MaskLayer*>(node.get()); });
}

std::vector<Marquee::Stretch> Marquee::freeStretches(float narrowest) const
{
    if (isCovered())
        return {};
    std::vector<Stretch> taken{{size.w, size.w}}; // the end of the strip limits the last free part
    forEachObstacle(*app.scene, toStrip(), [&](float from, float to) {
        if (to - from >= narrowest)
            taken.push_back({from - DISTANCE, to + DISTANCE});
    });
    std::ranges::sort(taken, {}, &Stretch::from);
    std::vector<Stretch> free;
    float reached = 0; // where the obstacles so far end; they can overlap
    for (auto& each : taken) {
        if (each.from > reached)
            free.push_back({reached, std::min(each.from, size.w)});
        reached = std::max(reached, each.to);
    }
    return free;
}

vz::ActionPtr Marquee::scrollThrough(vz::Node& words)
{
    float way = window_->size.w + words.size.w;
    words.setPlace({.at = {window_->size.w, HEIGHT / 2}, .anchor = {0, .5f}});
    return vz::moveBy({-way, 0}, way / SPEED);
}

/// The text comes in from below, rests, and leaves at the top. If it is longer than its window, it scrolls to its end
/// before it leaves.
vz::ActionPtr Marquee::flip(vz::Node& words)
{
    constexpr float FLIP = .25f, REST = 2;
    float beyond = std::max(0.f, words.size.w - window_->size.w); // what doesn't fit into the window
    float x = beyond > 0 ? 0 : (window_->size.w - words.size.w) / 2;
    words.setPlace({.at = {x, -HEIGHT / 2}, .anchor = {0, .5f}});
    return seq(vz::moveBy({0, HEIGHT}, FLIP, vz::Ease::SineOut), vz::wait(REST),
               vz::moveBy({-beyond, 0}, beyond / SPEED), vz::wait(REST / 2),
               vz::moveBy({0, HEIGHT}, FLIP, vz::Ease::SineIn));
}
