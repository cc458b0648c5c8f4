#pragma once
#include "app/views/common/kit.h"
#include "vz/Figure.h"

class HeroModel;

/// How wide a shadow somebody throws: feet are narrower than heads. The lamp child floats above a small one.
constexpr float shadowOf(int64_t image)
{
    constexpr int64_t LAMP_CHILD = 6011;
    return image == LAMP_CHILD ? .27f : .6f;
}

/// As large as wished, but with the head, hat and horns no higher than that above the feet.
float zoomBelow(float height, int64_t image, float wished);

/// Somebody who stands about and walks: heroes in the town, guild members, keepers. Its feet are at its position.
class Role : public vz::Node
{
public:
    /// A hero or monster by the number of its model.
    explicit Role(int64_t image, float zoom = 1);
    explicit Role(const HeroModel& hero, float zoom = 1);
    void build() override;

    /// Another figure in the same place.
    void dress(int64_t image);
    void playAction(std::string_view name, bool loops = true, std::function<void()> ended = {});
    /// What he does while nothing else happens, after a walk too: "idle", or what suits the moment.
    void restAs(std::string_view action);
    void rest() { playAction(rest_); }
    const std::string& action() const { return figure_->action(); }
    void faceAt(float x) { figure_->scale.x = x < position.x ? -zoom_ : zoom_; }

    /// Points a second. Says how long it takes; a new walk replaces the old one with its arrival.
    float moveTo(vz::Vec2 to, float speed, std::function<void()> arrived = {});
    void stopMove();

    void showText(const std::string& name, vz::Color color);
    void showRedPot(bool shows);
    /// Smaller and larger with the distance; the name stays readable.
    void setDepthScale(float scale);
    std::function<void()> onClick;
    bool touched(const vz::Touch& touch) override;

    int64_t hero_entry = 0;

private:
    int64_t image_;
    float zoom_;
    std::string rest_ = "idle";
    vz::Figure* figure_ = nullptr;
    vz::NinePatch* plate_ = nullptr;
    vz::Label* name_ = nullptr;
    vz::Sprite* dot_ = nullptr;
};
