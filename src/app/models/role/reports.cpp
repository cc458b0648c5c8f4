#include "app/manager/Scene.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens/battle.h"
#include "app/models/RoleModel.h"
#include "app/models/battle/Fights.h"
#include "app/models/role/RoleState.h"
#include "app/rules/engine.h"
#include "message/battle.pb.h"

void RoleBase::reportFight(const std::vector<std::string>& reports, int64_t stage, const FightParam& like)
{
    if (tellsPlayerToFinishFight())
        return;
    state_.report = std::make_shared<FightParam>(like);
    state_.report->stage_entry = stage;
    ask<msg::FightReporterReq>(
        [&](auto& request) { request.mutable_reporter_ids()->Add(reports.begin(), reports.end()); });
}

void RoleModel::onFightReporterRes(const msg::FightReporterRes& reply)
{
    // The chat and the ladder are told that a replay begins. Only the chat has to close: it would cover the fight.
    app.events.dispatch(CLOSE_CHAT_DETAIL_PANEL_EVENT);
    app.events.dispatch(LADDER_PANEL_CLOSE_MODEL_EVNET);
    auto pending = std::exchange(state_.report, nullptr);
    if (!pending) // another model has asked for this fight, and shows it
        return;
    pending->fight_arg = reply.fight_arg();
    pending->results.assign(reply.results().begin(), reply.results().end());
    openFight(std::move(*pending));
}

/// The server only keeps the latest reports. The player's last fight can be shown without it; for others, notifies
/// those who wait for the replay that it won't come.
void RoleModel::onFightReporterRefused()
{
    auto pending = std::exchange(state_.report, nullptr);
    if (pending && !pending->results.empty())
        replayFight(pending->results, *pending);
    else if (pending)
        app.events.dispatch(FIGHT_CANCEL, {.param = pending, .isCancel = true});
}

void RoleBase::replayFight(const std::vector<msg::FightResult>& results, const FightParam& like)
{
    app.events.dispatch(CLOSE_CHAT_DETAIL_PANEL_EVENT); // it would cover the fight
    auto again = like;
    again.fight_arg = replayInput(like.fight_arg, {results.begin(), results.end()});
    again.results = results;
    openFight(std::move(again));
}
