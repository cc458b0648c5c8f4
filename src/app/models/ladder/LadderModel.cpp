#include "app/models/ladder/LadderModel.h"
#include "app/manager/events/login.h"
#include "app/manager/screens/ladder.h"
#include "app/models/UserModel.h"
#include "app/models/battle/Fights.h"

static const Fights<> fights{FIGHT_TYPE_RT, {.back = LADDER_PVP_VIEW}};

LadderModel::LadderModel()
{
    // For the screens of the ladder
    forwardAs<msg::RealtimeQueryInfoRes>(LADDER_SCROLL_PANEL_EVNET); // the player's own points and rank
    forwardAs<msg::RealtimeDailyAwardRes>(LADDER_AWARD_SUCCESS_EVENT);
    forwardAs<msg::RealtimeProgressRes>(LADDER_FIGHT_RECORD_UPDATE);
    onReply(&LadderModel::onRealtimeLadderRes);

    onReply(&LadderModel::onRealtimeMatchingRes);
    onReply(&LadderModel::onRealtimeMatchingCancelRes);
    forwardAs<msg::RealtimeMatchingNotify>(LADDER_PANEL_SUCCESS_EVNET); // an opponent has been found
    onMessage<msg::RealtimeMatchingNotify>([this](auto&) { isSearching_ = false; });
    // A fight has ended that the player had left, or whose connection broke: this loads his new points.
    onMessage<msg::RealtimeFinishNotify>([this](auto&) { RealtimeLadderReq(); });
    listen(app.userModel->events, EVENT_LOGIN_SUCCESS, &LadderModel::searchAgainAfterLogin);
}

LadderModel::~LadderModel()
{
    forbidNotify(false); // notifications may cover the screen again
    // Without this request the server would go on searching, and the player would lose a fight that he doesn't see.
    if (isSearching_ || awaits<msg::RealtimeMatchingReq>())
        send(msg::RealtimeMatchingCancelReq());
}

std::pair<int64_t, int64_t> LadderModel::getIdAndDistrict(std::string_view guid)
{
    constexpr size_t NUMBER_LENGTH = 4; // bytes
    auto number = [guid](size_t from) {
        int64_t value = 0;
        for (size_t i = 0; i < NUMBER_LENGTH && from + i < guid.size(); i++)
            value |= static_cast<int64_t>(static_cast<uint8_t>(guid[from + i])) << 8 * i;
        return value;
    };
    return {number(0), number(NUMBER_LENGTH)};
}

void LadderModel::forbidNotify(bool on)
{
    app.events.dispatch(FORBID_NOTIFY, on);
}

/// When the connection breaks, the server ends the player's search. After the next login it begins again.
void LadderModel::searchAgainAfterLogin()
{
    // A request from before the break is still answered, although its search has ended. The new search then begins
    // after that reply.
    isReplyOutdated_ = awaits<msg::RealtimeMatchingReq>();
    if (isSearching_)
        beginLadderReq();
}

/// The search for an opponent has begun.
void LadderModel::onRealtimeMatchingRes(const msg::RealtimeMatchingRes&)
{
    if (std::exchange(isReplyOutdated_, false)) // this search has ended with the connection
        return beginLadderReq();
    isSearching_ = true;
    forbidNotify(true);
    app.events.dispatch(LADDER_PANEL_BEGIN_EVNET);
}

void LadderModel::ladderCancel()
{
    isSearching_ = false;
    app.events.dispatch(LADDER_PANEL_CANCEL_EVNET);
    send(msg::RealtimeMatchingCancelReq());
}

void LadderModel::onRealtimeMatchingCancelRes(const msg::RealtimeMatchingCancelRes& reply)
{
    if (reply.fail()) { // too late: an opponent has been found, and the fight begins
        app.events.dispatch(LADDER_CANCAL_MATCH_FAIL);
        return;
    }
    forbidNotify(false); // notifications may cover the screen again
    app.events.dispatch(LADDER_CANCAL_MATCH_OK);
}

void LadderModel::onRealtimeLadderRes(const msg::RealtimeLadderRes& reply, const msg::RealtimeLadderReq& request)
{
    app.events.dispatch(LADDER_RANKING_ARRIVED, {reply, request.catalog()});
}
