#pragma once
#include "app/views/cg/StoryHost.h"
#include "app/views/cg/StoryPanel.h"
#include <set>

namespace cg {

/// Plays a list of steps. A step's delay is its time on the story's clock, which stops during talks in the box.
/// "allDelay" shifts everything after it, "empty" ends the story.
class StoryScript
{
public:
    /// `done` is called once, whichever way the story ends.
    StoryScript(StorySteps steps, std::unique_ptr<StoryHost> host, std::function<void()> done);
    ~StoryScript();

    void exe();
    /// Skips the story, and leaves everything as it would be at the end.
    void onPassStory();
    bool isOver() const { return isOver_; }

    // --- for its commands
    StoryHost& host() { return *host_; }
    vz::Node& props() { return *props_; } // parent of pictures, masks and texts over the stage
    /// Keeps an actor whom the story has created; he is removed at its end.
    void addActor(const std::string& id, std::unique_ptr<logic::Unit> unit);
    bool hasCreated(const std::string& id) const { return std::ranges::find(defineList_, id) != defineList_.end(); }
    /// Gives a fighter this name in the story.
    void cast(const std::string& id, battle::BattleRole& role);
    /// Adds a named object to the stage. With `shines` the story's light doesn't darken it.
    void addObject(const std::string& name, vz::Node& object, bool shines);
    void removeObject(const std::string& name, float fade = 0);
    void clearObjects();
    void keepBright(const std::string& person) { brightActors_.insert(person); }
    vz::Color light() const { return light_; }
    void lightUp(vz::Color light, float seconds = 0);
    void onEnd(std::function<void()> call) { ends_.push_back(std::move(call)); }

private:
    void scheduleFrom(size_t next, double storyTime);
    void playTalk(size_t at);
    void runAfter(double seconds, std::function<void()> call);
    void begin(const StoryStep& step);
    void talk(const StoryStep& step, std::function<void()> done);
    void endStep();
    void finish(bool isSkipped = false);
    void sendHome(bool atOnce);
    void clearStage(bool isSkipped);
    void clearDefineRole(); // removes the actors

    StorySteps steps_;
    std::unique_ptr<StoryHost> host_;
    std::function<void()> done_;
    vz::Ref<vz::Node> clock_;
    vz::Ref<vz::Node> props_;
    vz::Ref<StoryPanel> panel_;
    size_t unfinished_ = 0; // number of steps that are still to come or running
    bool isOver_ = false;
    std::vector<bool> begun_;
    std::vector<std::string> defineList_; // ids of the actors whom the story has created; `units_` are their fighters
    std::vector<std::unique_ptr<logic::Unit>> units_;
    std::vector<vz::Ref<battle::BattleRole>> cast_;
    struct StageObject
    {
        std::string name;
        vz::Ref<vz::Node> node;
        bool shines;
    };
    std::vector<StageObject> objects_;
    std::set<std::string> brightActors_;
    vz::Color light_;
    std::vector<std::function<void()>> ends_;
};

/// Reads "fffad2" or "fffad2FF": red, green, blue and opacity.
vz::Color colorOf(const vz::Json& record, const char* key, vz::Color fallback);

/// Whether the step's animation or sound loops.
bool loops(const StoryStep& step);
/// Whether the type is known; other steps are skipped.
bool isCommand(const std::string& type);
/// Runs a step, and returns the seconds that it takes.
float play(StoryScript& story, const StoryStep& step);
/// Steps that show a picture, a figure or a text for a time; and those that darken everything.
float showDisplay(StoryScript& story, const StoryStep& step);
float showMask(StoryScript& story, const StoryStep& step);
/// Hides the pictures that belong to a talk, at its end.
void hideTalkPictures(vz::Node& props);

}
