#pragma once
#include "app/manager/events/fight.h"
#include "vz/Figure.h"

namespace result {

/// One of those who fought, seen from near. Stands with his feet at his position.
class Fighter : public vz::Node
{
public:
    Fighter(int64_t figure, float zoom, bool looksLeft = false);
    void build() override;
    void play(const std::string& action) { body_->play(action); }
    /// Runs to where he stands.
    void comeFrom(vz::Vec2 way, float seconds, const std::string& then);

private:
    int64_t figure_;
    float zoom_;
    bool looksLeft_;
    vz::Figure* body_ = nullptr;
};

/// The player's heroes once a fight is over: those who still stand are glad in the light, after a defeat all of
/// them are worn out. Its position is the ground in their middle.
class Gathering : public vz::Node
{
public:
    /// As wide as they may stand.
    enum Who { All, FirstHalf, SecondHalf };
    Gathering(const FightEnd& end, float width, Who who = All);
    void build() override;

private:
    void step(size_t number, vz::Vec2 at, float zoom);

    std::vector<int64_t> heroes_;
    bool isGlad_;
    float width_;
};

/// Half of them on either side of a window in the middle of the screen.
void gatherBeside(vz::Node& screen, const FightEnd& end, float window);
/// The number of the figure by which a hero or monster is seen.
int64_t figureOf(int64_t hero);
/// Behind who is celebrated.
void addLight(vz::Node& on, vz::Vec2 at, vz::Size size, float strength);
/// Paper rain over an area, behind who stands there.
void rainPaper(vz::Node& on, vz::Vec2 middle, vz::Size area);

}
