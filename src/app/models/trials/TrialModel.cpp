/*
 * Holds one record for each kind of trial and derives from it which difficulties are open, won or
 * worth offering. Replies to queries and to claims without a fight overwrite records and then
 * announce the change. A fight takes two steps: the request to enter remembers its stage, and the
 * reply opens the battle with a prepared closing request.
 */
#include "app/models/trials/TrialModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/TrialPlan.h"
#include "app/manager/constants/stores.h"
#include "app/manager/screens/trials.h"
#include "app/models/RoleBase.h"
#include "app/models/battle/Fights.h"
#include "app/rules/trials.h"
#include "app/rules/vip.h"
#include "table/towers.pb.h"
#include "vz/at.h"

static const Fights<msg::TrialsFightReq, msg::TrialsFightRes> fights{
    {FIGHT_TYPE_GOLD, FIGHT_TYPE_MEDI, FIGHT_TYPE_FEMAL_HERO, FIGHT_TYPE_MAN_HERO},
    {.back = TRAIN_VIEW, .isBoss = true, .walksIn = false}};

TrialModel::TrialModel()
{
    // Gives each kind a record at difficulty 1, so that lookups work before the first reply.
    for (int64_t kind = 1; kind <= TRIAL_KINDS; kind++) {
        records_[kind].set_class_(kind);
        records_[kind].set_difficulty(1);
    }
    onReply(&TrialModel::onTrialsQueryRes);
    onReply(&TrialModel::onTrialsOnekeyRes);
    onReply(&TrialModel::onTrialsFightEnterRes);
}

void TrialModel::requestChallenge(int64_t kind, int64_t difficulty, int64_t stageEntry)
{
    msg::TrialsFightEnterReq request;
    request.set_trail_entry(kind);
    request.set_difficulty(difficulty);
    // Kept here because the request doesn't carry it; the handler of the reply needs it to open
    // the fight.
    stage_ = stageEntry;
    send(request);
}

/// Claims the prizes of all plays that this trial has left today, without any fight.
void TrialModel::TrialsOnekeyReq(int64_t kind, int64_t difficulty)
{
    msg::TrialsOnekeyReq request;
    request.set_trail_entry(kind);
    request.set_difficulty(difficulty);
    send(request);
}

// --- replies

void TrialModel::storeRecord(const msg::TrialRecord& record)
{
    records_[record.class_()] = record;
}

void TrialModel::onTrialsQueryRes(const msg::TrialsQueryRes& reply)
{
    // Kinds that the reply leaves out keep their present record.
    for (auto& record : reply.trials())
        storeRecord(record);
    app.events.dispatch(TRIAL_INFO_CHANGE);
}

void TrialModel::onTrialsOnekeyRes(const msg::TrialsOnekeyRes& reply)
{
    storeRecord(reply.trials());
    // The record is stored and announced before the prizes, so whoever shows them finds the new
    // state.
    app.events.dispatch(TRIAL_INFO_CHANGE);
    app.events.dispatch(TRIALS_ONE_KEY_RES, prizesOf(reply));
}

/// The server lets the player begin a trial. Opens the fight, with the request that tells the server how it ended: the
/// battle screen adds the result and sends it.
void TrialModel::onTrialsFightEnterRes(const msg::TrialsFightEnterRes& reply, const msg::TrialsFightEnterReq& asked)
{
    auto fightEnded = std::make_shared<msg::TrialsFightReq>();
    // Kind and difficulty are copied from the request that is being answered, not from the reply.
    fightEnded->set_trail_entry(asked.trail_entry());
    fightEnded->set_difficulty(asked.difficulty());
    openFight({.fight_arg = reply.fight_arg(), .stage_entry = stage_, .request = fightEnded});
}

// --- what is unlocked

const msg::TrialRecord& TrialModel::getTrialInfoByClass(int64_t kind) const
{
    // Throws for a kind that has no record, such as 0.
    return records_.at(kind);
}

bool TrialModel::isWon(int64_t kind, int64_t difficulty) const
{
    return hasWonTrial(getTrialInfoByClass(kind), difficulty);
}

int64_t TrialModel::difficultyToOffer(int64_t kind) const
{
    // Powers count from 0 and difficulties from 1, hence the shift. With 4 as the newest,
    // powers[3] is compared: a player who hasn't won 4 and is weaker than that gets 3. At 1 there
    // is nothing lower, so 1 stays.
    int64_t newest = highest(kind), power = vz::at(trialPlan(*app.configUtils, kind).powers, newest - 1);
    bool isRight = isWon(kind, newest) || app.role().getTotalAbility() >= power;
    return isRight ? newest : std::max<int64_t>(1, newest - 1); // all below are won
}

int64_t TrialModel::highest(int64_t kind) const
{
    int64_t reached = getTrialInfoByClass(kind).difficulty();
    if (!isWon(kind, reached))
        return reached;
    // The next difficulty opens only when the reached one is won and the role level suffices. With
    // 3 won, the row for 4 is looked up; if it is missing or its unlock level is too high, 3
    // remains the highest.
    for (auto& row : app.configUtils->getTrialsInfo(kind))
        if (row.difficulty() == reached + 1 && app.role().getRoleLevel() >= row.unlock_level())
            return row.difficulty();
    return reached;
}

int64_t TrialModel::minVipToPlayAll()
{
    return firstVipWith(VIP_TRIALS_AT_ONCE);
}
