#pragma once
#include "app/manager/events/fight.h"
#include "app/manager/things.h"
#include "app/views/common/kit.h"

namespace result {

/// How a fight ended: the outcome, what it brought, and the way on. Its parts come in one after the other.
class NewBattleResultPanel : public vz::Node
{
public:
    explicit NewBattleResultPanel(FightEnd end);
    void build() override;
    bool touched(const vz::Touch&) override { return true; }

    /// Once, when everything stands there.
    std::function<void()> onShown;

private:
    bool isOf(std::initializer_list<int> types) const;
    bool isSpecial() const { return isOf({FIGHT_TYPE_EXPLORE, FIGHT_TYPE_GVE}); }
    /// Of several players: it takes the whole screen.
    bool isOfTeams() const { return isOf({FIGHT_TYPE_TEAM, FIGHT_TYPE_HALVANE}); }

    void keepExtraData();
    void createTitle();
    void createContent();

    // What each kind of fight tells
    void createStars();
    void createExpProgress();
    void createRewards(const Prizes& prizes, bool isHigher = false);
    void createArenaShow();
    void createBountyShow();
    void createMeleeShow();
    void createTeamRewards();
    void createHalvaneResult();
    void createTopFightResult();
    void createSpecialUI();
    void createFailUI();

    // The buttons
    void createButtons();
    bool canShare() const;
    void share();
    void replay();
    bool isStoryStage() const;
    std::string defenderName() const;

    /// It fades in after those before it; then its own play begins.
    template<class Part>
    Part* staged(Part* part, std::function<void()> then = {})
    {
        fadeIn(*part, std::move(then));
        return part;
    }
    void fadeIn(vz::Node& part, std::function<void()> then);
    void caption(int64_t textId, float y);
    /// "1200 (+20)", the gain in green.
    void valueRow(float y, int64_t value, const std::string& gain);

    FightEnd end_;
    vz::Json& extra_;
    vz::Node* content_ = nullptr;
    int parts_ = 0;
};

}
