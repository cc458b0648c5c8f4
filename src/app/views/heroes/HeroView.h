#pragma once
#include "app/manager/Resumable.h"
#include "app/manager/screens/heroes.h"
#include "app/models/heroes/SlayersModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/heroes/AbilityBadge.h"
#include "app/views/heroes/HeroAttrDetailPanel.h"
#include "vz/TabGroup.h"

namespace heroes {

/// The hero screen: the hero's figure, and beside it a tab for each way of upgrading.
class HeroView : public BaseView, public Resumable
{
public:
    explicit HeroView(HeroViewParam param) : param_(std::move(param)) {}
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;
    std::any arguments() const override;
    void left() override;

protected:
    /// A tab of the column on the right.
    struct Page
    {
        int64_t title;
        int64_t function;
        std::function<bool(HeroModel& hero)> hasDot;
        std::function<vz::Ptr<Node>()> make;
        HeroModel::Progress (HeroModel::*progress)() const = nullptr; // shown as a thin bar on the tab
    };
    virtual std::vector<Page> functionPages();
    template<class Panel>
    std::function<vz::Ptr<Node>()> panel()
    {
        return [this] { return vz::make<Panel>(hero()->entry(), *model_); };
    }
    HeroModel* hero() const;
    std::shared_ptr<SlayersModel> model_;

private:
    enum TopTab { Hero, Equipment };
    using Gear = HeroAttrDetailPanel::Gear;

    /// A tab with a panel for the chosen piece of equipment or artifact. `tab`: the way of improving it that the panel
    /// offers.
    template<class Panel>
    Page gearPage(int64_t title, int64_t function, int dot, typename Panel::Tab tab,
                  HeroModel::Progress (HeroModel::*progress)() const = nullptr);
    std::vector<Page> equipPages();
    std::vector<Page> artifactPages();

    void listHeroes();
    void showDetail(Node& window);
    void compareFromNow(const HeroModel& hero);
    void showHeader();
    void showTabs();
    void listenToEvents();
    void listenToTouchLocks();
    void open();

    void shine(std::function<void()> done);
    void turn(int by);
    void refresh();
    void refreshDots();

    void chooseTopTab(TopTab top);
    void showFunctions(int tab);
    void showGear(Gear gear, int position, std::optional<int> tab);
    void showPages(std::vector<Page> pages, int tab);
    void showPage(const Page& page);

    void showRightAction(float delay);
    void guideCheck();
    void onClose();

    HeroViewParam param_;
    std::vector<int64_t> heroes_; // that the arrows go through
    size_t index_ = 0;
    bool isCovered_ = true;

    PublicPanel* header_ = nullptr;
    Node* ground_ = nullptr; // as wide as the design, in the middle of wider screens
    AbilityBadge* badge_ = nullptr;
    HeroAttrDetailPanel* detail_ = nullptr;
    Node* area_ = nullptr; // tabs and panel; slides in from the right
    std::vector<vz::Button*> topTabs_;
    TopTab top_ = Hero;
    vz::TabGroup<Page>* column_ = nullptr;
    vz::Sprite* topDot_ = nullptr;  // a dot on the tab "hero"
    std::vector<vz::Sprite*> dots_; // of the column's tabs
    std::vector<Page> pages_;
    std::vector<std::pair<Node*, HeroModel::Progress (HeroModel::*)() const>> progress_;
    vz::Ref<Node> panel_;
    int functionTab_ = 0; // the page of the tab "hero" that was open last
    Gear gear_ = Gear::None;
    int position_ = 0;
};

}
