#pragma once
#include "app/models/cg/stories.h"
#include "app/views/battle/BattleField.h"

namespace cg {

/// A `roletype`: who fights there plays himself. Places in such a story count from the screen that is seen.
inline constexpr int FIGHTER = 2;

/// Somebody who has a part in a story, whichever screen he belongs to. Asked for anew by every command: he may have
/// gone.
class Actor
{
public:
    virtual ~Actor() = default;

    virtual vz::Node& node() const = 0; // stands where his feet are
    virtual std::string figure() const = 0;
    virtual std::string action() const = 0;
    virtual std::string name() const = 0;
    virtual int side() const = 0;
    virtual vz::Vec2 head() const = 0; // from his feet
    virtual vz::Vec2 middle() const = 0;

    /// From now on the story says where he is and what he does.
    virtual void takePart() = 0;
    virtual void faceAt(int side) = 0;
    virtual void act(const std::string& action, bool loops) = 0;
    /// Without an action he walks, without a speed at his own pace; without a side to face he stays as he came.
    virtual void walk(vz::Vec2 to, float speed, const std::string& action, int face) = 0;
    virtual void stopMove() = 0;
};
using ActorPtr = std::unique_ptr<Actor>;

/// In full colour or not at all, at once or with a fade.
void appear(vz::Node& who, bool shows, float fade = 0);

/// Where a story plays. What a screen doesn't offer is left out of the story.
class StoryHost
{
public:
    StoryHost(vz::Node& view, vz::Node* screen) : view(view), screen(screen) {}
    virtual ~StoryHost() = default;

    vz::Node& view;           // takes what goes with the story
    vz::Ref<vz::Node> screen; // takes what stays

    virtual ActorPtr find(const std::string&) const { return nullptr; }
    /// Whoever wears this figure.
    virtual ActorPtr findFigure(const std::string&) const { return nullptr; }
    virtual battle::BattleField* field() const { return nullptr; }
    virtual logic::Battle* battle() const { return nullptr; }
    virtual void showUIMove(bool /*shows*/, bool /*moves*/) const {}
    virtual bool goesWithStory() const { return false; }
    /// With what moves on it, if it's a ground of fights.
    virtual void showPlace(const std::string&, int /*decoration*/) {}
    /// Places are written for the narrowest screen, and some for that on which the fight has arrived.
    virtual vz::Vec2 at(vz::Vec2 point) const { return point; }
    virtual int screensAhead() const { return 0; }
};

/// Whether the steps name a place.
bool hasPlace(const StorySteps& steps);
/// A stage of its own when the steps name a place; else the screen below, as far as it can have one.
std::unique_ptr<StoryHost> hostOf(const StorySteps& steps, vz::Node& view, vz::Node* screen);

}
