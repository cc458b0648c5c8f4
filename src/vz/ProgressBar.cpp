#include "vz/ProgressBar.h"

namespace vz {

namespace {
constexpr int PROGRESS = 9003; // tag of the animation
}

ProgressBar::ProgressBar(std::string background, std::string filling, Size size, float inset)
    : Node(size), backgroundPath_(std::move(background)), fillingPath_(std::move(filling)), inset_(inset)
{
    anchor = {.5f, .5f};
}

void ProgressBar::build()
{
    if (!backgroundPath_.empty())
        add<NinePatch>({.at = center()}, backgroundPath_, size);
    Size inner{size.w - 2 * inset_, size.h - 2 * inset_};
    fillingArea_ = add<Node>({.at = {inset_, inset_}}, inner);
    filling_ = fillingArea_->add<NinePatch>({.anchor = {0, 0}}, fillingPath_, inner);
    setPercent(0);
}

void ProgressBar::setPercent(float percent)
{
    percent_ = std::isfinite(percent) ? std::clamp(percent, 0.f, 100.f) : 0;
    filling_->size.w = (size.w - 2 * inset_) * percent_ / 100; // drawn as a nine-patch, so both ends stay round
    fillingArea_->visible = filling_->size.w > 0;
}

void ProgressBar::setFilling(std::string_view path)
{
    Size kept = filling_->size;
    filling_->show(path);
    filling_->size = kept;
}

void ProgressBar::progressTo(float percent, float seconds, std::function<void()> done)
{
    float from = percent_;
    auto action =
        tween(seconds, [this, from, percent](Node&, float part) { setPercent(from + (percent - from) * part); });
    run(done ? seq(std::move(action), call(std::move(done))) : std::move(action), PROGRESS);
}

/// How full the bar is at a point of several laps: half full at 250. A whole hundred is the empty bar of the next lap,
/// but at the end of the animation the bar stays full.
static float percentInLap(float all, bool isEnd)
{
    float percent = all - std::floor(all / 100) * 100;
    return isEnd && all > 0 && percent == 0 ? 100 : percent;
}

void ProgressBar::runLaps(float from, float to, float speed, std::function<void(int)> onLap, std::function<void()> done)
{
    auto lapOf = [](float all) { return static_cast<int>(std::floor(all / 100)); };
    auto reported = std::make_shared<int>(lapOf(from)); // the lap that `onLap` has heard of
    auto action = tween(std::abs(to - from) / std::max(speed, 1.f), [=, this](Node&, float part) {
        float now = from + (to - from) * part;
        setPercent(percentInLap(now, part == 1));
        int lap = lapOf(now);
        while (*reported != lap) {                 // one frame can pass several
            *reported += lap > *reported ? 1 : -1; // laps also run backwards
            if (onLap)
                onLap(*reported);
        }
    });
    run(done ? seq(std::move(action), call(std::move(done))) : std::move(action), PROGRESS);
}

void RadialBar::progressTo(float percent, float seconds)
{
    float from = percent_;
    run(tween(seconds, [this, from, percent](Node&, float part) { percent_ = from + (percent - from) * part; }),
        PROGRESS);
}

/// Draws the picture as thin slices of a cake, clockwise from the top, as far as the percentage goes.
void RadialBar::draw(Painter& painter)
{
    if (!picture_ || percent_ <= 0)
        return;
    float stretch = size.w / picture_->size.w; // decides how large a copy of the picture is needed
    Region region = Textures::get().region(*picture_, painter.state, stretch);
    if (!region.texture)
        return;
    constexpr float FULL_TURN = 6.2831853f; // angles are in radians
    constexpr int SLICES = 48;              // of the whole cake
    float end = std::min(percent_, 100.f) / 100 * FULL_TURN;
    // A point of the picture: {.5, .5} is its middle.
    auto pointAt = [&](Vec2 part) {
        return Painter::Vertex{
            {part.x * size.w, part.y * size.h},
            {(region.area.x + part.x * region.area.w) / static_cast<float>(region.texture->w()),
             (region.area.y + (1 - part.y) * region.area.h) / static_cast<float>(region.texture->h())},
            WHITE};
    };
    // Where a clock hand with this angle meets the picture's edge.
    auto edgeAt = [&](float angle) {
        float x = std::sin(angle), y = std::cos(angle);
        float reach = .5f / std::max(std::abs(x), std::abs(y));
        return pointAt({.5f + x * reach, .5f + y * reach});
    };
    auto middle = pointAt({.5f, .5f});
    std::vector<Painter::Vertex> corners; // three for each slice
    for (int i = 0; i < SLICES; i++) {
        float from = FULL_TURN * static_cast<float>(i) / SLICES, to = FULL_TURN * static_cast<float>(i + 1) / SLICES;
        if (from >= end)
            break;
        corners.insert(corners.end(), {middle, edgeAt(from), edgeAt(std::min(to, end))});
    }
    painter.triangles(region.texture, corners);
}

}
