#pragma once
#include "app/manager/screens/explore.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/explore/widgets.h"

namespace explore {

/// Prizes for the week's points, a card for each goal.
class PrizesDialog : public LayerDialog
{
public:
    explicit PrizesDialog(ExploreModel& model);
    void build() override;

private:
    using Goal = ExploreModel::Goal;

    void refresh(bool stamps);
    void showState(vz::Node& card, const Goal& goal, bool stamps);
    vz::Ptr<Node> card(const Goal& goal);
    void scrollToPrize();

    ExploreModel& model_;
    vz::ScrollView* view_ = nullptr;
    std::vector<std::pair<vz::Node*, const Goal*>> cards_;
    vz::Label *points_ = nullptr, *claimed_ = nullptr;
    vz::Button* all_ = nullptr;
    std::set<int64_t> ready_; // claimable prizes when last shown
};

/// Opens the day's rankings by damage and by points, with their prizes. After a duel they reopen as they were, on the
/// screen `on`.
void openRankings(const RankingReturn& shown, const vz::Screen<ExploreReturn>& on = EXPLORE_VIEW);

/// After a defeat by a boss that the player has found, offers to share it with friends.
void offerToShare(const std::shared_ptr<ExploreModel>& model, const ExploreReturn& back, const Boss& boss);

/// If many bosses are still waiting, reminds the player before the next exploration: `go` continues, `stay` doesn't.
void remindOfBosses(const ExploreModel& model, std::function<void()> go, std::function<void()> stay);

}
