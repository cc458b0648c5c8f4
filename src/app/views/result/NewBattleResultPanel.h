#pragma once
#include "app/manager/events/fight.h"
#include "app/views/common/kit.h"

namespace result {

/// How a fight ended: the outcome, what it brought, and the way on. Its parts come in one after the other.
class NewBattleResultPanel : public vz::Node
{
public:
    explicit NewBattleResultPanel(FightEnd end);
    void build() override;
    bool touched(const vz::Touch&) override { return true; }

private:
    void createTitle();
    void createStars();
    void createExpProgress();
    void createRewards();
    void createFailUI();
    void createButtons();
    /// It fades in after those before it.
    template<class Part>
    Part* staged(Part* part);

    FightEnd end_;
    vz::Node* content_ = nullptr;
    int parts_ = 0;
};

}
