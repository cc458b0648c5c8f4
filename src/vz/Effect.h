#pragma once
#include "vz/Node.h"
#include "vz/Painter.h"
#include "vz/Pictures.h"
#include "vz/loops.h"
#include <map>
#include <string>
#include <vector>

namespace vz {

/// A visual effect, such as a hit, a glow or a flying arrow: animated pictures in layers. Created by its path in the
/// game, such as "effects/sh5/skeleton".
class Effect : public Node
{
public:
    explicit Effect(std::string_view path);
    void build() override;

    static bool exists(std::string_view path);
    /// Preloads its pictures, as long as there is room in the graphics card's memory.
    static void preload(std::string_view path);

    /// Plays an action. `ended` is called once at the end of an action that doesn't loop; for a missing effect or
    /// action, on the next frame. A new call replaces the running action, whose `ended` is then never called.
    void play(std::string_view action, bool loops = false, std::function<void()> ended = {});
    void playAndRemove(std::string_view action = "effect");

    Blend blend = Blend::Normal; // for all layers

    void draw(Painter& painter) override;

private:
    struct Layer
    {
        std::vector<const Picture*> frames;
        std::vector<float> x{0}, y{0}, scale{1}, turn{0}, alpha{1}; // spread evenly over the action
        bool shines = false;
    };
    struct Motion
    {
        float seconds = 0;
        std::vector<Layer> layers; // from the back to the front
    };
    using Motions = std::map<std::string, Motion, std::less<>>;

    static const Motions* find(std::string_view path);
    static Layer readLayer(const std::string& picture, const std::string& moves);
    void advance(float seconds);

    std::string path_;
    const Motions* motions_;
    const Motion* motion_ = nullptr;
    bool loops_ = false;
    std::function<void()> ended_;
    float time_ = 0;
};

}
