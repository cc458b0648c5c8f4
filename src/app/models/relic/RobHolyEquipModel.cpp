#include "app/models/relic/RobHolyEquipModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/guide.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/events/fight.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/guide/GuideModel.h"
#include "app/rules/equipment.h"
#include "app/rules/relic.h"
#include "message/artifact.pb.h"
#include "message/bag.pb.h"
#include "message/login.pb.h"
#include "table/contests.pb.h"
#include "table/equipment.pb.h"
#include "vz/Audio.h"
#include "vz/Clock.h"

static constexpr int64_t TEXT_PROTECTED = 9050;

RobHolyEquipModel::RobHolyEquipModel()
{
    onReply(&RobHolyEquipModel::onInventoryUseRes);
    onReply(&RobHolyEquipModel::onRelicExploreRes);
    onReply(&RobHolyEquipModel::onRelicExploreMultiRes);
    onReply(&RobHolyEquipModel::onRelicRefreshRes);
    onReply(&RobHolyEquipModel::onRelicRobRes);
    onReply(&RobHolyEquipModel::onRelicAvoidRes);
    onReply(&RobHolyEquipModel::onRelicTaskQueryRes);
    onReply(&RobHolyEquipModel::onRelicTaskAwardRes);
    onReply(&RobHolyEquipModel::onArtifactComposeRes);
    onRefusal(&RobHolyEquipModel::onRefused);
    requestTasks();
}

/// Ends repeated attempts, and forgets what was to be composed.
void RobHolyEquipModel::onRefused()
{
    composing_ = {};
    events.dispatch(RH_ROB_ERROE);
}

// --- relics and their pieces

/// The pieces of a relic, and how many of each the player has.
std::vector<RobHolyEquipModel::PieceCount> RobHolyEquipModel::getSubInfoByEntry(int64_t relic)
{
    std::vector<PieceCount> pieces;
    if (auto row = app.configUtils->getArtifactInfo(relic))
        for (int64_t piece : row->item())
            if (piece > 0)
                pieces.push_back({piece, app.role().getItemNum(piece)});
    return pieces;
}

std::vector<int64_t> RobHolyEquipModel::getLackItemsEntry(int64_t relic)
{
    std::vector<int64_t> missing;
    for (auto& piece : getSubInfoByEntry(relic))
        if (piece.num <= 0)
            missing.push_back(piece.entry);
    return missing;
}

int64_t RobHolyEquipModel::getComposeNumByEntry(int64_t relic)
{
    auto pieces = getSubInfoByEntry(relic);
    return pieces.empty() ? 0 : std::ranges::min_element(pieces, {}, &PieceCount::num)->num;
}

bool RobHolyEquipModel::isCanCompose(int64_t relic)
{
    return getComposeNumByEntry(relic) > 0;
}

bool RobHolyEquipModel::isCanRobArtifactByEntry(int64_t relic)
{
    auto row = app.configUtils->getArtifactInfo(relic);
    return row && std::ranges::count_if(getSubInfoByEntry(relic), [](auto& piece) { return piece.num > 0; }) >=
                      row->need_piece();
}

int64_t RobHolyEquipModel::getArtifactEntryByPiece(int64_t piece)
{
    for (auto& row : app.configUtils->getTable<table::ArtifactInfo>())
        if (piece > 0 && std::ranges::count(row.item(), piece))
            return row.entry();
    return 0;
}

std::vector<RobHolyEquipModel::Relic> RobHolyEquipModel::getCanRobInfo()
{
    std::vector<Relic> relics;
    for (auto& row : app.configUtils->getTable<table::ArtifactInfo>())
        if (isCanRobArtifactByEntry(row.entry()))
            relics.push_back(&row);
    std::ranges::sort(relics, {},
                      [](Relic relic) { return std::tuple(!isMaterial(*relic), -relic->quality(), relic->entry()); });
    return relics;
}

/// Selects the relic with which the screen opens. 0: the screen keeps its selection.
void RobHolyEquipModel::selectItemByEntry(int64_t relic)
{
    if (relic)
        selected_ = relic;
}

/// The relic to begin with: during its lesson the one that the tutorial is about, else the first one whose pieces are
/// complete, else the first of the list.
static RobHolyEquipModel::Relic firstSelection()
{
    if (app.guideModel->getLastGuideId() == RH_LEFT_PANEL_GUIDE_ID)
        if (auto taught = app.configUtils->getArtifactInfo(RH_LEFT_PANEL_GUIDE_ENTRY))
            return taught;
    auto relics = RobHolyEquipModel::getCanRobInfo();
    for (auto relic : relics)
        if (RobHolyEquipModel::isCanCompose(relic->entry()))
            return relic;
    return relics.empty() ? nullptr : relics.front();
}

