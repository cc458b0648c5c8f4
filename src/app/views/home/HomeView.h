#pragma once
#include "app/manager/events/guide.h"
#include "app/models/home/FunctionModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/home/FunctionOpen.h"
#include "app/views/home/Town.h"

namespace home {

class FunctionWidget;

/// The home screen: the town, the player's name and currencies, and the icons of all functions.
class HomeView : public BaseView
{
public:
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;
    void left() override;

    Town& town() { return *town_; }
    /// The icon of a function, or null.
    FunctionWidget* icon(int64_t function) const;
    /// Shows or hides everything except the bar at the bottom, for stories.
    void showUIMove(bool shows);

    /// Opens a function, or says why it is locked.
    void openFunction(int64_t function);
    void showMore();
    void showShops();
    void showPayBackPanel();

private:
    void listenToEvents();

    // --- the icons
    void showHead();
    void updatePanel();
    void updateTeamAbility();
    bool isShowFuncIcon(const table::Function& function) const;
    bool isActivityShown(const table::Function& function) const;
    void buildBar(int64_t place);
    void updateUnannounced(int64_t place);
    void refreshBars();
    void placeIcons(int64_t place);
    void slideToPlaces(int64_t place, float seconds);
    vz::Vec2 slotOf(int64_t place, int index) const;
    vz::Vec2 slotOnLeft(int64_t place, int index) const;
    vz::Vec2 slotOnRight(int index) const;
    std::vector<FunctionWidget*> iconsOf(int64_t place) const;
    FunctionWidget* addIcon(const table::Function& function, int64_t place);

    // --- a new function
    void showNewFunction(const NewFunctionIcon& newIcon);
    void flyIn(const table::Function& function, std::function<void()> done);
    void flyInto(FunctionWidget& panelIcon, std::function<void()> done);
    void lockWhileMoving(double seconds);

    // --- panels of icons
    vz::Vec2 cornerBeside(const FunctionWidget& icon, vz::Size panel) const;
    void showFunctionPanel(int64_t function);
    void addPanelIcons(vz::Node& layer, const FunctionWidget& owner, int64_t function);

    void onRefundClaimed();

    void showNextNotice();
    void showNextNoticeSoon();
    void openNoticeView();
    bool canShowNotice() const;
    void arrive();

    // --- the tutorial
    void registerGuide();
    void checkShowGuide();
    void correctGuideStep();
    bool startTownStory();
    /// Whether the player can do now what this step of the tutorial asks for.
    bool isGuideStepPossible(int64_t step) const;
    void addHint();
    void showHint();
    static bool hasEnergyForStage();
    vz::Pass onGuideStepComplete(const GuideStep& step);

    bool isNew_ = true;
    bool isMoving_ = false; // a new icon is moving
    bool hasLineupChanged_ = false;
    Town* town_ = nullptr;
    vz::Node* hiddenInStories_ = nullptr; // everything in front of the town but the icons at the foot of the screen
    std::map<int64_t, vz::Node*> bars_;   // of icons, by place
    vz::Label* name_ = nullptr;
    vz::Label* power_ = nullptr;
    vz::Label* vip_ = nullptr;
    vz::ProgressBar* experience_ = nullptr;
    vz::Ref<vz::Node> functionPanel_;
    int64_t openPanel_ = 0; // the function that `functionPanel_` belongs to
    vz::Node* hint_ = nullptr;
    vz::Timer hintTimer_;
    vz::Ref<vz::Node> payBackPanel_;
    vz::Ref<vz::Node> notice_; // an announcement
};

}
