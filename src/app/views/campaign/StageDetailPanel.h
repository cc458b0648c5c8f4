#pragma once
#include "app/manager/screens/campaign.h"
#include "app/models/campaign/LevelModel.h"
#include "app/views/common/kit.h"

namespace campaign {

/// The chosen stage: enemies, drops, and buttons to fight and sweep.
class StageDetailPanel : public vz::Node
{
public:
    explicit StageDetailPanel(LevelViewParam& open);
    void show(const Stage& stage);

private:
    template<class Records>
    void showRow(float y, const Records& records, auto makeCell);
    void showFoes(const Stage& stage);
    void showDrops(const Stage& stage);
    void showCosts(const Stage& stage);
    void showActions(const Stage& stage);
    void addSweepButton(const Stage& stage, bool canFight);
    void addFightButton(const Stage& stage, bool canFight);
    void showLock(const LevelModel::Lock& lock);
    void showReset(const Stage& stage);
    void askReset(const Stage& stage, int64_t price);

    LevelViewParam& openedFor_;
};

}
