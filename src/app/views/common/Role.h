#pragma once
#include "app/views/common/kit.h"
#include "vz/Figure.h"

class HeroModel;

/// The scale of the picture "ui/shadow" under a figure. The lamp child floats, so its shadow is small.
constexpr float shadowWidth(int64_t image)
{
    constexpr int64_t LAMP_CHILD = 6011;
    return image == LAMP_CHILD ? .27f : .6f;
}

/// The image of a hero or monster, for a `Role`. When there is no such hero it is `ifUnknown`, or the number itself.
int64_t imageOfHero(int64_t hero, int64_t ifUnknown = 0);

/// The wished scale, or a smaller one that keeps the whole figure, hat and horns included, below this height.
float zoomToFit(float height, int64_t image, float wished);

/// A figure that stands around and walks, outside of fights: heroes in the town, guild members, shopkeepers. `position`
/// is at its feet.
class Role : public vz::Node
{
public:
    /// `image` is the id of the hero's or monster's model.
    explicit Role(int64_t image, float zoom = 1);
    explicit Role(const HeroModel& hero, float zoom = 1);
    void build() override;

    void setFigure(int64_t image);
    void playAction(std::string_view name, bool loops = true, std::function<void()> ended = {});
    /// Sets the default action, which is played after a walk too: "idle", or another one.
    void setIdleAction(std::string_view action);
    void rest() { playAction(rest_); }
    const std::string& action() const { return figure_->action(); }
    /// Turns towards whatever is at this x.
    void faceAt(float x) { x < position.x ? faceLeft() : faceRight(); }
    void faceLeft() { figure_->scale.x = -zoom_; }
    void faceRight() { figure_->scale.x = zoom_; }

    /// `speed` is in points a second. Returns the seconds that it takes. A new walk cancels the old one and its
    /// callback.
    float moveTo(vz::Vec2 to, float speed, std::function<void()> arrived = {});
    void stopMove();

    void showText(const std::string& name, vz::Color color);
    void showRedPot(bool shows);
    /// Scales the figure by its distance, but not its name.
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
