#pragma once
#include "app/manager/events/fight.h"
#include "vz/Figure.h"

namespace result {

/// A large figure of a hero or monster that fought. Its position is at the feet.
class Fighter : public vz::Node
{
public:
    Fighter(int64_t figure, float zoom, bool looksLeft = false);
    void build() override;
    void play(const std::string& action) { body_->play(action); }
    /// Runs to its place from `way` further left, then plays the action `then`.
    void runInFromLeft(float way, float seconds, const std::string& then);

private:
    int64_t figure_;
    float zoom_;
    bool looksLeft_;
    vz::Figure* body_ = nullptr;
};

/// The player's heroes after a fight: survivors cheer in the light; after a defeat all are exhausted. Its position is
/// on the ground, in the middle of the group.
class TeamAfterFight : public vz::Node
{
public:
    enum Who { All, FirstHalf, SecondHalf };
    /// `width` is the room for the group.
    TeamAfterFight(const FightEnd& end, float width, Who who = All);
    void build() override;

private:
    void addHero(size_t number, vz::Vec2 at, float zoom);

    std::vector<int64_t> heroes_;
    bool isCheering_;
    float width_;
};

/// Shows half of the heroes on each side of a window in the middle of the screen.
void addHeroesOnBothSides(vz::Node& screen, const FightEnd& end, float window);
/// Adds a glow, to be drawn behind the winners.
void addLight(vz::Node& on, vz::Vec2 at, vz::Size size, float strength);
/// Adds falling confetti, drawn behind the figures.
void addConfetti(vz::Node& on, vz::Vec2 middle, vz::Size area);

}
