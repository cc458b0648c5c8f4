#pragma once
#include "app/views/common/BaseView.h"
#include "app/views/common/NewHeroListItem.h"
#include "vz/TabGroup.h"

class PublicPanel;

namespace heroes {

/// All heroes: those that the player has, and those that can still be called, by vocation.
class NewHeroListView : public BaseView
{
public:
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;

private:
    void showTabs();
    void listenToEvents();
    void rebuild();
    void fill(int64_t vocation);
    void showCard(int index, const HeroListModel::Entries& entries);
    void showSum();
    void choose(const HeroListModel::Entry& entry);
    void showNewHero(const msg::HeroRecord& hero);
    void openLineUp();
    void leave();
    void setGuidePoints(NewHeroListItem& item);
    void setLineUpGuidePoint();

    HeroListModel model_;
    HeroEntries fetters_; // as they were when the screen opened
    int64_t strongest_ = 0;
    bool hasChanged_ = false;

    vz::ScrollView* list_ = nullptr;
    vz::Node* footer_ = nullptr;
    vz::TabGroup<int64_t>* tabs_ = nullptr; // of vocations
    vz::Node* lineUpGuide_ = nullptr;       // from here the tutorial leads to the line-up
    vz::Timer filling_;
};

}
