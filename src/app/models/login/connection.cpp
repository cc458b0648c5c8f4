#include "app/config/texts.h"
#include "app/manager/Dialogs.h"
#include "app/manager/Scene.h"
#include "app/manager/WaitLoading.h"
#include "app/manager/constants/texts.h"
#include "app/manager/events/role.h"
#include "app/manager/gained.h"
#include "app/manager/screens/common.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/login.h"
#include "app/manager/toast.h"
#include "app/manager/urgent.h"
#include "app/models/RoleModel.h"
#include "app/models/UserModel.h"
#include "app/models/activity/ActivityModel.h"
#include "app/models/battle/Fights.h"
#include "app/models/guide/GuideModel.h"
#include "app/rules/protocol.h"
#include "vz/Random.h"
#include "vz/Textures.h"
#include "vz/calendar.h"
#include "vz/ranges.h"

// Keeps the game connected, and handles the server's general notifications.

namespace {

constexpr int MAX_RECONNECT_TIMES = 5;
constexpr double RECONNECT_SECONDS = 5;
constexpr int TEXT_RECONNECTING = 48053;
constexpr int TEXT_NO_CONNECTION = 48054;

/// While a step of the tutorial is shown its screen mustn't be closed: the player would miss the step.
bool isTutorialShown()
{
    return app.guideModel->activeStep();
}

}

void UserModel::onSocketConnectFailure(const SocketId& socket)
{
    if (socket == SOCKET_STATUS)
        onQueryFail();
    if (socket == SOCKET_GAME)
        onLoginFail();
}

/// Restores the lost connection. If the player was just signing in, that has failed.
void UserModel::onSocketClosed(const SocketId& socket)
{
    if (socket == SOCKET_STATUS)
        return onQueryFail();
    if (socket != SOCKET_GAME)
        return;
    if (state_ != State::Logined)
        return onLoginFail();
    state_ = State::Queried;
    isReconnecting_ = true;
    reconnectsLeft_ = MAX_RECONNECT_TIMES;
    onOffline();
}

/// Tries to reconnect, the first time without delay. When the server has said why it cut the connection, the player
/// reads that instead.
void UserModel::onOffline()
{
    events.dispatch(EVENT_OFFLINE);
    if (!kickedType_) // otherwise this is the text with the server's reason
        return login();
    app.scene->openPanel(TIPS_DIALOG, {.text = text(kickedType_), .priority = URGENT, .closed = [] { app.restart(); }});
}

/// Tries again after some seconds. A fight needs no connection until its end, so it goes on however long that takes.
void UserModel::onReconnect()
{
    if (!isFighting() && reconnectsLeft_ <= 0) {
        auto goOn = [this] {
            if (!app.sockets->hasUnansweredAction()) // otherwise a restart would lose what the player has just done
                return app.restart();
            reconnectsLeft_ = MAX_RECONNECT_TIMES;
            login();
        };
        app.waitLoading->close();
        // Above all other dialogs: without a connection, the player can't go on in any of them.
        app.scene->openPanel(TIPS_DIALOG,
                             {.text = text(TEXT_NO_CONNECTION), .priority = URGENT, .closed = goOn, .isOnTop = true});
        return;
    }
    if (isFighting()) {
        toast(TEXT_RECONNECTING);
    } else {
        reconnectsLeft_--;
        app.waitLoading->show(text(TEXT_RECONNECTING));
    }
    waitTimer_ = after(RECONNECT_SECONDS, [this] { login(); });
}

void UserModel::onDisconnectNotify(const msg::DisconnectNotify& notice)
{
    switch (notice.reason()) {
    case proto::SIGNED_IN_ELSEWHERE:
        kickedType_ = TIPS_OFFLINE_REPEAT_LOGIN;
        break;
    case proto::MAINTENANCE:
        kickedType_ = TIPS_OFFLINE_SERVER_MAINTENANCE;
        break;
    default:
        kickedType_ = TIPS_OFFLINE;
    }
}

/// The server's offset from UTC; none if it has sent an impossible one.
static std::optional<int64_t> utcOffsetIn(const msg::ServerRunsNotify& notice)
{
    constexpr int64_t QUARTER = 15 * vz::MINUTE; // the offset of every time zone is a multiple of this
    int64_t offset = notice.utc_offset();
    bool isOfTimeZone = offset % QUARTER == 0 && std::abs(offset) < vz::DAY;
    return notice.has_utc_offset() && isOfTimeZone ? std::optional(offset) : std::nullopt;
}

