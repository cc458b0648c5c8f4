#include "app/views/common/Marquee.h"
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
}

void Marquee::show(const std::string& richText, int priority, double delay)
{
    auto before = std::ranges::find_if(waiting_, [&](auto& line) { return line.priority < priority; });
    waiting_.insert(before, {richText, priority, delay});
    if (!isRunning_)
        next();
}

void Marquee::next()
{
    isRunning_ = !waiting_.empty();
    visible = isRunning_;
    if (!isRunning_)
        return;
    auto line = waiting_.front();
    waiting_.erase(waiting_.begin());
    auto words = vz::make<vz::RichText>(0.f, style::LABEL.sized(19));
    words->setText(line.text);
    window_->add({.at = {window_->size.w, HEIGHT / 2}, .anchor = {0, .5f}}, words);
    float way = window_->size.w + words->size.w;
    words->run(seq(vz::wait(static_cast<float>(line.delay)), vz::moveBy({-way, 0}, way / SPEED), vz::call([this] {
                       window_->removeChildren();
                       next();
                   })));
}
