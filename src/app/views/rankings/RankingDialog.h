#pragma once
#include "app/manager/ReturnTarget.h"
#include "app/manager/screens/rankings.h"
#include "app/models/rankings/RankingModel.h"
#include "app/views/common/LayerDialog.h"
#include <any>

namespace vz {
template<class Record>
class GridView;
}

namespace rankings {

/// Prizes for the places in one of the rankings.
struct PrizeTab
{
    int64_t name;      // text
    int64_t rank_type; // the ranking whose places count
    struct Band
    {
        int64_t from, to;
        Prizes prizes;
    };
    std::vector<Band> bands;

    /// Reads pairs of the last rank and its drop: [[1, drop], [10, drop]].
    static std::vector<Band> bandsOf(const Setting& setting);
    /// A row of the list. `rank` is the player's own; 0: none.
    static vz::Ptr<vz::Node> rowOf(const Band& band, int64_t rank = 0);
    static constexpr vz::Size ROW{604, 84};
};

/// A mode's rankings over its screen, with the first player's figure beside them, and the prizes if there are some:
///
///     vz::make<rankings::RankingDialog>(rankings::RankingDialog::Options{
///         .tabs = {damage, points}, // as `RankingModel` shows
///         .prizes = {{TEXT_PRIZES, RANKING_EXPLORE_SCORE,
///                     PrizeTab::bandsOf(app.configUtils->getVariable("EXPLORE_PLAYER_RANK_PRIZE"))}},
///         .back = [](auto& where) { return ReturnTarget(EXPLORE_VIEW, where); }})->open();
class RankingDialog : public LayerDialog
{
public:
    struct Options
    {
        std::vector<RankingModel::Tab> tabs;
        std::vector<PrizeTab> prizes = {};
        /// The ranking to show first, and the player whose card to show above it, if any.
        RankingReturn shown = {};
        /// The screen to return to after a duel: `{BOUNTY_VIEW, where}`. Without it, the home screen.
        std::function<ReturnTarget(const RankingReturn& where)> back = {};
        int64_t title = 4098;
    };
    explicit RankingDialog(Options options);
    void build() override;

protected:
    /// For prizes that come from the server, together with the list.
    void setPrizes(size_t tab, std::vector<PrizeTab::Band> bands);

private:
    using Row = RankingModel::Row;

    vz::Ptr<Node> rowOf(const Row& row);
    void showTabs();
    void openTab(size_t index);
    void showPage();
    void showHeader(const RankingModel::Page& page);
    void showPrizes();
    void showFirst(const RankingModel::Page* page);
    void showCard(RankingReturn card);
    bool isPrizeTab() const { return index_ >= model_.getFuncs().size(); }
    /// The open ranking, or the one to which the open prizes belong.
    size_t rankingIndex() const;
    const RankingModel::Tab& ranking() const { return model_.getFuncs()[rankingIndex()]; }

    Options options_;
    RankingModel model_;
    size_t index_ = 0; // tab: first the rankings, then the prizes
    vz::Node *header_ = nullptr, *first_ = nullptr;
    vz::GridView<Row>* list_ = nullptr;
    vz::ScrollView* prizes_ = nullptr;
    vz::Label *nobody_ = nullptr, *footer_ = nullptr;
};

}
