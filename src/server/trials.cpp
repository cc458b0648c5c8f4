#include "app/rules/trials.h"
#include "app/config/TrialPlan.h"
#include "app/config/tables.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/tasks.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/trials.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/fights.h"
#include "server/multipliers.h"
#include "server/tasks.h"
#include "table/towers.pb.h"
#include "vz/calendar.h"
#include "vz/ranges.h"

namespace server {

namespace {

/// For reading. Who has never played begins with the first difficulty.
const msg::TrialRecord& recordOf(Player& player, int64_t kind)
{
    static const auto none = [] {
        msg::TrialRecord first;
        first.set_difficulty(1);
        return first;
    }();
    auto& records = player.state.get<msg::TrialsQueryRes>().trials();
    return kind <= records.size() ? records[static_cast<int>(kind - 1)] : none;
}

/// For changing. Creates the records of all trials at once.
msg::TrialRecord& changeRecord(Player& player, int64_t kind)
{
    auto& records = *player.state.change<msg::TrialsQueryRes>().mutable_trials();
    while (records.size() < TRIAL_KINDS) {
        auto& record = *records.Add();
        record.set_class_(records.size());
        record.set_difficulty(1);
    }
    return records[static_cast<int>(kind - 1)];
}

int query(Player& player, const msg::TrialsQueryReq&, msg::TrialsQueryRes& reply)
{
    changeRecord(player, 1); // makes all of them if there are none yet
    reply = player.state.get<msg::TrialsQueryRes>();
    return 0;
}

const table::TrialsInfo* rowOf(int64_t kind, int64_t difficulty)
{
    auto rows = tables().getTrialsInfo(kind);
    auto row = std::ranges::find_if(rows, [&](auto& each) { return each.difficulty() == difficulty; });
    return row == rows.end() ? nullptr : &*row;
}

/// Why the player may not take this trial now, 0 if he may.
int trialError(Player& player, int64_t kind, int64_t difficulty)
{
    auto row = kind >= 1 && kind <= TRIAL_KINDS ? rowOf(kind, difficulty) : nullptr;
    if (!row)
        return proto::NOT_FOUND;
    auto& record = recordOf(player, kind);
    if (player.level() < row->unlock_level())
        return proto::LEVEL_TOO_LOW;
    if (difficulty > 1 && !hasWonTrial(record, difficulty - 1))
        return proto::NOT_YET;
    auto plan = trialPlan(tables(), kind);
    if (!vz::contains(plan.days, vz::weekdayOf(player.server.now())))
        return proto::NOT_YET;
    return record.fight_times() >= plan.plays ? proto::LIMIT_REACHED : 0;
}

/// What a won trial brings. An activity can multiply it.
Prizes drawTrialPrizes(Player& player, int64_t kind, int64_t difficulty)
{
    enum Column { PERCENT, DROP }; // the percent is always 100
    auto grade = Setting(rowOf(kind, difficulty)->grade_drop()).numbers();
    auto prizes =
        grade.size() > DROP ? roll(player.server, static_cast<int64_t>(grade[DROP]), player.level()) : Prizes();
    multiply(prizes, prizeFactor(player.server, ACTIVITY_TRIALSDROP));
    return prizes;
}

/// Counts a trial as won, whether fought or skipped, and gives its prizes.
Prizes applyWin(Player& player, int64_t kind, int64_t difficulty)
{
    auto& record = changeRecord(player, kind);
    record.set_fight_times(record.fight_times() + 1);
    if (difficulty >= record.difficulty()) { // the record keeps the highest difficulty that was won
        record.set_difficulty(difficulty);
        record.set_progress(TRIAL_WON);
    }
    auto prizes = drawTrialPrizes(player, kind, difficulty);
    player.give(prizes);
    count(player, TASK_TRIALS);
    return prizes;
}

int enter(Player& player, const msg::TrialsFightEnterReq& request, msg::TrialsFightEnterRes& reply)
{
    int64_t kind = request.trail_entry(); // of trial, from 1
    if (int error = trialError(player, kind, request.difficulty()))
        return error;
    constexpr int64_t FIGHT_TYPES[] = {FIGHT_TYPE_GOLD, FIGHT_TYPE_MEDI, FIGHT_TYPE_FEMAL_HERO, FIGHT_TYPE_MAN_HERO};
    int64_t monsters = rowOf(kind, request.difficulty())->npc_group();
    *reply.mutable_fight_arg() = fightAgainst(player, FIGHT_TYPES[kind - 1], LINEUP_TYPE_MAIN, {monsters});
    return begin(player, request, reply);
}

/// Ends the fight of a trial. It only counts if it was won.
int complete(Player& player, const msg::TrialsFightReq& request, msg::TrialsFightRes& reply)
{
    return finish<msg::TrialsFightEnterRes>(player, request.result(), reply, [&](bool isWon) -> int {
        auto& asked = player.state.get<msg::TrialsFightEnterReq>(); // the request that began the fight
        int64_t kind = asked.trail_entry(), difficulty = asked.difficulty();
        if (isWon) {
            if (!rowOf(kind, difficulty)) // the tables were changed since the fight began
                return proto::NOT_FOUND;
            // `trialError` would also ask for the day of the week. But midnight may have passed since the fight began.
            if (recordOf(player, kind).fight_times() >= trialPlan(tables(), kind).plays)
                return proto::LIMIT_REACHED;
            *reply.mutable_prizes() = applyWin(player, kind, difficulty);
        }
        *reply.mutable_trials() = recordOf(player, kind);
        return 0;
    });
}

/// Plays all that are left today at once. Only for trials that were won before, and with a privilege.
int playAllTrials(Player& player, const msg::TrialsOnekeyReq& request, msg::TrialsOnekeyRes& reply)
{
    if (int error = trialError(player, request.trail_entry(), request.difficulty()))
        return error;
    bool hasWonBefore = hasWonTrial(recordOf(player, request.trail_entry()), request.difficulty());
    if (player.privilege(VIP_TRIALS_AT_ONCE) <= 0 || !hasWonBefore)
        return proto::NOT_YET;
    while (trialError(player, request.trail_entry(), request.difficulty()) == 0)
        reply.mutable_prizes()->MergeFrom(applyWin(player, request.trail_entry(), request.difficulty()));
    *reply.mutable_trials() = recordOf(player, request.trail_entry());
    return 0;
}

/// A fight that was begun before midnight can still be won, but not if yesterday's plays are used up. Otherwise a
/// changed client could begin a fight, use up all plays with `playAllTrials`, and win once more after midnight.
void callOffSurplusFight(Player& player)
{
    int64_t fought = player.state.get<msg::TrialsFightEnterReq>().trail_entry(); // the kind of trial, 0 if none
    bool hasNoPlayLeft = fought && recordOf(player, fought).fight_times() >= trialPlan(tables(), fought).plays;
    if (hasNoPlayLeft)
        player.state.change<msg::TrialsFightEnterRes>().Clear(); // without it, no fight is going on
}

/// Gives the player new plays for all trials.
void beginDay(Player& player)
{
    callOffSurplusFight(player); // first: it looks at yesterday's plays
    for (int64_t kind = 1; kind <= TRIAL_KINDS; kind++)
        changeRecord(player, kind).set_fight_times(0);
}

/// The red dot is on when one of today's trials can still be played.
void updateRedDots(Player& player)
{
    bool waits = false;
    for (int64_t kind = 1; kind <= TRIAL_KINDS; kind++)
        waits |= trialError(player, kind, recordOf(player, kind).difficulty()) == 0;
    setRedDot(player.state, proto::RED_TRIALS, waits);
}

Feature feature(FUNCTION_DAILY_TRAIN, [] {
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on<msg::TrialsQueryReq>(query);
    on<msg::TrialsFightEnterReq>(enter);
    on<msg::TrialsFightReq>(complete);
    on<msg::TrialsOnekeyReq>(playAllTrials);
});

}

}
