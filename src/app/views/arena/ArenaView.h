#pragma once
#include "app/manager/events/role.h"
#include "app/models/arena/ArenaModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/PublicPanel.h"

class BuyTimesDialog;

namespace arena {

class ArenaTopPanel;
class ArenaAwardPanel;
class ArenaRulePanel;
class BattleReportPanel;
class ChallengeInfosPanel;
class OtherPlayersPanel;
class ScorePanel;
class SweepAwardsPanel;

/// The arena: the player's rank, opponents to challenge, and prizes.
class ArenaView : public BaseView
{
public:
    explicit ArenaView(ArenaData data);
    void build() override;
    void onFocus() override;
    void left() override;

    void updateRedPoints();

private:
    void addListeners();
    void addDialogs();
    void onStatsChanged(const FieldValues& changed);
    void onWorshipped(const std::vector<std::string>& ruids);
    void onRankPrizeClaimed(const RankPrizeClaimed& claimed);
    void onScorePrizesClaimed(const std::vector<int64_t>& places);
    void showAll();
    void setPrizeGuidePoints();
    template<class Dialog, class... Arguments>
    Dialog* openOnce(vz::Ref<Dialog>& open, Arguments&&... arguments);

    ArenaData data_;
    std::shared_ptr<ArenaModel> model_;
    PublicPanel* header_ = nullptr;
    ArenaTopPanel* top_ = nullptr;
    OtherPlayersPanel* opponents_ = nullptr;
    ChallengeInfosPanel* bottom_ = nullptr;
    bool isLeaving_ = false; // for a fight, after which a new arena screen opens

    // the dialogs that are open
    vz::Ref<BuyTimesDialog> purchaseDialog_;
    vz::Ref<BattleReportPanel> reports_;
    vz::Ref<SweepAwardsPanel> sweep_;
    vz::Ref<ArenaRulePanel> rules_;
    vz::Ref<ArenaAwardPanel> rankPrizes_;
    vz::Ref<ScorePanel> scorePrizes_;

    Prizes claimed_; // rank prizes claimed in this frame
};

}
