#include "app/models/develop/DevtoolsModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/Scene.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/teams.h"
#include "app/models/battle/BattleModel.h"
#include "app/models/teams/OlderFieldModel.h"
#include "app/rules/engine.h"

DevtoolsModel::DevtoolsModel()
{
    listen(app.sockets->events, EVENT_DATA, [this](const Reply& reply) {
        // Every command's reply has a text in `data`.
        auto type = reply.body.GetDescriptor();
        auto data = type->FindFieldByName("data");
        if (type->name().starts_with("Dev") && data)
            events.dispatch(RECEIVE_RESULT, reply.body.GetReflection()->GetString(reply.body, data));
        else if (auto report = dynamic_cast<const msg::FightReporterRes*>(&reply.body))
            events.dispatch(FIGHT_REPORTER_VIEW, report->fight_arg());
    });
    onMessage(&DevtoolsModel::onRtfCreateRes);
    onMessage(&DevtoolsModel::onRtfMatchNotify);
    onMessage(&DevtoolsModel::onRealtimeMatchingNotify);
    onReply(&DevtoolsModel::onTeamLogRes);
    onReply(&DevtoolsModel::onTeamFightRecordRes);
}

void DevtoolsModel::showReport(const std::string& id)
{
    msg::FightReporterReq request;
    request.add_reporter_ids(id);
    send(request);
}

void DevtoolsModel::open(const msg::FightArg& fight)
{
    openFight({.fight_arg = fight, .stage_entry = COMPETE_STAGE_ENTRY});
}

bool DevtoolsModel::reporterCheck(const std::string& json)
{
    auto fight = readFight(json);
    if (fight)
        open(*fight);
    return fight.has_value();
}

void DevtoolsModel::realtimecreate(int64_t id)
{
    ask(&msg::RtfCreateReq::set_id, id);
}

/// The server now waits for another client that asks for a test fight with the same number.
void DevtoolsModel::onRtfCreateRes(const msg::RtfCreateRes&)
{
    constexpr int64_t TEXT_WAITING = 48007;
    events.dispatch(REALTIME_WAITING, {.text = TEXT_WAITING, .isOver = false});
}

/// Another client has asked for the same test fight, so it can begin.
void DevtoolsModel::onRtfMatchNotify(const msg::RtfMatchNotify& notice)
{
    constexpr int64_t TEXT_FOUND = 48008;
    matchedFight_ = notice.arg();
    events.dispatch(REALTIME_WAITING, {.text = TEXT_FOUND, .isOver = true});
}

/// Begins the test fight for which another client was found.
void DevtoolsModel::realtimestart()
{
    if (matchedFight_)
        open(*matchedFight_);
}

/// The tools can search for an opponent as the ladder does. There a screen first shows who was found; here the fight
/// begins at once.
void DevtoolsModel::onRealtimeMatchingNotify(const msg::RealtimeMatchingNotify& notice)
{
    if (notice.success()) // an opponent was found
        app.scene->pushView(BATTLE_VIEW, liveFight(notice));
}

// --- older screens of team fights

void DevtoolsModel::showTeamFight(OlderScreen screen)
{
    olderScreen_ = screen;
    send(msg::TeamLogReq());
}

void DevtoolsModel::onTeamLogRes(const msg::TeamLogRes& log)
{
    if (log.logs().empty()) {
        events.dispatch(RECEIVE_RESULT, "還沒有打過隊伍戰");
        return;
    }
    teamStage_ = log.logs(0).stage_entry();
    ask(&msg::TeamFightRecordReq::set_record_id, log.logs(0).record_id());
}

void DevtoolsModel::onTeamFightRecordRes(const msg::TeamFightRecordRes& reply)
{
    auto stage = app.configUtils->getTeamStageInfo(teamStage_);
    if (!stage)
        return;
    auto data = std::make_shared<const TeamFieldData>(
        TeamFieldData{.stageInfo = stage, .result = toOlderFormat(reply.fight_result()), .isFromRecord = true});
    openLevelView(); // in spite of its name, this closes the tools, to make room for the fight
    if (olderScreen_ == OlderScreen::Blows)
        app.scene->pushView(NEW_PVE_VIEW, data);
    else
        app.scene->pushView(OLDER_TEAM_FIELD_VIEW, data, FIGHT_FROM_BEGINNING);
}
