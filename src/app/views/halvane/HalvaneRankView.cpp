#include "app/views/halvane/HalvaneRankView.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/halvane.h"
#include "app/rules/displayInfo.h"

namespace halvane {

namespace {

constexpr int64_t TEXT_PRIZES = 9504463;
constexpr int64_t THIS_WEEK = 1;

RankingModel::Tab thisWeek()
{
    using Row = RankingModel::Row;
    constexpr auto LEVEL = &Row::level, POINTS = &Row::arg1;
    return {.rank_type = THIS_WEEK,
            .name = WORD_THIS_WEEK,
            // The server sends a row for each ranked player, and one for the player himself, with fewer fields.
            // `columns` and `ownColumns` name the fields in the order of these rows.
            .columns = RankingModel::withPlayerColumns({LEVEL, POINTS}),
            .ownColumns = {&Row::id, &Row::name, POINTS, &Row::rank},
            .title = {WORD_RANK, WORD_PLAYER, WORD_LEVEL, WORD_POINTS},
            .values = {LEVEL, POINTS}, // shown below the last two titles
            .request = RankingModel::rankingRequest<msg::FinalBattleLadderQueryReq, msg::FinalBattleLadderQueryRes>(),
            .footer = text(WORD_PRIZES_ON_MONDAY)};
}

}

HalvaneRankView::HalvaneRankView(std::shared_ptr<HalvaneModel> model)
    : RankingDialog({.tabs = {thisWeek()},
                     .prizes = {{TEXT_PRIZES, THIS_WEEK, {}}}, // filled when the ranking arrives
                     .back = [](auto&) { return ReturnTarget(HALVANE_VIEW); }}),
      model_(std::move(model))
{}

/// The prizes come from the server.
void HalvaneRankView::build()
{
    RankingDialog::build();
    listen(model_->events, HalvaneModel::HALVANE_RANK_PANEL_UPDATE,
           [this](const msg::FinalBattleLadderQueryRes& reply) {
               std::vector<rankings::PrizeTab::Band> bands;
               for (auto& band : reply.rank_award())
                   bands.push_back({band.rank_down(), band.rank_up(), prizesOf(band.prizes())});
               constexpr size_t ONLY_TAB = 0;
               setPrizes(ONLY_TAB, std::move(bands));
           });
}

}
