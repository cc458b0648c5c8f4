#pragma once
#include "app/manager/events/role.h"
#include "app/models/arena/ArenaModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/PublicPanel.h"

namespace arena {

class ArenaTopPanel;
class ArenaAwardPanel;
class ChallengeInfosPanel;
class OtherPlayersPanel;
class ScorePanel;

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
    void showAll();
    void setPrizeGuidePoints();
    /// Opens a dialog; null if one of this kind is already open.
    template<class Made, class Dialog, class... Arguments>
    Made* openOnce(vz::Ref<Dialog>& open, Arguments&&... arguments);

    ArenaData data_;
    std::shared_ptr<ArenaModel> model_;
    PublicPanel* header_ = nullptr;
    ArenaTopPanel* top_ = nullptr;
    OtherPlayersPanel* opponents_ = nullptr;
    ChallengeInfosPanel* bottom_ = nullptr;
    bool isLeaving_ = false; // leaving for a fight: changes are shown when the player returns

    vz::Ref<LayerDialog> purchaseDialog_, reports_, sweep_, rules_;
    vz::Ref<ArenaAwardPanel> rankPrizes_;
    Prizes claimed_; // rank prizes claimed in this frame
    vz::Ref<ScorePanel> scorePrizes_;
};

}
