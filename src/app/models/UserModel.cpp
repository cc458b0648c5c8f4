#include "app/models/UserModel.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/VantorSdk.h"
#include "app/manager/WaitLoading.h"
#include "app/manager/constants/texts.h"
#include "app/manager/developer.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/common.h"
#include "app/manager/screens/login.h"
#include "app/models/RoleModel.h"
#include "app/models/guild/GuildModel.h"
#include "app/models/login/version.h"
#include "app/models/notice/MarqueeModel.h"
#include "app/models/role/RoleState.h"
#include "app/rules/protocol.h"
#include "vz/Clock.h"
#include "vz/Digest.h"
#include "vz/Storage.h"
#include "vz/calendar.h"
#include "vz/ranges.h"
#include <fmt/format.h>

namespace {

/// Steps of signing in, for the operators' statistics.
enum Step { STEP_QUERY = 15, STEP_LOGIN = 16, STEP_ACCOUNT = 17 };

constexpr int SNAPSHOTS = 4;
constexpr double SNAPSHOTS_PROGRESS = 7;
constexpr double QUERY_PROGRESS = 10;
constexpr int TEXT_CLIENT_TOO_OLD = 14001, TEXT_STORAGE_FULL = 5030;

/// Whether the player of a new account can sign in again after a restart: the device can store the account's key.
bool canSignInAgain()
{
    return !app.vantorsdk->signsInByName() || vz::Storage::get().ensureOnDisk(DEVICE_SECRET);
}

}

UserModel::UserModel()
{
    listen(app.sockets->events, EVENT_CONNECTED, &UserModel::onSocketConnected);
    listen(app.sockets->events, EVENT_CONNECT_FAILURE, &UserModel::onSocketConnectFailure);
    listen(app.sockets->events, EVENT_CLOSED, &UserModel::onSocketClosed);
    onMessage(&UserModel::onQuerySuccess);
    onMessage(&UserModel::onLoginRes);
    onMessage(&UserModel::onGameplayRes);
    onMessage(&UserModel::onSnapshot<msg::QueryMyselfRes>);
    onMessage(&UserModel::onSnapshot<msg::QueryMyselfHeroRes>);
    onMessage(&UserModel::onSnapshot<msg::QueryMyselfStageRes>);
    onMessage(&UserModel::onSnapshot<msg::QueryMyselfActivityRes>);
    onMessage(&UserModel::onDisconnectNotify);
    onMessage(&UserModel::onServerRunsNotify);
    onMessage(&UserModel::zeroUpdate);
    onMessage(&UserModel::onGetGiftRes);
    onMessage(&UserModel::onDevCodeRes);
    onRefusal(&UserModel::onRefused);
    listen(app.events, VANTOR_SDK_LOGOUTGAME,
           [this] { app.scene->getTopViewName() == LOGIN_SCENE ? clearLoginInfo() : app.restart(); });
}

bool UserModel::enter(State next, std::initializer_list<State> from)
{
    if (!vz::contains(from, state_))
        return false;
    state_ = next;
    return true;
}

// --- account

/// Where players sign in with a name alone, the client also sends this key, so that nobody on another device can use
/// their account. The key is computed from a secret that the device has created at the first start. Each account on
/// each server has a key of its own, so that no server learns the key for another.
static std::string keyOf(const std::optional<ServerInfo>& server, const std::string& name)
{
    if (name.empty() || !server)
        return "";
    return vz::md5(fmt::format("{}/{}/{}", vz::Storage::get().getItem(DEVICE_SECRET), server->server_id, name));
}

void UserModel::setUsername(const std::string& name)
{
    username_ = name;
    vz::Storage::get().setItem("username", name);
    if (app.vantorsdk->signsInByName())
        token_ = keyOf(server_, name);
}

std::string UserModel::getUsername() const
{
    if (!server_)
        return "";
    return username_.empty() ? vz::Storage::get().getItem("username") : username_;
}

void UserModel::clearLoginInfo()
{
    setUsername("");
    token_.clear();
}

void UserModel::logout()
{
    if (!enter(State::Queried, {State::Logined}))
        return;
    clearLoginInfo();
    app.sockets->removeSocket(SOCKET_GAME);
    events.dispatch(EVENT_LOGOUT);
}

// --- the server's address

void UserModel::cleanFsm()
{
    app.sockets->removeSocket(SOCKET_GAME);
    app.sockets->removeSocket(SOCKET_STATUS);
    waitTimer_.stop();
    isReconnecting_ = false;
    state_ = State::NotLogin;
}

void UserModel::query()
{
    if (!server_)
        return;
    app.vantorsdk->report(STEP_QUERY, "begin query");
    state_ = State::Querying; // needs no `enter`: whoever calls this has ended an earlier attempt to sign in
    app.sockets->addSocket(SOCKET_STATUS);
    app.sockets->connect(SOCKET_STATUS, server_->socket_domain, server_->socket_port); // then `onSocketConnected` asks
}

