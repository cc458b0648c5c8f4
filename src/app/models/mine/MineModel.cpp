/*
 * Holds the state of the mine room that the player is in, and changes it as replies and pushed
 * updates arrive. Requests go out without touching the state; the handlers store the results and
 * then tell the screens through `events`. A fight takes two round trips: the attack's reply leaves
 * its outcome in `fights_` under the report's id, and the report's reply looks it up there to open
 * the fight. The last part works out yields, costs and the team for a point from the room and the
 * config tables.
 */
#include "app/models/mine/MineModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/items.h"
#include "app/manager/gained.h"
#include "app/manager/screens/mine.h"
#include "app/models/battle/Fights.h"
#include "app/rules/prize.h"
#include "app/rules/protocol.h"
#include "message/battle.pb.h"
#include "table/contests.pb.h"
#include "vz/Log.h"

MineModel::MineModel()
{
    onReply(&MineModel::onMiningQueryRes);
    onReply(&MineModel::onMiningRoomSwitchRes);
    onReply(&MineModel::onMineralDetailQueryRes);
    onReply(&MineModel::onMineralAttackRes);
    onReply(&MineModel::onMineralOccupyRes);
    onReply(&MineModel::onMineralAbandonRes);
    onReply(&MineModel::onNewMineralDefanceReportQueryRes);
    onReply(&MineModel::onFightReporterRes);
    onReply(&MineModel::onMiningEnergyQueryRes);
    onRefusal<msg::MiningRoomSwitchRes>(&MineModel::onMiningRoomSwitchRefused);
    // Changes made by other players are pushed and answer no request, so they come through the
    // app's events.
    listen(app.events, MINE_INFO_CHANGED, &MineModel::onMineInfoChanged);
}

// --- requests

/// Attacks a point of the mines. `isForce` allows to attack one that is still protected, which costs extra.
void MineModel::requestAttackMinePoint(int64_t mine, bool isForce)
{
    ask<msg::MineralAttackReq>([&](auto& request) {
        request.set_mineral_id(mine);
        request.set_force(isForce);
    });
}

void MineModel::requestOccupyMinePoint(int64_t mine, int64_t lineup)
{
    ask<msg::MineralOccupyReq>([&](auto& request) {
        request.set_mineral_id(mine);
        request.set_lineup(lineup);
    });
}

// The reply arrives in `onFightReporterRes`, which plays the fight at once.
void MineModel::requestReportData(const std::string& report)
{
    ask<msg::FightReporterReq>([&](auto& request) { request.add_reporter_ids(report); });
}

// --- the room

template<class Reply>
void MineModel::showRoom(const Reply& reply, bool isSwitch)
{
    // Replaces the whole room. Pointers from `find`, `getMinePointDataById` or `getMyMines` lead
    // into the old one and must not be kept across this.
    room_ = reply.room_info();
    score_ = reply.score();
    updateEnergy(reply.energy());
    events.dispatch(UPDATE_MINE_WHEN_SELECT_ROOM, isSwitch);
}

void MineModel::onMiningQueryRes(const msg::MiningQueryRes& reply)
{
    showRoom(reply, /*isSwitch=*/false);
}

void MineModel::onMiningRoomSwitchRes(const msg::MiningRoomSwitchRes& reply)
{
    showRoom(reply, /*isSwitch=*/true);
}

void MineModel::onMiningRoomSwitchRefused()
{
    events.dispatch(MINE_SEARCH_ROOM_FAIL);
}

void MineModel::onMiningEnergyQueryRes(const msg::MiningEnergyQueryRes& reply)
{
    updateEnergy(reply.energy());
}

void MineModel::updateEnergy(int64_t energy)
{
    // `std::exchange` stores the new value and returns the old one, so the event is sent only on a
    // real change: 5 after 5 is silent, 4 after 5 reports 4. The value is already stored when
    // listeners run.
    if (std::exchange(energy_, energy) != energy)
        events.dispatch(MINE_ENERGY_CHANGED, energy);
}

const table::MineInfo* MineModel::getCurrentRoomInfo() const
{
    return app.configUtils->getMineRoomInfoByEntry(room_.room_entry());
}

vz::Vec2 MineModel::getMinePos(int64_t kind, size_t index)
{
    // Each kind of room has its own setting with a list of x and y pairs. An index beyond the
    // list, or an incomplete pair, gives the default position.
    auto places = app.configUtils->getVariable(fmt::format("MINE_POSITION_ROOM_{}", kind)).pairs();
    if (index >= places.size() || places[index].size() < 2)
        return {};
    return {static_cast<float>(places[index][0]), static_cast<float>(places[index][1])};
}

// The result points into `room_`, so writing through it changes the room. It is null for a point
// outside the current room.
MineModel::MinePointData* MineModel::find(int64_t mine)
{
    auto& points = *room_.mutable_minerals();
    auto found = std::ranges::find(points, mine, &MinePointData::mineral_id);
    return found == points.end() ? nullptr : &*found;
}

