#include "app/views/championship/openTopFightRanks.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/championship.h"
#include "app/views/rankings/RankingDialog.h"
#include "message/championship.pb.h"

namespace championship {

namespace {

enum Text : int64_t {
    TEXT_RANKING = 48922,
    TEXT_LOCAL = 990706,
    TEXT_GROUP,
    TEXT_LOCAL_PRIZES,
    TEXT_GROUP_PRIZES,
    TEXT_SEASON_ENDS,
    TEXT_SERVER = 990725,
};

/// A ranking of players by points. `originTitle` heads the column beside their names: their guilds, or their servers.
template<class Request, class Reply>
RankingModel::Tab rankingTab(int64_t kind, int64_t name, int64_t originTitle)
{
    using Row = RankingModel::Row;
    constexpr auto ORIGIN = &Row::guid_name, POINTS = &Row::arg2;
    return {.rank_type = kind,
            .name = name,
            // The fields of a place, and of the player's own, as the server lists them.
            .columns = RankingModel::withPlayerColumns({ORIGIN, POINTS, &Row::level}),
            .ownColumns = {&Row::rank, ORIGIN, POINTS},
            .title = {WORD_RANK, WORD_PLAYER, originTitle, WORD_POINTS},
            .values = {ORIGIN, POINTS}, // below the last two titles
            .request = RankingModel::rankingRequest<Request, Reply>(),
            .footer = text(TEXT_SEASON_ENDS)};
}

rankings::PrizeTab prizes(int64_t name, int64_t kind, const char* setting)
{
    return {name, kind, rankings::PrizeTab::bandsOf(app.configUtils->getVariable(setting))};
}

}

void openTopFightRanks(vz::Node& on)
{
    enum { SERVER = 1, GROUP };
    vz::make<rankings::RankingDialog>(
        rankings::RankingDialog::Options{
            .tabs = {rankingTab<msg::ChampionshipLocalRankingsReq, msg::ChampionshipLocalRankingsRes>(
                         SERVER, TEXT_LOCAL, WORD_ITS_GUILD),
                     rankingTab<msg::ChampionshipRankingsReq, msg::ChampionshipRankingsRes>(GROUP, TEXT_GROUP,
                                                                                            TEXT_SERVER)},
            .prizes = {prizes(TEXT_LOCAL_PRIZES, SERVER, LOCAL_PRIZES), prizes(TEXT_GROUP_PRIZES, GROUP, GROUP_PRIZES)},
            .back = [](auto&) { return ReturnTarget(TOP_FIGHT_VIEW); }, // after a duel with a player of the list
            .title = TEXT_RANKING})
        ->open(&on);
}

}
