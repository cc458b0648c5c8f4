#pragma once
#include "app/models/dungeon/DungeonModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/kit.h"
#include "vz/GridView.h"

namespace dungeon {

class DungeonLeftItem;
class DungeonRightPanel;

/// The dungeon: its steps on the left, the present one on the right.
class DungeonView : public BaseView
{
public:
    void build() override;
    void onFocus() override;

private:
    void listenToRun();
    void showFooter();
    void showList();
    void showProgress();
    void showStep();
    void showRun();
    void updateUI();
    void gotoNowIndex(); // scrolls to the step

    void showRewards(const DungeonModel::Gains& gains);
    void openBox(const Prizes& prizes);
    void showMap();
    void askReset();
    void sendToMap();

    std::shared_ptr<DungeonModel> model_;
    vz::GridView<int64_t>* list_ = nullptr;
    DungeonRightPanel* step_ = nullptr;
    vz::Label* progress_ = nullptr;
    vz::Label* resets_ = nullptr;
    vz::Button* reset_ = nullptr;
};

}