void UserModel::onSocketConnected(const SocketId& socket)
{
    if (socket == SOCKET_GAME)
        return requestLogin();
    if (socket != SOCKET_STATUS)
        return;
    msg::QuerySrvInfoReq request;
    request.set_server_id(server_->server_id);
    app.sockets->send(SOCKET_STATUS, request, ownerRef());
    app.vantorsdk->changeServer(server_->server_id, server_->server_name, server_->op_sid);
}

/// The reply has the address of the game's own server.
void UserModel::onQuerySuccess(const msg::QuerySrvInfoRes& info)
{
    if (!enter(State::Queried, {State::Querying}))
        return;
    size_t colon = info.addr().rfind(':');
    host_ = info.addr().substr(0, colon);
    port_ = colon == std::string::npos ? "" : info.addr().substr(colon + 1);
    district_ = info.district();
    app.vantorsdk->report(STEP_QUERY, "query success");
    app.sockets->removeSocket(SOCKET_STATUS);
    events.dispatch(EVENT_QUERY_SUCCESS, QUERY_PROGRESS);
}

void UserModel::onQueryFail()
{
    if (!enter(State::NotLogin, {State::Querying}))
        return;
    app.vantorsdk->report(STEP_QUERY, "query fail");
    app.sockets->removeSocket(SOCKET_STATUS);
    events.dispatch(EVENT_QUERY_ERROR);
    if (app.scene->getTopViewName() != BATTLE_VIEW.name) // a fight goes on without a connection
        app.scene->openPanel(TIPS_DIALOG, {.text = text(TIPS_QUERY_FAILED), .closed = [this] { query(); }});
}

// --- signing in

void UserModel::login()
{
    if (!enter(State::Logining, {State::Queried}))
        return;
    app.vantorsdk->report(STEP_LOGIN, "login");
    msg::MessageHead head;
    head.set_district(district_);
    app.sockets->addSocket(SOCKET_GAME);
    app.sockets->setDefaultHead(SOCKET_GAME, head);
    app.sockets->pauseRequests(); // until the player's state has been loaded
    app.sockets->connect(SOCKET_GAME, host_, port_);
}

/// The player's account. Everything else tells the operators about him and his device.
msg::LoginInfo UserModel::loginInfo() const
{
    auto& sdk = *app.vantorsdk;
    msg::LoginInfo info;
    info.set_username(getUsername());
    info.set_token(token_);
    info.set_extra(fmt::format("{}:{}:{}:{}", sdk.platform, sdk.deviceId, sdk.phoneModel, sdk.phoneSysVersion));
    info.set_device_info(sdk.device_info);
    info.set_language(app.prefLang);
    info.set_country(app.prefLang); // the servers expect the language here, too
    info.set_device(sdk.platform);
    info.set_imei(sdk.deviceId);
    info.set_tolva_isvip(sdk.tolvaVip); // whether he is a member at the publisher
    return info;
}

void UserModel::requestLogin()
{
    if (state_ != State::Logining)
        return;
    app.vantorsdk->report(STEP_ACCOUNT, "socket login begin");
    if (app.vantorsdk->signsInByName())
        token_ = keyOf(server_, getUsername());
    if (token_.empty())
        return; // the publisher's SDK hasn't signed the player in yet
    msg::LoginReq request;
    *request.mutable_login_info() = loginInfo();
    request.set_datetime(vz::Clock::get().deviceTime());
    send(request);
}

void UserModel::createRole()
{
    if (token_.empty())
        return;
    if (!canSignInAgain())
        return onLoginFail();
    msg::GameplayReq request;
    *request.mutable_login_info() = loginInfo();
    request.set_datetime(vz::Clock::get().deviceTime());
    request.set_client_apk_mark(app.vantorsdk->fromId);
    send(request);
    app.vantorsdk->report(STEP_ACCOUNT, "GameplayReq req");
}

/// Handles errors in reply to this model's requests. After `Pass::On` the player also sees the error's text.
vz::Pass UserModel::onRefused(const Reply& reply)
{
    if (is<msg::QuerySrvInfoRes>(reply.body)) {
        onQueryFail();
        return vz::Pass::Stop;
    }
    if (state_ != State::Logining) // the reply is about something else, such as a gift code
        return vz::Pass::On;

    bool isWithoutPlayer = is<msg::LoginRes>(reply.body) && reply.head.status() == proto::NOCHARACTERFOUND;
    if (isWithoutPlayer) {
        if (isReconnecting_) // the player was there before: the server now runs on an older copy of its world
            restartBecause(TIPS_OFFLINE);
        else
            createRole();
        return vz::Pass::Stop;
    }
    bool isAccountRefused = is<msg::LoginRes>(reply.body) || is<msg::GameplayRes>(reply.body);
    if (isAccountRefused && !isReconnecting_)
        return vz::Pass::On; // the login screen is still open: the player can try again over this connection
    app.sockets->disconnect(SOCKET_GAME); // ends this attempt to sign in, see `onLoginFail`
    return vz::Pass::On;
}

/// The reply to `createRole`, in place of a LoginRes.
void UserModel::onGameplayRes(const msg::GameplayRes& welcome)
{
    hasCreatedRole_ = true;
    onWelcome(welcome);
}

