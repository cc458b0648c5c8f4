#include "app/views/common/Marquee.h"
#include "app/manager/Scene.h"
#include "app/views/common/MaskLayer.h"
#include "vz/RichText.h"

namespace {

constexpr float HEIGHT = 40;
constexpr float SPEED = 90; // points a second

}

Marquee::Marquee(float width) : Node(vz::Size{width, HEIGHT})
{
    visible = false;
}

void Marquee::build()
{
    add<vz::NinePatch>({.at = center()}, "ui/ribbon_toast", size);
    window_ = add<Node>({.at = {40, 0}}, vz::Size{size.w - 80, HEIGHT});
    window_->clips = true;
    everyFrame([this](float) {
        visible = isRunning_ && !isCovered();
        for (auto& words : window_->children())
            words->paused = !visible;
    });
}

bool Marquee::isCovered()
{
    std::vector<vz::Ptr<Node>> hit;
    if (isRunning_)
        app.scene->collect(onScreen(center()), hit);
    return std::ranges::any_of(hit, [](auto& node) { return dynamic_cast<MaskLayer*>(node.get()); });
}

void Marquee::queue(const Line& line)
{
    auto before = std::ranges::find_if(waiting_, [&](auto& other) { return other.priority < line.priority; });
    waiting_.insert(before, line);
    if (!isRunning_)
        next();
}

void Marquee::next()
{
    isRunning_ = !waiting_.empty();
    if (!isRunning_)
        return;
    auto line = waiting_.front();
    waiting_.erase(waiting_.begin());
    auto words = vz::make<vz::RichText>(0.f, style::LABEL.sized(19));
    words->setText(line.text);
    window_->attach(words);
    auto motion = line.flips ? flip(*words) : runThrough(*words);
    words->run(seq(vz::wait(static_cast<float>(line.delay)), std::move(motion), vz::call([this] {
                       window_->removeChildren();
                       next();
                   })));
}

vz::ActionPtr Marquee::runThrough(vz::Node& words)
{
    float way = window_->size.w + words.size.w;
    words.stand({.at = {window_->size.w, HEIGHT / 2}, .anchor = {0, .5f}});
    return vz::moveBy({-way, 0}, way / SPEED);
}

/// What is too long moves on until its end has been seen.
vz::ActionPtr Marquee::flip(vz::Node& words)
{
    constexpr float FLIP = .25f, REST = 2;
    float beyond = std::max(0.f, words.size.w - window_->size.w);
    float x = beyond > 0 ? 0 : (window_->size.w - words.size.w) / 2;
    words.stand({.at = {x, -HEIGHT / 2}, .anchor = {0, .5f}});
    return seq(vz::moveBy({0, HEIGHT}, FLIP, vz::Ease::SineOut), vz::wait(REST),
               vz::moveBy({-beyond, 0}, beyond / SPEED), vz::wait(REST / 2),
               vz::moveBy({0, HEIGHT}, FLIP, vz::Ease::SineIn));
}
