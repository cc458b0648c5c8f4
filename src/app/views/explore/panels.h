#pragma once
#include "app/manager/screens/explore.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/explore/pieces.h"

namespace explore {

/// What the week's points earn, a card for each goal.
class AwardsDialog : public LayerDialog
{
public:
    explicit AwardsDialog(ExploreModel& model);
    void build() override;

private:
    using Award = ExploreModel::Award;

    void refresh(bool stamps);
    void showState(vz::Node& card, const Award& award, bool stamps);
    vz::Ptr<Node> card(const Award& award);
    void scrollToPrize();

    ExploreModel& model_;
    vz::ScrollView* view_ = nullptr;
    std::vector<std::pair<vz::Node*, const Award*>> cards_;
    vz::Label *points_ = nullptr, *claimed_ = nullptr;
    vz::Button* all_ = nullptr;
    std::set<int64_t> ready_; // as they were shown last
};

/// The day's best by damage and by points, with their prizes; after a duel as they were, on the screen that is named.
void openRankings(const RankingReturn& shown, const vz::Screen<ExploreReturn>& on = EXPLORE_VIEW);

/// Whoever has lost against his own is asked whether friends shall come and help.
void offerToShare(const std::shared_ptr<ExploreModel>& model, const ExploreReturn& back, const Boss& boss);

/// Whoever has found many already is reminded of them before he looks for more.
void remindOfBosses(const ExploreModel& model, std::function<void()> go, std::function<void()> stay);

}
