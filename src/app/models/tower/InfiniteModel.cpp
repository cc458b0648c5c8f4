/*
 * Keeps the player's climb in the tower as one message, info_, which the server's replies replace
 * as a whole. The calls only send requests and change nothing themselves. A reply's handler stores
 * the new state first and announces it afterwards, so listeners already read fresh values. Answers
 * about floors, resets and drums are worked out from that stored message.
 */
#include "app/models/tower/InfiniteModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/screens/tower.h"
#include "app/models/RoleBase.h"
#include "app/models/battle/Fights.h"
#include "vz/ranges.h"

static const Fights<msg::TowerFightCompleteReq, msg::TowerFightCompleteRes> fights{FIGHT_TYPE_TOWER,
                                                                                   {.back = INFINITE_VIEW,
                                                                                    .lineup = LINEUP_TYPE_TOWER,
                                                                                    .canSkip = true,
                                                                                    .showsPower = false,
                                                                                    .showsEmptyPrizes = true}};

InfiniteModel::InfiniteModel()
{
    onReply(&InfiniteModel::onTowerQueryRes);
    onReply(&InfiniteModel::onTowerRefreshRes);
    onReply(&InfiniteModel::onTowerBuyTimesRes);
    onReply(&InfiniteModel::onTowerFightCleanRes);
    onReply(&InfiniteModel::onTowerBuyBuffsRes);
    onReply(&InfiniteModel::onTowerFightChallengeRes);
    // Comes last, so that the handlers are registered before an answer can arrive.
    query();
}

void InfiniteModel::addTimesCall(int64_t times)
{
    ask(&msg::TowerBuyTimesReq::set_amount, times);
}

void InfiniteModel::buyAttributesCall(int64_t drum)
{
    ask(&msg::TowerBuyBuffsReq::set_id, drum);
}

void InfiniteModel::update(const msg::TowerBaseInfo& info, TowerUpdate::Kind kind,
                           const google::protobuf::RepeatedPtrField<msg::ClientPrizeEntry>& prizes)
{
    info_ = info;
    // The kind tells listeners which call led to this state. Prizes are passed only after a sweep;
    // otherwise the list is empty.
    app.events.dispatch(UPDATE_INFINITE_VIEW, {kind, RoleBase::merged({prizes.begin(), prizes.end()})});
}

/// The player has paid for a drum. It strengthens his heroes on the present floor.
void InfiniteModel::onTowerBuyBuffsRes(const msg::TowerBuyBuffsRes& reply)
{
    // Replaces the state as update() does, but listeners get DRUM_SUCCESS instead of
    // UPDATE_INFINITE_VIEW.
    info_ = reply.info();
    app.events.dispatch(DRUM_SUCCESS);
}

void InfiniteModel::onTowerFightChallengeRes(const msg::TowerFightChallengeRes& reply)
{
    // Leaves info_ untouched: beginning a fight doesn't change the stored progress.
    openFight({.fight_arg = reply.fight_arg(), .stage_entry = TOWER_ENTRY});
}

int64_t InfiniteModel::floorAfterReset() const
{
    return tower::floorAfterReset(info_);
}

int64_t InfiniteModel::getRefreshCount() const
{
    return tower::resetsLeft(info_);
}

bool InfiniteModel::hasDrum(int64_t drum) const
{
    // False for every drum until the first state has arrived, as the list starts empty.
    return vz::contains(info_.buff_choice(), drum);
}