const MineModel::MinePointData* MineModel::getMinePointDataById(int64_t mine) const
{
    // The cast lets both lookups share one search. `find` itself changes no data, and the result
    // is const again for the caller.
    return const_cast<MineModel*>(this)->find(mine);
}

std::vector<const MineModel::MinePointData*> MineModel::getMyMines() const
{
    std::vector<const MinePointData*> held;
    // The pointers lead into `room_` and hold only until it is replaced.
    for (auto& point : room_.minerals())
        if (isOwn(point))
            held.push_back(&point);
    return held;
}

void MineModel::updateMinePointData(const msg::MineralInfo& point)
{
    // Overwrites the known point as a whole. A point that is not in the room is logged and not
    // added.
    if (auto known = find(point.mineral_id()))
        *known = point;
    else
        vz::logError("the mine has no point {}", point.mineral_id());
}

/// Applies what other players have changed at the points of the room. The player's own score comes in the same message,
/// as a field of any point.
void MineModel::onMineInfoChanged(const std::map<int64_t, FieldValues>& changes)
{
    for (auto& [mine, fields] : changes) {
        // Read before the point is looked up, because the score counts even when its point is not
        // in the current room.
        if (auto score = fields.find(proto::MINING_SCORE); score != fields.end())
            score_ = score->second;
        auto point = find(mine);
        if (!point)
            continue; // the point is in a room that the player has left
        // Fields without a case are passed over, among them the score, which has been handled
        // above.
        for (auto [field, value] : fields)
            switch (field) {
            case proto::MINERAL_ENTRY:
                point->set_mineral_entry(value);
                break;
            case proto::MINERAL_STATUS:
                point->set_status(value);
                break;
            case proto::MINERAL_OCCUPY:
                point->set_isoccupy(value != 0);
                break;
            case proto::MINERAL_CHOICE:
                point->set_canchoice(value != 0);
                break;
            case proto::MINERAL_PROTECT_TIME:
                point->set_prototect_time(value);
                break;
            case proto::MINERAL_OCCUPY_TIME:
                point->set_occupy_time(value);
                break;
            case proto::MINERAL_OCCUPY_LINEUP:
                point->set_occupy_lineup(value);
                break;
            case proto::MINERAL_DEFENCE_ADD:
                point->set_defence_add(value);
                break;
            }
    }
    // Sent once after all changes, so that listeners see the finished state and not one redraw per
    // point.
    events.dispatch(UPDATE_MINE_POINTS_DATA);
}

// --- replies about points of the room

static msg::ClientPrizeEntry scorePrize(int64_t score)
{
    return makePrize(MINE_SCORE_ITEM_ENTRY, score);
}

/// The gained score, as an item, and then the other prizes; without those whose amount is 0.
static Prizes prizesWithScore(const google::protobuf::RepeatedPtrField<msg::ClientPrizeEntry>& prizes, int64_t score)
{
    Prizes all = prizesOf(prizes);
    all.insert(all.begin(), scorePrize(score));
    return withoutEmpty(std::move(all));
}

void MineModel::onMineralDetailQueryRes(const msg::MineralDetailQueryRes& reply)
{
    // A copy, since the reply is const and the prizes in it are rewritten below. Listeners get the
    // score as the first prize of the list.
    auto detail = reply.mineral_detail();
    auto prizes = prizesWithScore(detail.award_prizes(), detail.award_score());
    if (prizes.empty()) { // nothing has been mined yet: shows the items with an amount of 0
        prizes.push_back(scorePrize(0));
        // The kinds of prizes come from the point's table row. If the point is not in the current
        // room, only the score is shown with 0.
        if (auto point = getMinePointDataById(detail.mineral_id()))
            for (auto& prize : prizesOf(Setting(infoOf(*point).mineral_award()), 0))
                prizes.push_back(prize);
    }
    detail.mutable_award_prizes()->Assign(prizes.begin(), prizes.end());
    events.dispatch(QUERY_MINE_DETAIL_DATA_SUCCESS, detail);
}

/// The server has computed the fight. Keeps its outcome and loads its report, which `onFightReporterRes` plays.
void MineModel::onMineralAttackRes(const msg::MineralAttackRes& reply)
{
    // The state is brought up to date first, so it is right even when the reply has no report and
    // the handler stops early.
    updateEnergy(reply.energy());
    score_ = reply.score();
    updateMinePointData(reply.mineral());
    if (reply.results().empty())
        return;
    auto& report = reply.results(0).reporter_id();
    // Stored before the report is requested, because `onFightReporterRes` finds the outcome, the
    // prizes and the way back under this id.
    fights_[report] = {.isWon = reply.fight_result(),
                       .prizes = prizesWithScore(reply.award_prizes(), reply.award_score()),
                       .mine = reply.mineral().mineral_id()};
    requestReportData(report);
}

void MineModel::onMineralOccupyRes(const msg::MineralOccupyRes& reply)
{
    updateMinePointData(reply.mineral());
    events.dispatch(UPDATE_MINE_POINTS_DATA);
}

