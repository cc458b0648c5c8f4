#pragma once
#include "app/models/pagoda/ParadiseModel.h"
#include "app/views/common/kit.h"

namespace pagoda {

/// The tower from outside: each chapter is a lamp on the way up. The chosen one's details are on the right.
class ChapterPanel : public vz::Node
{
public:
    ChapterPanel(vz::Size size, ParadiseModel& model) : Node(size), model_(model) {}
    void build() override;
    void refresh();

    std::function<void()> onOffers;

private:
    void showPlayer();
    void showKeeper();
    void showChapterLamps();
    void addChapterLamp(const table::PagodaChapterInfo& chapter);
    void showChapter();
    void showBosses(Node& window, const table::PagodaChapterInfo& chapter);
    void showFirstPrizes(const table::PagodaChapterInfo& row);
    void showPowerAndClimbs();
    void showEnterButton();
    const table::PagodaChapterInfo* chapterToPassFirst() const;
    void showFooter();
    void choose(int64_t chapter);
    void enterChapter();
    void buyClimbs();

    ParadiseModel& model_;
    float towerX_ = 0; // of its middle
    int64_t chosen_ = 0;
    int64_t said_ = 0; // lines that the keeper at the door has said
    Node* player_ = nullptr;
    vz::ScrollView* chapterLamps_ = nullptr;
    vz::Ref<vz::Button> chosenChapterLamp_;
    vz::NinePatch* window_ = nullptr;
    Node* footer_ = nullptr;
};

}
