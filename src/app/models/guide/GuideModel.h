#pragma once
#include "app/manager/events/guide.h"
#include "app/models/ModelBase.h"
#include "message/guide.pb.h"
#include <set>

/// The tutorial: chains of steps, each a story or a finger that points at a control. `app.guideModel`
/// A screen says which of its controls a step may point at, and asks for a step when its moment has come.
class GuideModel : public ModelBase
{
public:
    using Row = table::NewPlayerGuideInfo;

    GuideModel();
    /// Takes up the progress that the server knows.
    void guideModelInit();

    // --- for screens
    using Click = std::function<void()>;
    /// `click` takes the place of the control's own click. The point goes and comes with its control.
    void setCheckPoint(int64_t step, vz::Node* node, int64_t function, Click click = {});
    /// All of one screen.
    void unsetCheckPoint(int64_t function);
    /// Shows the step if it is due. With `resumes` only what a step that was left is taken up with.
    bool check(int64_t step, bool resumes = false);
    /// Whoever has come to the place of a later lesson has left those before it behind.
    void reach(int64_t step);
    /// A lesson about something that the player has done by himself isn't given.
    void leaveOut(int64_t step);
    /// Nor are those of fights that were won too fast for them.
    void leaveOutWon();
    /// After a new level: what the server wants to be shown next.
    bool newGuideCheck();

    // --- progress
    int64_t getLastGuideId() const { return current_; }
    void setLastGuideId(int64_t step, bool saves = false);
    int64_t getLastGuideIndex() const { return savedIndex_; }
    const Row* playing() const { return playing_; }
    /// Steps are named by id, their progress is kept by index.
    static int64_t index2id(int64_t index);
    static int64_t id2index(int64_t id);
    /// A short guide beside the road, which has its moment when something new is there.
    static bool isAside(int64_t step);
    bool isOnGuiding() const;
    /// Also when a step only waits for its moment.
    bool isOnGuiding2() const;

    bool getEnabled() const { return isEnabled_; }
    void setEnabled(bool enabled, bool saves = true);

    /// The first fight of all, before the town opens.
    bool mustPlayFight() const;
    void playFight();

private:
    struct CheckPoint
    {
        vz::Ref<vz::Node> node;
        int64_t function;
        Click click;
    };
    static constexpr int64_t OVER = 9999999; // no step

    bool guideCheck(int64_t step, bool resumes);
    bool suppleGuideCheck(const Row& row);
    static int64_t dueAfter(int64_t index);
    bool play(const Row& row);
    void playStory(const Row& row);
    void onGuideStepComplete(vz::Vec2 at = {});
    void click(const CheckPoint& point) const;
    void goOn(const Row& row);
    void saveGuideIndex(int64_t index);
    void saveFailed();
    void watch(const Row& row, int flag);
    void takeNotice(const msg::GuideNotify& notice);
    bool isNoticeDue() const;
    void hidePanel();
    /// Nothing can be touched while the next screen is being built, but never for long.
    void startProtection();
    void closeProtection();

    std::set<std::string>& supplements();
    void saveHadSuppleGuide(int64_t step);

    bool isEnabled_ = true;
    int64_t current_ = 0; // the step of the road that is due; guides aside don't change it
    int64_t savedIndex_ = 0;
    int64_t notified_ = 0;
    const Row* playing_ = nullptr;
    std::map<int64_t, CheckPoint> checkPoints_;
    std::optional<std::set<std::string>> supplements_; // ids of the steps that were played
    vz::Ref<vz::Node> panel_;
    vz::Ref<vz::Node> shade_;
    vz::Timer protection_;
};
