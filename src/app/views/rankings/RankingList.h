#pragma once
#include "app/models/rankings/RankingModel.h"
#include "app/views/common/kit.h"

namespace vz {
template<class Record>
class GridView;
}

namespace rankings {

/// A list of a ranking screen, with the player's own place above it. A tap on a player shows their card.
class RankingList : public vz::Node
{
public:
    static constexpr vz::Size SIZE{650, 572};

    /// `reopen` opens the screen again after a duel that was started from a player's card.
    RankingList(RankingModel& model, std::function<void(size_t tab)> reopen);
    void build() override;

    /// A list that has been loaded isn't requested again, unless it was empty.
    void openTab(size_t index);
    const RankingModel::Tab& tab() const { return model_.getFuncs()[index_]; }
    void showCard(const RankingModel::Row& row) const;

    std::function<void(const RankingModel::Page& page)> onPage;

private:
    void showPage();

    RankingModel& model_;
    std::function<void(size_t)> reopen_;
    size_t index_ = 0;
    vz::Node* place_ = nullptr; // the player's own row, and the columns' titles
    vz::GridView<RankingModel::Row>* list_ = nullptr;
    vz::Label* nobody_ = nullptr;
};

}
