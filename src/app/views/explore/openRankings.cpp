#include "app/views/explore/openRankings.h"
#include "app/config/tables.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/rankings.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/views/rankings/RankingDialog.h"
#include "message/explore.pb.h"

namespace explore {

namespace {

enum Words : int64_t {
    TEXT_GUILD = 1056,
    TEXT_FOR_POINTS = 4328,
    TEXT_FOR_DAMAGE = 4329,
    TEXT_DAMAGE = 4491,
    TEXT_POINTS = 4492
};

/// The ranking by damage or by points; `name` is the caption of that number.
RankingModel::Tab rankingTab(ExploreRanking kind, int64_t name)
{
    using Row = RankingModel::Row;
    constexpr auto GUILD = &Row::guid_name, NUMBER = &Row::arg2;
    return RankingModel::Tab{.rank_type = kind,
                             .name = name,
                             // The fields of a place, and of the player's own, as the server lists them.
                             .columns = RankingModel::withPlayerColumns({&Row::level, NUMBER, GUILD}),
                             .ownColumns = {&Row::rank, &Row::level, NUMBER, GUILD},
                             .title = {WORD_RANK, WORD_PLAYER, TEXT_GUILD, name},
                             .values = {GUILD, NUMBER}, // below the last two titles
                             .request = RankingModel::rankingRequest<msg::ExploreBossLadderRes>(
                                 &msg::ExploreBossLadderReq::set_ladder_type, kind)};
}

/// The prizes for the places in a ranking, which this setting lists.
rankings::PrizeTab prizeTab(int64_t name, ExploreRanking kind, const char* setting)
{
    return rankings::PrizeTab{name, kind, rankings::PrizeTab::bandsOf(app.configUtils->getVariable(setting))};
}

}

void openRankings(const RankingReturn& shown, const vz::Screen<ExploreReturn>& screenBelow)
{
    // The player can challenge somebody in the rankings. After that duel they open again, over the same screen.
    auto afterDuel = [screenBelow](const RankingReturn& shownBefore) {
        return ReturnTarget(screenBelow, {.rankings = shownBefore});
    };
    vz::make<rankings::RankingDialog>(
        rankings::RankingDialog::Options{
            .tabs = {rankingTab(RANKING_EXPLORE_DAMAGE, TEXT_DAMAGE), rankingTab(RANKING_EXPLORE_SCORE, TEXT_POINTS)},
            .prizes = {prizeTab(TEXT_FOR_DAMAGE, RANKING_EXPLORE_DAMAGE, "EXPLORE_DAMAGE_RANK_PRIZE"),
                       prizeTab(TEXT_FOR_POINTS, RANKING_EXPLORE_SCORE, "EXPLORE_PLAYER_RANK_PRIZE")},
            .shown = shown,
            .back = afterDuel})
        ->open();
}

}
