#pragma once
#include "app/models/cg/stories.h"
#include "app/views/battle/BattleField.h"

namespace cg {

/// A `roletype`: the part is played by a fighter on the battlefield. Positions in such a story are relative to the
/// visible screen.
inline constexpr int FIGHTER = 2;

/// An actor in a story, on any screen. Every command looks it up again, because it may have been removed.
class Actor
{
public:
    virtual ~Actor() = default;

    virtual vz::Node& node() const = 0; // its position is at the feet
    virtual std::string figure() const = 0;
    virtual std::string action() const = 0;
    virtual std::string name() const = 0;
    virtual int side() const = 0;
    virtual vz::Vec2 head() const = 0; // relative to the feet
    virtual vz::Vec2 middle() const = 0;

    /// From now on the story controls the actor.
    virtual void beginStoryControl() = 0;
    virtual void faceAt(int side) = 0;
    virtual void act(const std::string& action, bool loops) = 0;
    /// Defaults: no action means walking, speed 0 the actor's own pace. At the end the actor faces `side`; without one,
    /// he goes on looking where he went.
    virtual void walk(vz::Vec2 to, float speed, const std::string& action, std::optional<int> side) = 0;
    virtual void stopMove() = 0;
};
using ActorPtr = std::unique_ptr<Actor>;

/// Whether the fighter only does what a story says.
bool isControlledByStory(const battle::BattleRole& role);

/// Shows or hides an actor, at once or with a fade.
void setShown(vz::Node& who, bool shows, float fade = 0);

/// The screen on which a story plays. Steps that need something that it doesn't have are skipped.
class StoryHost
{
public:
    StoryHost(vz::Node& view, vz::Node* screen) : view(view), screen(screen) {}
    virtual ~StoryHost() = default;

    vz::Node& view;           // parent of everything that is removed at the end of the story
    vz::Ref<vz::Node> screen; // parent of everything that stays

    virtual ActorPtr find(const std::string&) const { return nullptr; }
    /// Finds an actor by its figure.
    virtual ActorPtr findFigure(const std::string&) const { return nullptr; }
    virtual battle::BattleField* field() const { return nullptr; }
    virtual logic::Battle* battle() const { return nullptr; }
    virtual void showUIMove(bool /*shows*/, bool /*slides*/) const {}
    virtual bool isRemovedWithStory() const { return false; }
    /// Shows another place. `decoration` is the set of animations, for the backgrounds of fights.
    virtual void showPlace(const std::string&, int /*decoration*/) {}
    /// Converts a position from the story to this screen. Stories are written for the narrowest screen, and some
    /// positions are relative to the part of the battlefield that the fight has reached.
    virtual vz::Vec2 toScreen(vz::Vec2 point) const { return point; }
    /// How many half screens the fight has moved on.
    virtual int screensAhead() const { return 0; }
};

/// Whether the steps have a place of their own.
bool hasPlace(const StorySteps& steps);
/// Creates a stage if the steps name a place; otherwise the story plays on the screen below, as far as that supports
/// it.
std::unique_ptr<StoryHost> createHost(const StorySteps& steps, vz::Node& view, vz::Node* screen);

}