/// Makes all dates follow the server's local time, wherever the player travels: by it days begin and modes open.
static void useServerOffset(int64_t offset, int64_t now)
{
    bool isDevicesOwn = offset == vz::offsetAt(now); // then dates keep its time zone, which knows when clocks change
    if (!isDevicesOwn)
        vz::useOffsetForAllDates(offset);
}

/// The server has accepted the account. The player's state is requested next, in four parts; see `onSnapshot`.
template<class Welcome>
void UserModel::onWelcome(const Welcome& welcome)
{
    app.vantorsdk->report(STEP_ACCOUNT, "socket LoginRes or gameplayRes");
    if (!checkClientVersion(welcome.version()))
        return;
    vz::Clock::get().setServerTime(welcome.timestamp());
    if (utcOffset_)
        useServerOffset(*utcOffset_, welcome.timestamp());
    revision_ = welcome.revision();
    snapshotCount_ = 0;
    send(msg::QueryMyselfReq());
    send(msg::QueryMyselfHeroReq());
    send(msg::QueryMyselfStageReq());
    send(msg::QueryMyselfActivityReq());
}

bool UserModel::checkClientVersion(const std::string& version)
{
    // Neither the build for an app store's review nor the desktop's counts as released.
    bool isReleased = !app.PACK_TISHEN_MODE && !app.vantorsdk->signsInByName();
    bool isChecked = isReleased && server_->number() == app.vantorsdk->opid;
    bool isSameOrNewer = app._version == version || compareVersions(app._version, version) > 0;
    if (!isChecked || isSameOrNewer)
        return true;
    restartBecause(TEXT_CLIENT_TOO_OLD);
    return false;
}

// --- the player's state

static void applySnapshot(const msg::QueryMyselfRes& snapshot)
{
    app.roleModel->syncPacket(snapshot);
}
static void applySnapshot(const msg::QueryMyselfHeroRes& snapshot)
{
    app.roleModel->syncHeroPacket(snapshot);
}
static void applySnapshot(const msg::QueryMyselfStageRes& snapshot)
{
    app.roleModel->syncStagePacket(snapshot);
}
static void applySnapshot(const msg::QueryMyselfActivityRes& snapshot)
{
    app.roleModel->syncActivityPacket(snapshot);
}

template<class Snapshot>
void UserModel::onSnapshot(const Snapshot& snapshot)
{
    applySnapshot(snapshot);
    if (state_ != State::Logining) // it was requested on its own, not to sign in
        return;
    snapshotCount_++;
    events.dispatch(LOGIN_SUCCESS, SNAPSHOTS_PROGRESS / SNAPSHOTS); // only a part has arrived: the loading bar advances
    if (snapshotCount_ == SNAPSHOTS)
        onAllSnapshots();
}

/// The player's state is loaded, at the first login or after a lost connection: the game can go on.
void UserModel::onLoginSuccess()
{
    state_ = State::Logined;
    bool hasReconnected = std::exchange(isReconnecting_, false);
    app.vantorsdk->report(STEP_LOGIN, "login success");
    vz::Storage::get().setItem("username", getUsername());
    app.waitLoading->close();
    // After a lost connection screens are still open. They now show the new state.
    app.events.dispatch(ITEM_INFO_CHANGED, {});
    app.events.dispatch(DAILY_STATS_CHANGED);
    events.dispatch(EVENT_LOGIN_SUCCESS);
    app.sockets->resendCache();
    // One of the requests that were just sent again may be a fight at a daily stage. Its reply makes the client count
    // the attempt, but the loaded state counts it already. So the stages are loaded once more after that reply.
    if (hasReconnected)
        send(msg::QueryMyselfStageReq());
    comeBtnStatus_ = true; // the login screen's button can sign in at once from now on
}

/// Tries again while the connection is being restored. Otherwise the player is told, and begins anew.
void UserModel::onLoginFail()
{
    if (!enter(State::Queried, {State::Logining}))
        return;
    if (isReconnecting_)
        return onReconnect();
    app.vantorsdk->report(STEP_LOGIN, "login fail");
    events.dispatch(EVENT_LOGIN_ERROR);
    // `createRole` also fails when the device has no room to store the new account's key.
    app.scene->openPanel(TIPS_DIALOG,
                         {.text = text(canSignInAgain() ? TIPS_LOGIN_FAILED : TEXT_STORAGE_FULL), .closed = [this] {
                              cleanFsm();
                              query();
                          }});
}

// --- models of one day

template<class Model>
static void recreate(std::shared_ptr<Model>& model)
{
    decltype(model->takeState()) state{};
    if (model)
        state = model->takeState();
    model.reset(); // the old one must stop listening before the new one begins
    model = std::make_shared<Model>(std::move(state));
}

void UserModel::lazyInitOtherModel()
{
    if (!hasModelsOfToday_)
        recreateModels();
}

void UserModel::recreateModels()
{
    hasModelsOfToday_ = true;
    recreate(app.roleModel);
    recreate(app.marqueeModel);
    recreate(app.GuildModel);
}
