#include "app/config/ConfigUtils.h"
#include "app/manager/constants/functions.h"
#include "app/manager/events/campaign.h"
#include "app/models/RoleBase.h"
#include "app/models/campaign/LevelModel.h"
#include "table/stages.pb.h"

// Stages for three players. They form one chain; the server says how far it is unlocked.

void LevelModel::onTeamInfoRes(const msg::TeamInfoRes& reply)
{
    bool isFurther = !teamInfo || teamInfo->last_stage() != reply.last_stage();
    teamInfo = reply;
    if (isFurther)
        app.events.dispatch(LEVEL_TEAM_STAGE_STATE_UPDATE, reply);
}

void LevelModel::onTeamBuyChallengeRes(const msg::TeamBuyChallengeRes& reply)
{
    if (!teamInfo)
        return;
    teamInfo->set_buy_cnt(reply.buy_cnt());
    teamInfo->set_rest_fight_times(reply.rest_fight_times());
}

bool LevelModel::conditionsTestTeam() const
{
    return app.role().isOpen(FUNCTION_TEAM);
}

int64_t LevelModel::getTeamLastStageEntry() const
{
    if (teamInfo)
        return teamInfo->last_stage();
    // Until the server has answered, only the first stage counts as open.
    auto stages = app.configUtils->getTable<table::TeamstageInfo>();
    return stages.empty() ? 0 : stages.begin()->entry();
}

/// Whether the player can enter a stage; 0: the furthest one.
LevelModel::TeamStageOpen LevelModel::testTeamStageOpen(int64_t stage) const
{
    if (!conditionsTestTeam())
        return TeamStageOpen::FunctionLocked;
    int64_t furthest = getTeamLastStageEntry();
    if (furthest == 0) // all are unlocked
        return TeamStageOpen::Open;
    auto wanted = app.configUtils->getTeamStageInfo(stage ? stage : furthest);
    auto last = app.configUtils->getTeamStageInfo(furthest);
    if (!wanted || !last)
        return TeamStageOpen::Unknown;
    if (wanted->idx() > last->idx())
        return TeamStageOpen::NotYet;
    bool isTooHard = wanted->idx() == last->idx() && wanted->unlock_level() > app.role().getRoleLevel();
    return isTooHard ? TeamStageOpen::LevelTooLow : TeamStageOpen::Open;
}

bool LevelModel::isTeamLevelFrist(int64_t stage) const
{
    int64_t furthest = getTeamLastStageEntry();
    // When all are won, the server names no furthest stage, or one that is won already.
    bool areAllWon = furthest == 0 || (teamInfo && furthest == teamInfo->passed_stage());
    if (stage <= 0 || areAllWon)
        return false;
    auto wanted = app.configUtils->getTeamStageInfo(stage), last = app.configUtils->getTeamStageInfo(furthest);
    return wanted && last && wanted->idx() >= last->idx(); // they are won in order
}
