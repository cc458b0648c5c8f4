#include "app/models/rankings/RankingModel.h"
#include "app/config/texts.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "message/arena.pb.h"
#include "message/login.pb.h"
#include "message/pagoda.pb.h"
#include "message/ranking.pb.h"
#include "message/tournament.pb.h"
#include "message/tower.pb.h"
#include "vz/Text.h"

namespace {

using Row = RankingModel::Row;
using Columns = RankingModel::Columns;

enum Text : int64_t {
    TEXT_FLOOR = 4123,
    TEXT_GUILD_NAME = 4125,
    TEXT_MEMBERS = 4126,
    TEXT_PAGODA_FLOOR = 4223,
    TEXT_STARS = 4404,
    TEXT_PLACES = 48003,
    TEXT_PLACE = 48034,
};

RankingModel::Request extraRankingRequest(ExtraRanking kind)
{
    return RankingModel::rankingRequest<msg::ExtraLadderRes>(&msg::ExtraLadderReq::set_ladder_type, kind);
}

/// The rankings of the home screen. The server sends each player as a list of values; `columns` says to which fields
/// they belong. `values` are the two fields that are shown beside the name, under the last two words of `title`. What
/// `arg1` and `arg2` mean depends on the ranking.
std::vector<RankingModel::Tab> townRankings()
{
    constexpr auto GUILD = &Row::guid_name;                // the name of the player's guild
    const Columns own{&Row::rank, &Row::arg1, &Row::arg2}; // all that the server sends about the player himself
    return {
        {.rank_type = RANKING_ABILITY,
         .name = WORD_POWER,
         .columns = RankingModel::withPlayerColumns({&Row::level, &Row::arg2, GUILD}),
         .ownColumns = own,
         .title = {WORD_RANK, WORD_PLAYER, WORD_GUILD_NAME, WORD_POWER},
         .values = {GUILD, &Row::arg2},
         .request = extraRankingRequest(EXTRA_POWER)},
        {.rank_type = RANKING_ARENA,
         .fun_id = FUNCTION_ARENA,
         .name = WORD_ARENA,
         .columns = RankingModel::withPlayerColumns({GUILD, &Row::arg2, &Row::level, &Row::isRobot}),
         .ownColumns = own,
         .title = {WORD_RANK, WORD_PLAYER, WORD_GUILD_NAME, WORD_MIGHT}, // the arena's own text for "power"
         .values = {GUILD, &Row::arg2},
         .request = RankingModel::rankingRequest<msg::ArenaLadderReq, msg::ArenaLadderRes>()},
        {.rank_type = RANKING_PARADISE,
         .fun_id = FUNCTION_PAGODA,
         .name = WORD_PAGODA,
         .columns = RankingModel::withPlayerColumns({&Row::arg1, &Row::arg2, &Row::level}),
         .ownColumns = own,
         .title = {WORD_RANK, WORD_PLAYER, TEXT_PAGODA_FLOOR, TEXT_STARS},
         .values = {&Row::arg1, &Row::arg2},
         .request = RankingModel::rankingRequest<msg::PagodaLadderReq, msg::PagodaLadderRes>()},
        {.rank_type = RANKING_PRACTISE,
         .fun_id = FUNCTION_MELEE,
         .name = WORD_TOURNAMENT,
         .columns = RankingModel::withPlayerColumns({&Row::level, &Row::arg2, GUILD}),
         .ownColumns = own,
         .title = {WORD_RANK, WORD_PLAYER, WORD_GUILD_NAME, WORD_POWER},
         .values = {GUILD, &Row::arg2},
         .request = RankingModel::rankingRequest<msg::MatchLadderReq, msg::MatchLadderRes>()},
        RankingModel::guilds(),
        {.rank_type = RANKING_TOWER,
         .fun_id = FUNCTION_TOWER,
         .name = WORD_TOWER,
         .columns = RankingModel::withPlayerColumns({&Row::arg1, &Row::level, &Row::arg2}),
         .ownColumns = own,
         .title = {WORD_RANK, WORD_PLAYER, TEXT_FLOOR, WORD_POWER},
         .values = {&Row::arg1, &Row::arg2},
         .request = RankingModel::rankingRequest<msg::TowerLadderReq, msg::TowerLadderRes>()},
    };
}

/// When a record is shorter than the columns, the other fields stay as they are.
Row rowOf(const msg::LadderRecord& record, const Columns& columns, Row row = {})
{
    for (int i = 0; i < std::min(record.items_size(), static_cast<int>(columns.size())); i++)
        row.*columns[static_cast<size_t>(i)] = record.items(i);
    return row;
}

}

