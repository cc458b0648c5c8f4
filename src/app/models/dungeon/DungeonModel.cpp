/*
 * Keeps the client's copy of a dungeon run and turns the server's replies into events for the
 * screen. Replies that carry the run's state replace baseInfo_ as a whole, and the step, its table
 * row, its kind and the store's offer are worked out from it on demand. Replies about the present
 * step's details fill the public fields instead. Handlers store their data before they dispatch,
 * so a listener that reads the model during an event finds the new state.
 */
#include "app/models/dungeon/DungeonModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/notices.h"
#include "app/manager/screens/dungeon.h"
#include "app/models/battle/Fights.h"
#include "table/towers.pb.h"

// A static object, so these settings outlive the model, which lives only as long as its screen.
static const Fights<msg::DungeonFightCompleteReq, msg::DungeonFightCompleteRes> fights{
    FIGHT_TYPE_DUNGEON,
    {.back = DUNGEON_VIEW,
     .lineup = LINEUP_TYPE_DUNGEON,
     .notice = NOTICE_ENTRY_DUNGEON_REPORT,
     .canSkip = true,
     .ground = 100028,
     .showsEmptyPrizes = true}};

DungeonModel::DungeonModel()
{
    onReply(&DungeonModel::onDungeonQueryRes);
    onReply(&DungeonModel::onDungeonRefreshRes);
    onReply(&DungeonModel::onDungeonFightQueryRes);
    onReply(&DungeonModel::onDungeonFightChallengeRes);
    onReply(&DungeonModel::onDungeonFightCleanRes);
    onReply(&DungeonModel::onDungeonTreasureChestGetRes);
    onReply(&DungeonModel::onDungeonBuyQueryRes);
    onReply(&DungeonModel::onDungeonBuyGetRes);
    onReply(&DungeonModel::onDungeonBuyFinishRes);
    onReply(&DungeonModel::onDungeonBuffQueryRes);
    onReply(&DungeonModel::onDungeonBuffGetRes);
    onReply(&DungeonModel::onDungeonTreasureMapQueryRes);
    onReply(&DungeonModel::onDungeonTreasureMapGetRes);
    onReply(&DungeonModel::onDungeonTreasureMapAwardRes);
    onReply(&DungeonModel::onDungeonTreasureMapFinishRes);
    // Comes last, when the handlers for the reply are in place. During construction a virtual call
    // reaches this class's own query(), not one of a derived class.
    query();
}

// --- the run

int64_t DungeonModel::maxProgress() const
{
    return static_cast<int64_t>(app.configUtils->getAllDungeonProgress().size());
}

int64_t DungeonModel::curProgress() const
{
    // The server counts finished steps, so the player is one further: with 4 of 10 done this is 5.
    // With all 10 done, 11 is cut to 10, which keeps the number within the table. Before the first
    // reply it is 1.
    return baseInfo_ ? std::min(baseInfo_->current_progress() + 1, maxProgress()) : 1;
}

bool DungeonModel::isMaxProgress() const
{
    // curProgress() can't tell this: of 10 steps, it gives 10 both when 9 are done and when all
    // are.
    return baseInfo_ && baseInfo_->current_progress() >= maxProgress();
}

DungeonModel::Status DungeonModel::statusOf(int64_t step) const
{
    // The last step stays Current even when the run is complete, since curProgress() stops there.
    // Ask isMaxProgress() to tell the two apart.
    return step < curProgress() ? Cleared : step == curProgress() ? Current : Locked;
}

const table::DungeonProgress& DungeonModel::row() const
{
    auto found = app.configUtils->getDungeonProgressInfo(curProgress());
    // The fallback is protobuf's shared empty row, so callers get a valid reference even when the
    // table has no such step.
    return found ? *found : table::DungeonProgress::default_instance();
}

DungeonStep DungeonModel::kind() const
{
    int64_t catalog = row().catalog();
    // The range check protects the cast. It relies on the kinds from DUNGEON_FIGHT to
    // DUNGEON_STORE having consecutive numbers.
    return catalog >= DUNGEON_FIGHT && catalog <= DUNGEON_STORE ? static_cast<DungeonStep>(catalog) : DUNGEON_FIGHT;
}

int64_t DungeonModel::getMapNum() const
{
    return baseInfo_ ? std::min(baseInfo_->treasure_map_progress(), MAX_MAP_NUM) : 0;
}

std::optional<DungeonOffer> DungeonModel::getStoreInfo() const
{
    // Depends on both the step's row and curBuyTimes, so the offer can change after a purchase
    // although the step is the same.
    return DungeonOffer::find(row().range(), curBuyTimes);
}

void DungeonModel::onDungeonQueryRes(const msg::DungeonQueryRes& reply)
{
    baseInfo_ = reply.info();
    app.events.dispatch(INIT_WHOLE_DUNGEON_PANEL);
}

void DungeonModel::onDungeonRefreshRes(const msg::DungeonRefreshRes& reply)
{
    baseInfo_ = reply.info();
    app.events.dispatch(INIT_WHOLE_DUNGEON_PANEL);
}

