#pragma once
#include "app/manager/WayBack.h"
#include "app/manager/screens/rankings.h"
#include "app/models/rankings/RankingModel.h"
#include "app/views/common/LayerDialog.h"
#include <any>

namespace vz {
template<class Record>
class GridView;
}

namespace rankings {

/// Prizes by place, of one of the rankings beside them.
struct PrizeTab
{
    int64_t name;      // text
    int64_t rank_type; // whose places count
    struct Band
    {
        int64_t from, to;
        Prizes prizes;
    };
    std::vector<Band> bands;

    /// Pairs of the last rank and its drop, as settings list them: [[1, drop], [10, drop]].
    static std::vector<Band> bandsOf(const Setting& setting);
    /// A row of the list; `rank` is the player's own, if he has one.
    static vz::Ptr<vz::Node> rowOf(const Band& band, int64_t rank = 0);
    static constexpr vz::Size ROW{604, 84};
};

/// The rankings of a mode over its screen, with whoever leads beside them, and the prizes if there are some:
///
///     vz::make<rankings::RankingDialog>(rankings::RankingDialog::Options{
///         .tabs = {damage, points}, // as `RankingModel` shows
///         .prizes = {{TEXT_PRIZES, RANKING_EXPLORE_SCORE,
///                     PrizeTab::bandsOf(app.configUtils->getVariable("EXPLORE_PLAYER_RANK_PRIZE"))}},
///         .back = [](auto& where) { return WayBack(EXPLORE_VIEW, where); }})->open();
class RankingDialog : public LayerDialog
{
public:
    struct Options
    {
        std::vector<RankingModel::Tab> tabs;
        std::vector<PrizeTab> prizes = {};
        /// The ranking to begin with, and a player's card over it if one is named.
        RankingReturn shown = {};
        /// Where a duel leads back to: `{BOUNTY_VIEW, where}`. The town when nothing is named.
        std::function<WayBack(const RankingReturn& where)> back = {};
        int64_t title = 4098;
    };
    explicit RankingDialog(Options options);
    void build() override;

protected:
    /// For prizes that the server tells together with its list.
    void setPrizes(size_t tab, std::vector<PrizeTab::Band> bands);

private:
    using Row = RankingModel::Row;

    void showTabs();
    void openTab(size_t index);
    void showPage();
    void showHeader(const RankingModel::Page& page);
    void showPrizes();
    void showFirst(const RankingModel::Page* page);
    void showCard(const RankingReturn& who);
    bool isPrizes() const { return index_ >= model_.getFuncs().size(); }
    /// The ranking that is shown, or whose prizes are.
    size_t ladder() const;

    Options options_;
    RankingModel model_;
    size_t index_ = 0; // rankings, then prizes
    vz::Node *header_ = nullptr, *first_ = nullptr;
    vz::GridView<Row>* list_ = nullptr;
    vz::ScrollView* prizes_ = nullptr;
    vz::Label *nobody_ = nullptr, *condition_ = nullptr;
};

}
