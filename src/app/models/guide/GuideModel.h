#pragma once
#include "app/manager/events/guide.h"
#include "app/models/ModelBase.h"
#include "message/guide.pb.h"
#include <set>

/// The tutorial: chains of steps, each a story or a finger that points at a control: `app.guideModel`. A screen
/// registers the controls that steps may point at, and asks for a step when it can be shown.
class GuideModel : public ModelBase
{
public:
    using Row = table::NewPlayerGuideInfo;

    GuideModel();
    /// Continues from the progress that the server has stored.
    void guideModelInit();

    // --- for screens
    using Click = std::function<void()>;
    /// Registers the control at which a step points, on the screen of `function`; null removes it. `click` replaces the
    /// control's own click. The step's text leaves `subject` visible.
    void setCheckPoint(int64_t step, vz::Node* node, int64_t function, Click click = {}, vz::Node* subject = nullptr);
    /// Removes all controls of a screen.
    void unsetCheckPoint(int64_t function);
    /// Plays the step if it is due, and returns whether it does. With `resumes` it plays the step's `jump_id` instead,
    /// with which the guide goes on after an interruption.
    bool check(int64_t step, bool resumes = false);
    /// Skips to a later step, because the player has already reached its place.
    void advanceTo(int64_t step);
    /// Skips a step, because the player has already done what it shows.
    void skipStep(int64_t step);
    /// Skips the steps of fights that the player has already won.
    void skipWonSteps();
    /// Plays the step that the server has asked for after a level-up, if it is due.
    bool newGuideCheck();

    // --- progress
    /// The step that is due.
    int64_t getLastGuideId() const { return current_; }
    void setLastGuideId(int64_t step, bool saves = false);
    int64_t getLastGuideIndex() const { return savedIndex_; }
    const Row* activeStep() const { return activeStep_; }
    /// Steps have an id; progress is saved by their index.
    static int64_t index2id(int64_t index);
    static int64_t id2index(int64_t id);
    /// Whether the step belongs to a side guide, which explains something new and doesn't change the main guide's
    /// progress.
    static bool isSideGuide(int64_t step);
    bool isOnGuiding() const;
    /// True also when a step waits to be shown.
    bool isOnGuiding2() const;

    bool getEnabled() const { return isEnabled_; }
    void setEnabled(bool enabled, bool saves = true);

    /// Whether the player still has to play the very first fight, before the home screen opens.
    bool mustPlayFight() const;
    void playFight();

private:
    struct CheckPoint
    {
        vz::Ref<vz::Node> node;
        int64_t function;
        Click click;
        vz::Ref<vz::Node> subject;
    };
    static constexpr int64_t OVER = 9999999; // no step is left

    bool guideCheck(int64_t step, bool resumes);
    bool suppleGuideCheck(const Row& row);
    static int64_t dueAfterLogin(int64_t savedIndex);
    bool play(const Row& row);
    void playStory(const Row& row);
    void onGuideStepComplete(vz::Vec2 at = {});
    void click(const CheckPoint& point) const;
    void advance(const Row& row);
    void advanceSideGuide(const Row& row);
    void endPart(const Row& last, const Row* next);
    void saveDone(const Row& row); // played or skipped
    void saveGuideIndex(int64_t index);
    void onSetGuideIdRefused();
    void reportStep(const Row& row, int flag); // BEGUN or DONE
    void onGuideNotify(const msg::GuideNotify& notice);
    bool isNotifiedStepDue() const;
    void hidePanel();
    /// Blocks all touches while the next screen is being built, for three seconds at most.
    void startProtection();
    void closeProtection();

    std::set<std::string>& playedSteps();
    void saveHadSuppleGuide(int64_t step);

    bool isEnabled_ = true;
    int64_t current_ = 0; // the due step of the main guide; side guides don't change it
    int64_t savedIndex_ = 0;
    int64_t notifiedIndex_ = 0; // of the step that the server has asked for last; 0: none
    const Row* activeStep_ = nullptr;
    std::map<int64_t, CheckPoint> checkPoints_;
    std::optional<std::set<std::string>> playedSteps_; // their ids; empty until they are first needed
    vz::Ref<vz::Node> panel_;
    vz::Ref<vz::Node> shade_;
    vz::Timer protection_;
};