void MineModel::onMineralAbandonRes(const msg::MineralAbandonRes& reply)
{
    updateMinePointData(reply.mineral());
    // This reply carries only the gain, so it is added. The replies for rooms and attacks carry
    // the total, which replaces the score.
    score_ += reply.award_score();
    events.dispatch(SHOW_MINE_VIEW_REWARDS, prizesWithScore(reply.award_prizes(), reply.award_score()));
    events.dispatch(UPDATE_MINE_POINTS_DATA);
}

void MineModel::onNewMineralDefanceReportQueryRes(const msg::NewMineralDefanceReportQueryRes& reply)
{
    // Sets only the result. A fight already known from an attack keeps its prizes and its mine; a
    // new entry has mine 0, by which `onFightReporterRes` knows that it came from the reports.
    for (auto& report : reply.reports())
        fights_[report.report_id()].isWon = report.result();
    events.dispatch(QUERY_MINE_DEFENCE_REPORT_SUCCESS, {reply.reports().begin(), reply.reports().end()});
}

/// Plays a fight of the player, which he has just begun or has chosen from the list of reports.
void MineModel::onFightReporterRes(const msg::FightReporterRes& reply)
{
    constexpr int64_t MINE_STAGE = 301; // gives the fight its background and music
    if (reply.results().empty())
        return;
    FightParam param{.fight_arg = reply.fight_arg(),
                     .stage_entry = MINE_STAGE,
                     .results = {reply.results().begin(), reply.results().end()}};
    // A report without a stored outcome is still played, with the result it came with and without
    // prizes or a view to return to.
    if (auto known = fights_.find(param.results[0].reporter_id()); known != fights_.end()) {
        auto& fight = known->second;
        // The report has the attacker's result, but the player may have been the defender.
        param.results[0].set_result(fight.isWon ? FIGHT_WIN : FIGHT_FAIL);
        param.prizes = fight.prizes;
        // After an attack, the mine view opens at the attacked point; after a fight from the list,
        // it opens at the reports.
        bool isFromReports = fight.mine == 0;
        param.back = {MINE_VIEW, isFromReports ? MINE_REPORTS : fight.mine}; // what opens after the fight
    }
    openFight(std::move(param));
}

// --- yields and costs of points

const table::MineralInfo& MineModel::infoOf(const MinePointData& point)
{
    auto row = app.configUtils->getMinePointInfoByEntry(point.mineral_entry());
    // Without a table row, the shared default instance stands in. Callers thus get a valid
    // reference with empty fields and need no null check.
    return row ? *row : table::MineralInfo::default_instance();
}

int64_t MineModel::getAwardNum(int64_t amount)
{
    // The table gives the amount for one period of `MINING_AWARD_SECOND` seconds. With 300
    // seconds, that is 5 minutes: 50 becomes 10 per minute, and 12 becomes 2, as the fraction is
    // dropped. A period of 0 gives 0 instead of a division by zero.
    double minutes = static_cast<double>(setting("MINING_AWARD_SECOND")) / 60;
    return minutes > 0 ? static_cast<int64_t>(static_cast<double>(amount) / minutes) : 0;
}

Prizes MineModel::getMineAwardsPerMin(const MinePointData& point)
{
    auto prizes = prizesOf(Setting(infoOf(point).mineral_award()));
    // Amounts below one per minute become 0, but their prizes stay in the list.
    for (auto& prize : prizes)
        prize.set_amount(getAwardNum(prize.amount()));
    return prizes;
}

Prizes MineModel::getRoomForceAttrCost() const
{
    auto room = getCurrentRoomInfo();
    // A room without a table row has no cost to show, so the list is empty.
    return room ? prizesOf(Setting(room->pvp_force_need())) : Prizes();
}

Prizes MineModel::getRoomPVEAward() const
{
    auto room = getCurrentRoomInfo();
    return room ? Prizes{scorePrize(room->score_pve_success())} : Prizes();
}

int64_t MineModel::getMineLineType(int64_t mine) const
{
    // A point that the player holds gives the team that occupies it. For another point, it is the
    // first of `MINE_LINEUPS` that holds none: if the first team is busy elsewhere, the second is
    // returned. With every team busy, the result is 0, so callers have to check for it.
    auto held = getMyMines();
    if (auto own = std::ranges::find(held, mine, &MinePointData::mineral_id); own != held.end())
        return (*own)->occupy_lineup();
    for (int64_t lineup : MINE_LINEUPS)
        if (std::ranges::find(held, lineup, &MinePointData::occupy_lineup) == held.end())
            return lineup;
    return 0;
}

int64_t MineModel::getAnotherLineType(int64_t lineup)
{
    // Anything other than `LINEUP_MINING_A` gives `LINEUP_MINING_A`, including the 0 that
    // `getMineLineType` can return.
    return lineup == LINEUP_MINING_A ? LINEUP_MINING_B : LINEUP_MINING_A;
}
