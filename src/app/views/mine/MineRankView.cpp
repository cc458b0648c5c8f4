#include "app/config/ConfigUtils.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/mine.h"
#include "app/views/rankings/RankingDialog.h"
#include "message/mine.pb.h"
#include "table/contests.pb.h"

namespace mine {

namespace {

enum Text : int64_t { TEXT_LAST_WEEK = 9504462, TEXT_PRIZES };
enum Week : int64_t { THIS = 1, LAST };

RankingModel::Tab weekOf(Week week, int64_t name)
{
    using Row = RankingModel::Row;
    constexpr auto GUILD = &Row::guid_name, POINTS = &Row::arg2;
    return {.rank_type = week,
            .name = name,
            // The fields of a place, and of the player's own, as the server lists them.
            .columns = RankingModel::withPlayerColumns({GUILD, POINTS, &Row::level}),
            .ownColumns = {&Row::rank, GUILD, POINTS},
            .title = {WORD_RANK, WORD_PLAYER, WORD_ITS_GUILD, WORD_POINTS},
            .values = {GUILD, POINTS}, // below the last two titles
            .request = RankingModel::rankingRequest<msg::MiningLadderQueryRes>(
                &msg::MiningLadderQueryReq::set_ladder_kind, week),
            .footer = text(WORD_PRIZES_ON_MONDAY)};
}

std::vector<rankings::PrizeTab::Band> bands()
{
    std::vector<rankings::PrizeTab::Band> bands;
    for (auto& row : app.configUtils->getMineRankAwards())
        bands.push_back({row.rank_min(), row.rank_max(), prizesOf(Setting(row.award()))});
    std::ranges::sort(bands, {}, &rankings::PrizeTab::Band::to);
    return bands;
}

}

/// The ranking by points, of this week and the last.
class MineRankView : public rankings::RankingDialog
{
public:
    MineRankView()
        : RankingDialog({.tabs = {weekOf(THIS, WORD_THIS_WEEK), weekOf(LAST, TEXT_LAST_WEEK)},
                         .prizes = {{TEXT_PRIZES, THIS, bands()}},
                         .back = [](auto&) { return ReturnTarget(MINE_VIEW); }})
    {}
};

static const vz::RegisterScreen<MineRankView> registration{MINE_RANK_VIEW};
}
