#include "app/manager/Scene.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens/battle.h"
#include "app/models/RoleModel.h"
#include "app/models/battle/Fights.h"
#include "app/models/role/RoleState.h"
#include "app/rules/engine.h"
#include "message/battle.pb.h"

/// Whether the reply about the fight that was chosen last is still to come. On a slow line, one about another fight may
/// come before.
static bool isAwaited(const vz::Owner& role, const msg::FightReporterReq& chosen)
{
    return app.sockets->isPending(role.ownerRef(), [&](auto& request) { return Sockets::areEqual(request, chosen); });
}

void RoleBase::reportFight(const std::vector<std::string>& reports, int64_t stage, const FightParam& like)
{
    if (mustFinishFight())
        return;
    state_.report = std::make_shared<FightParam>(like);
    state_.report->stage_entry = stage;
    state_.reportRequest.mutable_reporter_ids()->Assign(reports.begin(), reports.end());
    send(state_.reportRequest);
}

void RoleModel::onFightReporterRes(const msg::FightReporterRes& reply)
{
    if (isAwaited(*this, state_.reportRequest))
        return;
    app.events.dispatch(CLOSE_CHAT_DETAIL_PANEL_EVENT);
    app.events.dispatch(LADDER_PANEL_CLOSE_MODEL_EVNET);
    auto pending = std::exchange(state_.report, nullptr);
    if (!pending)
        return;
    pending->fight_arg = reply.fight_arg();
    pending->results.assign(reply.results().begin(), reply.results().end());
    openFight(std::move(*pending));
}

/// The server only keeps the latest reports. The player's last fight can be shown without it; for others, notifies
/// those who wait for the replay that it won't come.
void RoleModel::onFightReporterRefused()
{
    if (isAwaited(*this, state_.reportRequest))
        return;
    auto pending = std::exchange(state_.report, nullptr);
    if (pending && !pending->results.empty())
        replayFight(pending->results, *pending);
    else if (pending)
        app.events.dispatch(FIGHT_CANCEL, {.param = pending, .isCancel = true});
}

void RoleBase::replayFight(const std::vector<msg::FightResult>& results, const FightParam& like)
{
    app.events.dispatch(CLOSE_CHAT_DETAIL_PANEL_EVENT);
    auto again = like;
    again.fight_arg = reporterArg(like.fight_arg, {results.begin(), results.end()});
    again.results = results;
    openFight(std::move(again));
}
