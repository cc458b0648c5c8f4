#include "app/views/rankings/RankingList.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/models/chat/ChatModel.h"
#include "app/views/rankings/RankingCell.h"
#include "vz/GridView.h"

namespace rankings {

using Row = RankingModel::Row;

RankingList::RankingList(RankingModel& model, std::function<void(size_t)> reopen)
    : Node(SIZE), model_(model), reopen_(std::move(reopen))
{}

/// A player's row opens his card; a guild, which has no id, has none.
static vz::Ptr<vz::Node> rowOf(const RankingList& list, const Row& row)
{
    auto cell = vz::make<RankingCell>(row, list.tab(), RankingCell::Whose::Others);
    if (!row.id.empty())
        cell->onClick = [&list, row] { list.showCard(row); };
    cell->opacity = 0;
    cell->run(vz::fadeIn(.2f));
    return cell;
}

void RankingList::build()
{
    constexpr float LEFT = 26;
    kit::panel(*this, {.at = center()}, SIZE);
    place_ = add<Node>({.at = {LEFT, 0}, .anchor = {0, 0}}, vz::Size{RankingCell::SIZE.w, size.h});
    list_ = add<vz::GridView<Row>>(
        {.at = {LEFT, 28}, .anchor = {0, 0}},
        vz::GridOptions{.view = {RankingCell::SIZE.w, 408}, .cell = RankingCell::SIZE, .gap = {0, 4}, .atOnce = 6},
        [this](const Row& row, int) { return rowOf(*this, row); });
    nobody_ = kit::label(*this, {.at = {size.w / 2, 238}}, text(WORD_NOBODY_LISTED), style::LABEL.sized(22));
    nobody_->visible = false;
    model_.onPage = [this](size_t loaded) {
        bool isStillOpen = loaded == index_; // the player may have turned to another tab
        if (isStillOpen)
            showPage();
    };
}

void RankingList::openTab(size_t index)
{
    index_ = index;
    auto page = model_.getRankDataByType(index);
    if (page && !page->rows.empty())
        return showPage();
    list_->clear();
    model_.requestRanking(index);
}

void RankingList::showPage()
{
    constexpr float COLUMNS[] = {42, 178, 388, 544};
    auto& page = *model_.getRankDataByType(index_);
    place_->removeChildren();
    place_->add<RankingCell>({.at = {0, 470}, .anchor = {0, 0}}, page.mySelf, tab(), RankingCell::Whose::Own);
    for (size_t i = 0; i < tab().title.size(); i++)
        kit::label(*place_, {.at = {COLUMNS[i], 452}}, text(tab().title[i]),
                   style::LABEL.sized(17).colored(vz::Color(0xb9c8ff)));
    list_->fill(page.rows);
    nobody_->visible = page.rows.empty();
    if (onPage)
        onPage(page);
}

/// Opens a player's card, which allows messages and duels. After a duel the card opens again.
static void requestPlayerCard(const Row& row, const std::function<void()>& reopen)
{
    app.chatModel->requestOtherInfo(row.playerId(), row.districtId(),
                                    {.isRobot = row.isRobot == "1", .offersComparison = true, .back = [=] {
                                         reopen();
                                         requestPlayerCard(row, reopen);
                                     }});
}

void RankingList::showCard(const Row& row) const
{
    requestPlayerCard(row, [reopen = reopen_, index = index_] { reopen(index); });
}

}
