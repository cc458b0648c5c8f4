#include "app/models/ladder/LadderModel.h"
#include "app/models/battle/Fights.h"

static const Fights<> fights{FIGHT_TYPE_RT, {.back = LADDER_PVP_VIEW}};

LadderModel::LadderModel()
{
    answer(&LadderModel::told);
    answer(&LadderModel::began);
    hear(&LadderModel::matched);
    answer(&LadderModel::cancelled);
    answer(&LadderModel::awarded);
    answer(&LadderModel::toldBattles);
    answer(&LadderModel::toldRanking);
}

LadderModel::~LadderModel()
{
    forbidNotify(false);
}

void LadderModel::forbidNotify(bool on)
{
    app.events.dispatch(FORBID_NOTIFY, on);
}

void LadderModel::RealtimeLadderReq()
{
    send(msg::RealtimeQueryInfoReq());
}

void LadderModel::told(const msg::RealtimeQueryInfoRes& reply)
{
    app.events.dispatch(LADDER_SCROLL_PANEL_EVNET, reply);
}

void LadderModel::beginLadderReq()
{
    send(msg::RealtimeMatchingReq());
}

void LadderModel::began(const msg::RealtimeMatchingRes&)
{
    forbidNotify(true);
    app.events.dispatch(LADDER_PANEL_BEGIN_EVNET);
}

void LadderModel::matched(const msg::RealtimeMatchingNotify& notice)
{
    app.events.dispatch(LADDER_PANEL_SUCCESS_EVNET, notice);
}

void LadderModel::ladderCancel()
{
    app.events.dispatch(LADDER_PANEL_CANCEL_EVNET);
    send(msg::RealtimeMatchingCancelReq());
}

void LadderModel::cancelled(const msg::RealtimeMatchingCancelRes& reply)
{
    if (reply.fail()) {
        app.events.dispatch(LADDER_CANCAL_MATCH_FAIL);
        return;
    }
    forbidNotify(false);
    app.events.dispatch(LADDER_CANCAL_MATCH_OK);
}

void LadderModel::realtimeDailyAwardReq(int64_t entry)
{
    msg::RealtimeDailyAwardReq request;
    request.set_entry(entry);
    send(request);
}

void LadderModel::awarded(const msg::RealtimeDailyAwardRes& reply)
{
    app.events.dispatch(LADDER_AWARD_SUCCESS_EVENT, reply);
}

void LadderModel::realtimeProgressReq(Catalog catalog)
{
    msg::RealtimeProgressReq request;
    request.set_catalog(catalog);
    send(request);
}

void LadderModel::toldBattles(const msg::RealtimeProgressRes& reply)
{
    app.events.dispatch(LADDER_FIGHT_RECORD_UPDATE, reply);
}

void LadderModel::requestLadderRanking(Season season)
{
    msg::RealtimeLadderReq request;
    request.set_catalog(season);
    send(request);
}

void LadderModel::toldRanking(const msg::RealtimeLadderRes& reply)
{
    app.events.dispatch(LADDER_RANKING_ARRIVED, reply);
}