// --- fights and boxes

void DungeonModel::onDungeonFightQueryRes(const msg::DungeonFightQueryRes& reply)
{
    battleNpcGroup = reply.npc_group();
    canSweep = reply.isclean();
    app.events.dispatch(UPDATE_DUNGEON_RIGHT_PANEL);
}

void DungeonModel::onDungeonFightChallengeRes(const msg::DungeonFightChallengeRes& reply)
{
    // baseInfo_ isn't touched here, so row() is still the step being fought and gives the fight
    // its title.
    openFight({.fight_arg = reply.fight_arg(), .stage_entry = COMPETE_STAGE_ENTRY, .title = text(row().name())});
}

/// The fight was swept. The screen goes on to the next step when the player has closed the list of prizes.
void DungeonModel::onDungeonFightCleanRes(const msg::DungeonFightCleanRes& reply)
{
    // From here on the getters tell the new state, while the screen still shows the old step.
    // updatePanel lets it catch up later.
    baseInfo_ = reply.info();
    app.events.dispatch(SHOW_BUY_DUNGEON_SOTRE_REWARDS, {.prizes = prizesOf(reply), .updatePanel = true});
}

void DungeonModel::onDungeonTreasureChestGetRes(const msg::DungeonTreasureChestGetRes& reply)
{
    baseInfo_ = reply.info();
    app.events.dispatch(SHOW_DUNGEON_GET_BOX_REWARD, prizesOf(reply));
}

// --- the merchant

void DungeonModel::onDungeonBuyQueryRes(const msg::DungeonBuyQueryRes& reply)
{
    // After 2 purchases this is 3, the number that getStoreInfo() looks up.
    curBuyTimes = reply.buy_cnt() + 1; // the number of the next purchase
    app.events.dispatch(UPDATE_DUNGEON_RIGHT_PANEL);
}

void DungeonModel::onDungeonBuyGetRes(const msg::DungeonBuyGetRes& reply)
{
    curBuyTimes = reply.buy_cnt() + 1;
    // A purchase doesn't move the run on, so updatePanel stays false and only the right panel is
    // drawn again, with the next offer. Leaving takes a request of its own, answered in
    // onDungeonBuyFinishRes.
    app.events.dispatch(SHOW_BUY_DUNGEON_SOTRE_REWARDS, {.prizes = prizesOf(reply)});
    app.events.dispatch(UPDATE_DUNGEON_RIGHT_PANEL);
}

void DungeonModel::onDungeonBuyFinishRes(const msg::DungeonBuyFinishRes& reply)
{
    baseInfo_ = reply.info();
    app.events.dispatch(UPDATE_WHOLE_DUNGEON_PANEL);
}

// --- buffs

void DungeonModel::reqBuyBuff(int64_t index)
{
    ask(&msg::DungeonBuffGetReq::set_index, index);
}

void DungeonModel::onDungeonBuffQueryRes(const msg::DungeonBuffQueryRes& reply)
{
    buff_list.assign(reply.buff_choice().begin(), reply.buff_choice().end());
    app.events.dispatch(UPDATE_DUNGEON_RIGHT_PANEL);
}

void DungeonModel::onDungeonBuffGetRes(const msg::DungeonBuffGetRes& reply)
{
    baseInfo_ = reply.info();
    app.events.dispatch(SHOW_DUNGEON_GET_BUFF_ENTRY);
}

// --- the treasure map. Its pieces lie at some of the steps, and the whole map leads to a treasure.

void DungeonModel::onDungeonTreasureMapQueryRes(const msg::DungeonTreasureMapQueryRes& reply)
{
    isMapGot = reply.isget();
    app.events.dispatch(UPDATE_DUNGEON_RIGHT_PANEL);
}

void DungeonModel::onDungeonTreasureMapGetRes(const msg::DungeonTreasureMapGetRes& reply)
{
    // Both are needed before the event: the run's state has the number of pieces for getMapNum(),
    // and the flag tells whether this step's piece is taken.
    baseInfo_ = reply.info();
    isMapGot = reply.isget();
    app.events.dispatch(UPDATE_DUNGEON_RIGHT_PANEL);
}

void DungeonModel::onDungeonTreasureMapAwardRes(const msg::DungeonTreasureMapAwardRes& reply)
{
    baseInfo_ = reply.info();
    app.events.dispatch(SHOW_BUY_DUNGEON_SOTRE_REWARDS, {.prizes = prizesOf(reply)});
    // Unlike after a sweep, the screen is told at once to go on. That's why the prizes above are
    // sent without updatePanel.
    app.events.dispatch(UPDATE_WHOLE_DUNGEON_PANEL);
}

/// The player has left the step with a piece of the map, and is at the next one. He keeps the pieces that he has.
void DungeonModel::onDungeonTreasureMapFinishRes(const msg::DungeonTreasureMapFinishRes& reply)
{
    baseInfo_ = reply.info();
    app.events.dispatch(UPDATE_WHOLE_DUNGEON_PANEL);
}
