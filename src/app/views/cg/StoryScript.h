#pragma once
#include "app/views/cg/StoryHost.h"
#include "app/views/cg/StoryPanel.h"
#include <set>

namespace cg {

/// Plays one list of steps. A step's delay is its time on the story's clock, which stands still while somebody talks in
/// the box; "allDelay" moves everything after it, "empty" ends the story.
class StoryScript
{
public:
    /// `done` is called once, whichever way the story ends.
    StoryScript(StorySteps steps, std::unique_ptr<StoryHost> host, std::function<void()> done);
    ~StoryScript();

    void exe();
    /// Leaves everything as it would be at the end.
    void onPassStory();
    bool isOver() const { return isOver_; }

    // --- for its commands
    StoryHost& host() { return *host_; }
    vz::Node& props() { return *props_; } // pictures, masks and words over the stage
    /// Goes with the story.
    void define(const std::string& id, std::unique_ptr<logic::Unit> unit);
    bool hasDefined(const std::string& id) const { return std::ranges::find(defineList_, id) != defineList_.end(); }
    /// A fighter plays himself under this name.
    void cast(const std::string& id, battle::BattleRole& role);
    /// Things on the stage, by the names that the story gives them. What shines does so in the dark, too.
    void put(const std::string& name, vz::Node& thing, bool shines);
    void take(const std::string& name, float fade = 0);
    /// Another place has its own things and its own light.
    void clearThings();
    void shine(const std::string& person) { shining_.insert(person); }
    vz::Color light() const { return light_; }
    void lightUp(vz::Color light, float seconds = 0);
    void onEnd(std::function<void()> call) { ends_.push_back(std::move(call)); }

private:
    void from(size_t next, double passed);
    void later(double seconds, std::function<void()> call);
    void begin(const StoryStep& step);
    void talk(const StoryStep& step, std::function<void()> done);
    void close();
    void finish(bool isPassed = false);
    void sendHome(bool atOnce);
    void clearStage(bool isPassed);
    void clearDefineRole();

    StorySteps steps_;
    std::unique_ptr<StoryHost> host_;
    std::function<void()> done_;
    vz::Ref<vz::Node> clock_;
    vz::Ref<vz::Node> props_;
    vz::Ref<StoryPanel> panel_;
    double shift_ = 0;
    int open_ = 0; // steps that wait or run
    bool isOver_ = false;
    std::vector<bool> begun_;
    std::vector<std::string> defineList_;
    std::vector<std::unique_ptr<logic::Unit>> units_;
    std::vector<vz::Ref<battle::BattleRole>> cast_;
    struct Thing
    {
        std::string name;
        vz::Ref<vz::Node> node;
        bool shines;
    };
    std::vector<Thing> things_;
    std::set<std::string> shining_;
    vz::Color light_;
    std::vector<std::function<void()>> ends_;
};

/// "fffad2" or "fffad2FF": red, green, blue and how opaque.
vz::Color colorOf(const vz::Json& record, const char* key, vz::Color fallback);

/// What it shows or plays goes on and on.
bool loops(const StoryStep& step);
/// Others are passed over.
bool isCommand(const std::string& type);
/// What a step does when its time has come. Answers after how many seconds it is over.
float play(StoryScript& story, const StoryStep& step);
/// A picture, a figure or words that come, stay and go; and the dark over everything.
float showDisplay(StoryScript& story, const StoryStep& step);
float showMask(StoryScript& story, const StoryStep& step);
/// A talk is over: the pictures that belong to it go.
void hideWithTalk(vz::Node& props);

}
