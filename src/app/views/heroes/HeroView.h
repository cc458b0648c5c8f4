#pragma once
#include "app/manager/screens/heroes.h"
#include "app/models/heroes/SlayersModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/heroes/AbilityBadge.h"
#include "app/views/heroes/HeroAttrDetailPanel.h"
#include "vz/TabGroup.h"

namespace heroes {

/// One hero in full: himself on a stage, and beside him every way in which he can grow.
class HeroView : public BaseView
{
public:
    explicit HeroView(HeroViewParam param) : param_(std::move(param)) {}
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;
    void left() override;

protected:
    /// A tab of the column: what it opens, and who says whether it is open and has something to do.
    struct Page
    {
        int64_t title;
        int64_t function;
        std::function<bool(HeroModel& hero)> hasDot;
        std::function<vz::Ptr<Node>()> make;
        HeroModel::Progress (HeroModel::*progress)() const = nullptr; // how far he is on this way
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
    enum Top { Hero, Equipment };
    using Gear = HeroAttrDetailPanel::Gear;

    /// One of the panels for what he wears in the chosen place.
    template<class Panel>
    Page gearPage(int64_t title, int64_t function, int dot, typename Panel::Tab tab,
                  HeroModel::Progress (HeroModel::*progress)() const = nullptr);
    std::vector<Page> equipPages();
    std::vector<Page> artifactPages();

    void listHeroes();
    void showHeader();
    void showTabs();
    void hearEvents();
    void open();

    void shine(std::function<void()> done);
    void turn(int by);
    void refresh();
    void refreshDots();

    void chooseTop(Top top);
    void showFunctions(int tab);
    void showGear(Gear gear, int position, int tab);
    void showPages(std::vector<Page> pages, int tab);
    void showPage(const Page& page);

    void showRightAction(float delay);
    void guideCheck();
    void onClose();

    HeroViewParam param_;
    std::vector<int64_t> heroes_; // to leaf through
    size_t index_ = 0;
    bool isCovered_ = true;

    PublicPanel* header_ = nullptr;
    Node* ground_ = nullptr; // as wide as the design, in the middle of wider screens
    AbilityBadge* badge_ = nullptr;
    HeroAttrDetailPanel* detail_ = nullptr;
    Node* area_ = nullptr; // where he grows; it comes in from the right
    std::vector<vz::Button*> tops_;
    Top top_ = Hero;
    vz::TabGroup<Page>* column_ = nullptr;
    vz::Sprite* topDot_ = nullptr;  // the hero's own pages have something to do
    std::vector<vz::Sprite*> dots_; // of the column's tabs
    std::vector<std::function<bool(HeroModel&)>> hasDot_;
    std::vector<std::pair<Node*, HeroModel::Progress (HeroModel::*)() const>> progress_;
    vz::Ref<Node> panel_;
    int functionTab_ = 0;
    Gear gear_ = Gear::None;
    int position_ = 0;
};

}
