#pragma once
#include "app/manager/events/guide.h"
#include "app/models/home/FunctionModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/home/FunctionOpen.h"
#include "app/views/home/Town.h"

namespace home {

class FunctionWidget;

/// The town: who the player is, what he has, and the way into everything else.
class HomeView : public BaseView
{
public:
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;
    void left() override;

    Town& town() { return *town_; }
    /// The icon that stands for a function now, or none.
    FunctionWidget* icon(int64_t function) const;
    /// All but the bar at the foot steps aside, for stories.
    void showUIMove(bool shows);

    /// Leads to a function, or tells why it can't.
    void openFunction(int64_t function);
    void showMore();
    void showShops();
    void showPayBackPanel();

private:
    // --- the icons
    void showHead();
    void updatePanel();
    void updateTeamAbility();
    bool isShowFuncIcon(const table::Function& function) const;
    bool isActivityShown(const table::Function& function) const;
    void buildBar(int64_t place);
    void refreshBars();
    void placeIcons(int64_t place);
    vz::Vec2 slotOf(int64_t place, int index) const;
    std::vector<FunctionWidget*> iconsOf(int64_t place) const;
    FunctionWidget* addIcon(const table::Function& function, int64_t place);

    // --- a new function
    void welcome(const FunctionArrival& arrival);
    void flyIn(const table::Function& function, std::function<void()> done);
    void flyInto(FunctionWidget& panel, std::function<void()> done);
    void lockWhileMoving(double seconds);

    // --- panels of icons
    void showFunctionPanel(int64_t function);

    void goOn();
    void openNoticeView();

    // --- the tutorial
    void registGuide();
    void checkShowGuide();
    bool resumeTutorial();
    /// Whether there is something to show at that step.
    bool hasMoment(int64_t step) const;
    void showHint();
    static bool canTravel();
    vz::Pass onGuideStepComplete(const GuideStep& step);

    bool isNew_ = true;
    bool isMoving_ = false; // a new icon is on its way
    bool hasNewLine_ = false;
    Town* town_ = nullptr;
    vz::Node* hub_ = nullptr;           // everything before the town
    std::map<int64_t, vz::Node*> bars_; // by place
    vz::Label* name_ = nullptr;
    vz::Label* power_ = nullptr;
    vz::Label* vip_ = nullptr;
    vz::ProgressBar* experience_ = nullptr;
    vz::Ref<vz::Node> functionPanel_;
    int64_t openPanel_ = 0; // whose it is
    vz::Node* hint_ = nullptr;
    vz::Timer hintDue_;
    vz::Ref<vz::Node> payBackPanel_;
    vz::Ref<vz::Node> notice_; // a picture of the operators'
};

}