RobHolyEquipModel::Relic RobHolyEquipModel::getSelectItemInfo()
{
    if (isCanRobArtifactByEntry(selected_))
        return app.configUtils->getArtifactInfo(selected_);
    auto first = firstSelection();
    if (first)
        selected_ = first->entry();
    return first;
}

// --- attempts

int64_t RobHolyEquipModel::costOfAttempt()
{
    return setting("ARTIFACT_FIGHT_POWER_COST");
}

bool RobHolyEquipModel::isCanOfferCost(int64_t attempts)
{
    return attempts > 0 && app.role().getVitality() >= costOfAttempt() * attempts;
}

void RobHolyEquipModel::usePellet()
{
    ask<msg::InventoryUseReq>([](auto& request) {
        request.set_entry(ITEM_VITALITY_PELLET_ENTRY);
        request.set_amount(1);
    });
}

void RobHolyEquipModel::onInventoryUseRes(const msg::InventoryUseRes&)
{
    events.dispatch(RH_ADD_ROB_RECORD, {{.showType = RobRecordEntry::DRANK}});
}

void RobHolyEquipModel::onRelicExploreRes(const msg::RelicExploreRes& reply, const msg::RelicExploreReq& request)
{
    vz::Audio::get().play(UI_EFFECT_MUSIC::UI_UP01);
    events.dispatch(RH_ADD_ROB_RECORD,
                    {{.entry = request.piece_entry(), .prize = prizesOf(reply.prize()), .isDrop = reply.is_drop()}});
}

/// The server stops as soon as the piece is found, so only the last attempt can have it.
void RobHolyEquipModel::onRelicExploreMultiRes(const msg::RelicExploreMultiRes& reply,
                                               const msg::RelicExploreMultiReq& request)
{
    vz::Audio::get().play(UI_EFFECT_MUSIC::UI_UP01);
    std::vector<RobRecordEntry> records;
    for (auto& prizes : reply.prizes())
        if (!prizes.prize_entry().empty()) // the protocol also allows attempts that bring nothing
            records.push_back({.entry = request.piece_entry(),
                               .prize = prizesOf(prizes.prize_entry()),
                               .isDrop = reply.is_drop() && &prizes == &reply.prizes(reply.prizes_size() - 1)});
    events.dispatch(RH_ADD_ROB_RECORD, records);
}

void RobHolyEquipModel::queryHolders(int64_t piece)
{
    robPiece_ = piece;
    ask(&msg::RelicRefreshReq::set_piece_entry, piece);
}

void RobHolyEquipModel::onRelicRefreshRes(const msg::RelicRefreshRes& reply)
{
    robPlayer_.assign(reply.enemies().begin(), reply.enemies().end());
    events.dispatch(PH_UPDATE_ROB_PANEL);
}

void RobHolyEquipModel::rob(const msg::RelicEnemy& enemy)
{
    enemy_ = enemy;
    ask<msg::RelicRobReq>([&](auto& request) {
        request.set_id(enemy.owner());
        request.set_piece_entry(robPiece_);
    });
}

/// Robbing ends the player's own protection, even when the other player turns out to be protected.
void RobHolyEquipModel::onRelicRobRes(const msg::RelicRobRes& reply, const msg::RelicRobReq& request)
{
    app.role().getRoleStats().clear_relic_avoid_time();
    if (!reply.can_rob())
        return toast(TEXT_PROTECTED);
    events.dispatch(RH_ROB_PLAYER_OK, {.entry = request.piece_entry(),
                                       .prize = prizesOf(reply.prize()),
                                       .isDrop = reply.is_drop(),
                                       .fightInfo = reply.fight_result().reporter_id(),
                                       .isWon = reply.fight_result().result() == FIGHT_WIN,
                                       .enemy = enemy_});
}

/// Plays a stored fight. Afterwards the screen opens again with the same relic and the same list of attempts.
void RobHolyEquipModel::requestFightReport(const std::string& report, RecordPanelState state)
{
    RobHolyEquipData screenBefore{.selectEntry = selected_,
                                  .panelData = std::make_shared<const RecordPanelState>(std::move(state))};
    int64_t background = RH_ENTRY;
    app.role().reportFight({report}, background, {.back = {ROB_HOLY_EQUIP_VIEW, screenBefore}});
}

