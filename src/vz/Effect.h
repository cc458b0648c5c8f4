#pragma once
#include "vz/Node.h"
#include "vz/Painter.h"
#include "vz/Pictures.h"
#include <map>
#include <string>
#include <vector>

namespace vz {

/// A hit, a glow, a flying arrow: pictures in layers that glide from place to place.
/// Made by the path under which the game asks for it, such as "effects/sh5/skeleton".
class Effect : public Node
{
public:
    explicit Effect(std::string_view path);
    void build() override;

    static bool exists(std::string_view path);
    /// Brings its pictures to the card before anybody waits for them, as far as there is room.
    static void preload(std::string_view path);

    /// `ended` runs once, when a play that doesn't loop is over; for an effect or action that is missing on the next
    /// frame. A new play takes the place of the old one together with its end.
    void play(std::string_view action, bool loops = false, std::function<void()> ended = {});
    /// Plays once and leaves the scene.
    void playAndLeave(std::string_view action = "effect");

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
    void move(float seconds);

    std::string path_;
    const Motions* motions_;
    const Motion* motion_ = nullptr;
    bool loops_ = false;
    std::function<void()> ended_;
    float time_ = 0;
};

}