/// The server sends this at each login. `runs` has the times of all its starts that are part of its world's history,
/// the present one last. If the start at the client's last login is missing, the server now runs on an older copy of
/// its world, and has lost what the player did since then.
void UserModel::onServerRunsNotify(const msg::ServerRunsNotify& notice)
{
    if (auto offset = utcOffsetIn(notice))
        utcOffset_ = offset;
    auto& runs = notice.runs();
    bool hasLostData = runAtLogin_ && !vz::contains(runs, runAtLogin_);
    if (isReconnecting_ && hasLostData) // the client still shows what is lost
        return restartBecause(TIPS_OFFLINE);
    runAtLogin_ = runs.empty() ? 0 : *runs.rbegin();
}

/// Ends the connection for good: the game has to start again, for example because the server runs on an older copy of
/// its world and the client's state is invalid.
void UserModel::restartBecause(int64_t reason)
{
    state_ = State::NotLogin;
    app.sockets->removeSocket(SOCKET_GAME);
    app.waitLoading->close();
    app.scene->openPanel(TIPS_DIALOG,
                         {.text = text(reason), .priority = URGENT, .closed = [] { app.restart(); }, .isOnTop = true});
}

// --- a new day

/// All clients get this at the same moment. Each waits for a random time, so that they don't all load their state at
/// once.
void UserModel::zeroUpdate(const msg::MyselfZeroNotify&)
{
    if (state_ == State::Logining && !isReconnecting_ && snapshotCount_ == 0)
        return; // the player is just signing in, and loads the new day's state anyway
    app.isZeroUpdate = true;
    after(static_cast<double>(vz::Random::get().between(2, 10)), [this] {
        // The role, the marquee and the guild get new models. These keep the state, but don't hear the replies to
        // requests of the day before.
        recreateModels();
        app.sockets->cleanup(); // reconnects; signing in loads the new day's state
    });
}

static void beginNewDay()
{
    app.activityModel->query(); // different activities may be open today
    if (!isFighting())
        app.scene->openPanel(NEW_DAY_DIALOG);
    app.events.dispatch(REFRESH_HOME_LEFT_BTNS);
}

/// Leads the player to the town, because the open screens may be long out of date.
static void returnToTown()
{
    if (!isFighting() && !isTutorialShown())
        app.scene->openView(HOME_VIEW);
}

/// The state is complete after signing in: at the start, after a lost connection, or on a new day.
void UserModel::onAllSnapshots()
{
    bool isPlaying = app.roleModel->isInitSuccess();
    // Another device went on with the tutorial. This one would repeat lessons, whose free calls now cost diamonds.
    if (isPlaying && app.role().getRoleStats().last_guide_id() > app.guideModel->getLastGuideIndex())
        return restartBecause(TIPS_OFFLINE_REPEAT_LOGIN);
    bool wasKicked = std::exchange(kickedType_, 0) != 0; // while reconnecting; now the server has let the client in
    bool wasAway = std::exchange(app.isBackgroundTimeOut, false); // the game was in the background for long
    bool isNewDay = app.isZeroUpdate;
    // On a new day, the snapshots are applied together here. After a mere loss of the connection, each has been applied
    // when it came.
    if (isPlaying && isNewDay)
        app.roleModel->initLoadingData();
    onLoginSuccess();
    app.isZeroUpdate = false;
    if (!isPlaying) // still in the login scene, which applies the state when the game opens
        return;
    // On a new day, the dialog below leads to the town as soon as the player closes it. By the game's rules, that is
    // enough after a long absence, but a kicked player goes there at once.
    if (wasKicked || (wasAway && !isNewDay))
        returnToTown();
    if (isNewDay)
        beginNewDay();
}

// --- other

void UserModel::clearCache()
{
    vz::Textures::get().dropUnused();
}

void UserModel::exchageAwardCode(const std::string& code)
{
    msg::GetGiftReq request;
    request.set_gift_code(code);
    request.set_active_id(0); // the protocol's field is always 0
    send(request);
}

void UserModel::onGetGiftRes(const msg::GetGiftRes& gift)
{
    showGained(prizesOf(gift));
}

void UserModel::onDevCodeRes(const msg::DevCodeRes& answer)
{
    toast(answer.data());
}
