#include "app/views/guildboss/openRankings.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/models/guild/GuildModel.h"
#include "app/models/guildboss/GveModel.h"
#include "app/views/rankings/RankingDialog.h"

namespace guildboss {

namespace {

enum Text : int64_t { TEXT_DAMAGE = 48010, TEXT_PROGRESS = 48011, TEXT_STAGE = 91200305 };

using Row = RankingModel::Row;

RankingModel::Request rankingRequest(GveRanking kind)
{
    return RankingModel::rankingRequest<msg::GveLadderRes>(&msg::GveLadderReq::set_ladder_type, kind);
}

RankingModel::Tab playersByDamage()
{
    constexpr auto GUILD = &Row::guid_name, DAMAGE = &Row::arg2;
    return {.rank_type = RANKING_GVE,
            .fun_id = FUNCTION_GUILD_GVE,
            .name = TEXT_DAMAGE,
            // The fields of a place, and of the player's own, as the server lists them.
            .columns = RankingModel::withPlayerColumns({&Row::level, GUILD, DAMAGE}),
            .ownColumns = {&Row::rank, GUILD, DAMAGE},
            .title = {WORD_RANK, WORD_PLAYER, WORD_ITS_GUILD, TEXT_DAMAGE},
            .values = {GUILD, DAMAGE}, // below the last two titles
            .request = rankingRequest(RANKING_GVE)};
}

RankingModel::Tab guildsByProgress()
{
    constexpr auto LEADER = &Row::arg1, STAGE = &Row::stage, PROGRESS = &Row::arg2;
    return {.rank_type = RANKING_GVE_SOCIATY,
            .cell_type = RANKING_TYPE_SOCIATY,
            .fun_id = FUNCTION_GUILD_GVE,
            .name = TEXT_PROGRESS,
            // The fields of a place, and of the own guild's, as the server lists them.
            .columns = {&Row::rank, &Row::district, &Row::guid, &Row::name, &Row::avatar, LEADER, STAGE, PROGRESS,
                        &Row::guid_people, &Row::guid_level},
            .ownColumns = {&Row::rank, &Row::guid, &Row::name, &Row::avatar, LEADER, STAGE, PROGRESS},
            .title = {WORD_RANK, WORD_ITS_GUILD, TEXT_STAGE, TEXT_PROGRESS},
            .values = {STAGE, PROGRESS}, // below the last two titles
            .request = rankingRequest(RANKING_GVE_SOCIATY)};
}

}

void openRankings(const RankingReturn& shown)
{
    auto backAfterDuel = [](const RankingReturn& where) {
        return ReturnTarget([stage = app.GuildModel->gveModel().getStage(), where] {
            app.GuildModel->gveModel().gveEnterReq(stage, where); // its reply opens the screen
        });
    };
    vz::make<rankings::RankingDialog>(rankings::RankingDialog::Options{.tabs = {playersByDamage(), guildsByProgress()},
                                                                       .shown = shown,
                                                                       .back = backAfterDuel})
        ->open();
}

}