int64_t RankingModel::Row::number(const std::string& field)
{
    return static_cast<int64_t>(vz::toNumber(field).value_or(0));
}

RankingModel::RankingModel() : RankingModel(townRankings()) {}

RankingModel::RankingModel(std::vector<Tab> tabs) : tabs_(std::move(tabs))
{
    std::erase_if(tabs_, [](const Tab& tab) { return tab.fun_id && !app.role().isOpen(tab.fun_id); });
    onReply(&RankingModel::onRankingReply);
}

RankingModel::Tab RankingModel::guilds()
{
    return {.rank_type = RANKING_SOCIATY,
            .cell_type = RANKING_TYPE_SOCIATY,
            .fun_id = FUNCTION_SOCIATY,
            .name = WORD_GUILD_NAME,
            .columns = {&Row::rank, &Row::district, &Row::guid, &Row::name, &Row::avatar, &Row::arg1, &Row::arg2,
                        &Row::guid_people, &Row::guid_level},
            .ownColumns = {&Row::rank, &Row::avatar, &Row::arg1, &Row::arg2},
            .title = {WORD_RANK, TEXT_GUILD_NAME, TEXT_MEMBERS, WORD_POWER},
            .values = {&Row::arg1, &Row::arg2}, // members and power; `guid_people` repeats the former, and isn't shown
            .request = extraRankingRequest(EXTRA_GUILDS)};
}

std::string RankingModel::placeRangeText(int64_t last, const std::vector<Setting::Numbers>& prizes)
{
    for (size_t i = 1; i < prizes.size(); i++) {
        auto before = static_cast<int64_t>(prizes[i - 1][0]);
        if (static_cast<int64_t>(prizes[i][0]) == last && last - before > 1)
            return vz::format(text(TEXT_PLACES), before + 1, last);
    }
    return vz::format(text(TEXT_PLACE), last);
}

RankingModel::Columns RankingModel::withPlayerColumns(const Columns& more)
{
    Columns columns{&Row::rank, &Row::district, &Row::id, &Row::name, &Row::avatar, &Row::frame};
    columns.insert(columns.end(), more.begin(), more.end());
    return columns;
}

size_t RankingModel::getIndexByRankType(int64_t rank_type) const
{
    auto tab = std::ranges::find(tabs_, rank_type, &Tab::rank_type);
    return tab == tabs_.end() ? 0 : static_cast<size_t>(tab - tabs_.begin());
}

const RankingModel::Page* RankingModel::getRankDataByType(size_t index) const
{
    auto page = pages_.find(index);
    return page == pages_.end() ? nullptr : &page->second;
}

void RankingModel::requestRanking(size_t index)
{
    send(*tabs_[index].request.message);
}

/// Gives the list in a reply to the tab that has asked for it. The request tells which one that is, as several tabs can
/// get the same type of reply.
void RankingModel::onRankingReply(const Message& reply, const Message& request)
{
    for (size_t index = 0; index < tabs_.size(); index++) {
        auto& asked = tabs_[index].request;
        auto ladder = areEqual(*asked.message, request) ? asked.ladderOf(reply) : nullptr;
        if (ladder)
            dealLadder(index, *ladder);
    }
}

void RankingModel::dealLadder(size_t index, const msg::Ladder& ladder)
{
    auto& tab = tabs_[index];
    Page page;
    for (auto& record : ladder.records())
        page.rows.push_back(rowOf(record, tab.columns));

    auto& role = app.role();
    Row self{.rank = "0",
             .district = std::to_string(role.getDistrict()),
             .id = std::to_string(role.getRoleId()),
             .name = role.getNickName(),
             .avatar = std::to_string(role.getAvatar()),
             .frame = std::to_string(role.getRoleFrame()),
             .level = std::to_string(role.getRoleLevel()),
             .guid_name = role.getRoleStats().guild_name(),
             .arg1 = "0",
             .arg2 = "0"};
    if (tab.cell_type == RANKING_TYPE_SOCIATY) {
        self.name = self.guid_name;
        self.avatar.clear(); // guilds have a badge instead
    }
    page.mySelf = rowOf(ladder.my_record(), tab.ownColumns, self);
    pages_[index] = std::move(page);
    if (onPage)
        onPage(index);
}
