#include "vz/Effect.h"
#include "vz/Log.h"
#include "vz/Text.h"
#include "vz/Textures.h"
#include "vz/centeredBox.h"
#include "vz/paths.h"
#include <fstream>

namespace vz {

namespace {

/// Interpolates between evenly spread values, at a part 0 to 1 of the whole.
float along(const std::vector<float>& values, float part)
{
    float place = part * static_cast<float>(values.size() - 1);
    auto first = std::min(static_cast<size_t>(place), values.size() - 1);
    auto second = std::min(first + 1, values.size() - 1);
    return values[first] + (values[second] - values[first]) * (place - static_cast<float>(first));
}

}

/// "ui/fx_hit_fire_#4" has the frames ui/fx_hit_fire_1 to _4. `moves` is such as "x=0>40 alpha=1>0 add": values that
/// are spread evenly over the action, and "add" for a picture that shines.
Effect::Layer Effect::readLayer(const std::string& picture, const std::string& moves)
{
    Layer layer;
    auto mark = picture.find('#');
    int frames = mark == std::string::npos ? 0 : std::atoi(picture.c_str() + mark + 1);
    for (int i = 1; i <= frames; i++)
        layer.frames.push_back(&Pictures::get().find(picture.substr(0, mark) + std::to_string(i)));
    if (!frames)
        layer.frames.push_back(&Pictures::get().find(picture));

    for (auto& word : split(moves, " ")) {
        if (word.empty())
            continue;
        if (word == "add") {
            layer.shines = true;
            continue;
        }
        std::vector<float> values;
        for (auto& value : split(word.substr(word.find('=') + 1), ">"))
            values.push_back(std::strtof(value.c_str(), nullptr));
        auto& track = word.starts_with("x=")       ? layer.x
                      : word.starts_with("y=")     ? layer.y
                      : word.starts_with("scale=") ? layer.scale
                      : word.starts_with("turn=")  ? layer.turn
                                                   : layer.alpha;
        track = std::move(values);
    }
    return layer;
}

const Effect::Motions* Effect::find(std::string_view path)
{
    static std::string folder;
    static PathMap<Motions> known;
    if (folder != Pictures::get().folder()) { // the list belongs to the pictures
        folder = Pictures::get().folder();
        known.clear();
        std::ifstream file(folder + "/effects.tsv");
        for (std::string line; std::getline(file, line);) {
            auto fields = split(line, "\t"); // path, action, seconds, picture, moves
            if (fields.size() < 5)
                continue;
            auto& motion = known[fields[0]][fields[1]];
            motion.seconds = std::strtof(fields[2].c_str(), nullptr);
            motion.layers.push_back(readLayer(fields[3], fields[4]));
        }
    }
    return findPath(known, normalizedPath(path));
}

bool Effect::exists(std::string_view path)
{
    return find(path);
}

static void forEachPicture(const auto& motions, auto call)
{
    for (auto& [action, motion] : motions)
        for (auto& layer : motion.layers)
            for (auto frame : layer.frames)
                call(*frame);
}

void Effect::preload(std::string_view path)
{
    if (auto motions = find(path))
        forEachPicture(*motions, [](auto& picture) { Textures::get().preloadPage(picture); });
}

Effect::Effect(std::string_view path) : path_(path), motions_(find(path))
{
    if (!motions_)
        logOnce(fmt::format("No effect {}", path));
    else // it will be drawn soon: its pictures are read at once, before those that are only preloaded
        forEachPicture(*motions_, [](auto& picture) { Textures::get().requestPage(picture); });
}

void Effect::build()
{
    everyFrame([this](float seconds) { advance(seconds); });
}

void Effect::play(std::string_view action, bool loops, std::function<void()> ended)
{
    motion_ = nullptr;
    if (motions_) {
        auto found = motions_->find(action);
        if (found != motions_->end())
            motion_ = &found->second;
        else
            logOnce(fmt::format("The effect {} has no action {}", path_, action));
    }
    loops_ = loops;
    ended_ = std::move(ended);
    time_ = 0;
}

void Effect::playAndRemove(std::string_view action)
{
    play(action, ONCE, [this] { remove(); });
}

void Effect::advance(float seconds)
{
    time_ += seconds;
    float length = motion_ ? motion_->seconds : 0; // a missing action ends at once
    if (time_ < length)
        return;
    if (loops_) {
        time_ = length > 0 ? std::fmod(time_, length) : 0;
        return;
    }
    motion_ = nullptr;
    if (auto call = std::exchange(ended_, nullptr))
        call();
}

/// Turns a picture clockwise, scales it, and moves its middle to a point.
static Affine placed(Vec2 at, float degrees, float scale)
{
    float angle = -degrees * 3.14159265f / 180;
    float cosine = std::cos(angle) * scale, sine = std::sin(angle) * scale;
    return {cosine, sine, -sine, cosine, at.x, at.y};
}

void Effect::draw(Painter& painter)
{
    if (!motion_)
        return;
    float part = motion_->seconds > 0 ? std::min(time_ / motion_->seconds, 1.f) : 0; // of the action that has passed
    auto before = painter.state;
    for (auto& layer : motion_->layers) {
        float alpha = along(layer.alpha, part), scale = along(layer.scale, part);
        if (alpha <= 0 || scale <= 0)
            continue;
        auto frame = static_cast<size_t>(part * static_cast<float>(layer.frames.size()));
        auto& picture = *layer.frames[std::min(frame, layer.frames.size() - 1)];
        Vec2 at{along(layer.x, part), along(layer.y, part)};
        painter.state.at = before.at * placed(at, along(layer.turn, part), scale);
        painter.state.color.a = static_cast<uint8_t>(static_cast<float>(before.color.a) * alpha);
        painter.state.blend = layer.shines ? Blend::Add : blend;
        painter.picture(Textures::get().region(picture, painter.state), centeredBox(picture));
    }
    painter.state = before;
}

}
