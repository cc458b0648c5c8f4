#include "app/views/guildboss/openRankings.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/models/guild/GuildModel.h"
#include "app/models/guildboss/GveModel.h"
#include "app/views/rankings/RankingDialog.h"

namespace guildboss {

namespace {

enum Text : int64_t { TEXT_DAMAGE = 48010, TEXT_PROGRESS = 48011, TEXT_LESSON = 91200305 };

}

/// Members by damage, and guilds by stages.
void openRankings(const RankingReturn& shown)
{
    using Row = RankingModel::Row;
    auto asks = [](GveRanking kind) {
        return RankingModel::rankingRequest<msg::GveLadderRes>(&msg::GveLadderReq::set_ladder_type, kind);
    };
    std::vector<RankingModel::Tab> tabs{
        {.rank_type = RANKING_GVE,
         .fun_id = FUNCTION_GUILD_GVE,
         .name = TEXT_DAMAGE,
         .columns = RankingModel::withPlayerColumns({&Row::level, &Row::guid_name, &Row::arg2}),
         .ownColumns = {&Row::rank, &Row::guid_name, &Row::arg2},
         .title = {WORD_RANK, WORD_PLAYER, WORD_ITS_GUILD, TEXT_DAMAGE},
         .values = {&Row::guid_name, &Row::arg2},
         .request = asks(RANKING_GVE)},
        {.rank_type = RANKING_GVE_SOCIATY,
         .cell_type = RANKING_TYPE_SOCIATY,
         .fun_id = FUNCTION_GUILD_GVE,
         .name = TEXT_PROGRESS,
         .columns = {&Row::rank, &Row::district, &Row::guid, &Row::name, &Row::avatar, &Row::arg1, &Row::stage,
                     &Row::arg2, &Row::guid_people, &Row::guid_level},
         .ownColumns = {&Row::rank, &Row::guid, &Row::name, &Row::avatar, &Row::arg1, &Row::stage, &Row::arg2},
         .title = {WORD_RANK, WORD_ITS_GUILD, TEXT_LESSON, TEXT_PROGRESS},
         .values = {&Row::stage, &Row::arg2},
         .request = asks(RANKING_GVE_SOCIATY)}};
    auto back = [](const RankingReturn& where) {
        return ReturnTarget([stage = app.GuildModel->gveModel().getStage(), where] {
            app.GuildModel->gveModel().gveEnterReq(stage, where);
        });
    };
    vz::make<rankings::RankingDialog>(
        rankings::RankingDialog::Options{.tabs = std::move(tabs), .shown = shown, .back = back})
        ->open();
}

}