// --- protection

/// The protections against robbery that the player can buy.
std::vector<RobHolyEquipModel::ProtectionOption> RobHolyEquipModel::getHidingInfo()
{
    std::vector<ProtectionOption> options;
    for (auto& pair : app.configUtils->getVariable("ARTIFACT_FIGHT_DEFENSE").pairs())
        if (pair.size() >= 2)
            options.push_back({.price = static_cast<int64_t>(pair[0]), .time = static_cast<int64_t>(pair[1])});
    return options;
}

int64_t RobHolyEquipModel::endTime()
{
    return app.role().getRoleStats().relic_avoid_time();
}

bool RobHolyEquipModel::isHiding()
{
    return static_cast<double>(endTime()) > vz::Clock::get().serverTime();
}

void RobHolyEquipModel::buyProtection(int64_t option)
{
    ask(&msg::RelicAvoidReq::set_index, option);
}

void RobHolyEquipModel::onRelicAvoidRes(const msg::RelicAvoidRes& reply)
{
    app.role().getRoleStats().set_relic_avoid_time(reply.end_time());
    events.dispatch(RH_UPDATE_HIDING_END_TIME);
}

// --- composing

/// Asks the server to make relics: either `amount` of `relic` from its pieces, or one by fusing `relic` with
/// `fusedWith`. `made` is the relic that comes out.
void RobHolyEquipModel::requestCompose(int64_t relic, int64_t amount, int64_t made, int64_t fusedWith)
{
    if (isComposing()) // the reply doesn't say what was made, so `composing_` must keep that until then
        return;
    msg::ClientPrizeEntry one;
    one.set_category(TYPE_ARTIFACT);
    one.set_refer(made);
    one.set_amount(1);
    composing_ = {.prizes = Prizes(static_cast<size_t>(std::max<int64_t>(amount, 0)), one), .isFusion = fusedWith != 0};
    ask<msg::ArtifactComposeReq>([&](auto& request) {
        request.set_entry(relic);
        request.set_amount(amount);
        if (fusedWith)
            request.set_need_artifact_id(fusedWith);
    });
}

void RobHolyEquipModel::compose(int64_t relic, int64_t amount)
{
    requestCompose(relic, amount, relic);
}

void RobHolyEquipModel::fuse(int64_t main, int64_t sub, int64_t target)
{
    requestCompose(main, 1, target, sub);
}

void RobHolyEquipModel::onArtifactComposeRes(const msg::ArtifactComposeRes&)
{
    if (isComposing()) // else another request was refused meanwhile, and the screen no longer waits for this
        events.dispatch(RH_SHOW_COMPOSE_OK, std::exchange(composing_, {}));
}

RobHolyEquipModel::Relic RobHolyEquipModel::nextQualityOf(int64_t relic)
{
    auto row = app.configUtils->getArtifactInfo(relic);
    return row ? resultOfMerging(*row) : nullptr;
}

// --- tasks

void RobHolyEquipModel::onRelicTaskQueryRes(const msg::RelicTaskQueryRes& reply)
{
    tasksAry_.assign(reply.tasks().begin(), reply.tasks().end());
    events.dispatch(RH_TASK_DATA_UPDATE);
}

std::vector<RobHolyEquipModel::Task> RobHolyEquipModel::getTaskData() const
{
    std::vector<Task> tasks;
    for (auto& task : tasksAry_)
        if (auto row = app.configUtils->getRelicTask(task.entry(), task.index()))
            tasks.push_back({row, task.progress(), task.progress() >= row->progress()});
    std::ranges::stable_sort(tasks, {}, [](auto& task) {
        int64_t kind = task.row->entry(); // attempts are 1, relics composed 4
        return std::pair(task.isComplete, -kind);
    });
    return tasks;
}

void RobHolyEquipModel::claim(const table::RelicTaskInfo& task)
{
    ask<msg::RelicTaskAwardReq>([&](auto& request) {
        request.set_entry(task.entry());
        request.set_index(task.idx());
    });
}

void RobHolyEquipModel::onRelicTaskAwardRes(const msg::RelicTaskAwardRes&, const msg::RelicTaskAwardReq& request)
{
    if (auto task = app.configUtils->getRelicTask(request.entry(), request.index()))
        events.dispatch(RH_SHOW_PUBLIC_REWARDS_PANEL_EQUIP, app.role().getItemsByDropId(task->drop()));
    requestTasks();
}
