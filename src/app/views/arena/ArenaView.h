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

/// The arena: where the player stands, whom he can challenge, and what he has earned.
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
    void takeCounters(const FieldValues& changed);
    void showAll();
    void pointAtAwards();
    /// Nothing when one of its kind is open.
    template<class Made, class Dialog, class... Arguments>
    Made* openOnce(vz::Ref<Dialog>& open, Arguments&&... arguments);

    ArenaData data_;
    std::shared_ptr<ArenaModel> model_;
    PublicPanel* header_ = nullptr;
    ArenaTopPanel* top_ = nullptr;
    OtherPlayersPanel* opponents_ = nullptr;
    ChallengeInfosPanel* bottom_ = nullptr;
    bool isLeaving_ = false; // for a fight: what it changes shows when the player comes back

    vz::Ref<LayerDialog> buying_, reports_, sweep_, rules_;
    vz::Ref<ArenaAwardPanel> rankAwards_;
    Prizes claimed_; // by rank, in this step
    vz::Ref<ScorePanel> scoreAwards_;
};

}
