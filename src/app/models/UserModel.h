#pragma once
#include "app/manager/events/login.h"
#include "app/models/ModelBase.h"
#include "app/models/login/ServerInfo.h"
#include "message/dev.pb.h"
#include "message/login.pb.h"
#include "message/player.pb.h"
#include "message/runs.pb.h"

/// The account, its server, and signing in: `app.userModel`. It asks where the server runs, signs in there and loads
/// the player's state, and does so again by itself after a lost connection.
class UserModel : public ModelBase
{
public:
    UserModel();

    vz::Events events; // events/login.h

    // --- account
    void setUsername(const std::string& name);
    /// The name for signing in: the chosen one, or that of the last time. Empty while no server is chosen, because
    /// accounts belong to a server.
    std::string getUsername() const;
    void setToken(const std::string& token) { token_ = token; }
    std::string getToken() const { return server_ ? token_ : ""; }
    void clearLoginInfo();

    // --- servers (login/servers.cpp)
    void setServers(std::vector<ServerInfo> servers, const Maintenance& maintenance);
    const std::vector<ServerInfo>& getServers() const { return servers_; }
    /// Selects the server played last, or the first recommended, or the first of all; none when the list is empty.
    void selectServer(const std::vector<int64_t>& recommended);
    void setSelectServer(const ServerInfo& server);
    /// Null until one is chosen.
    const ServerInfo* getServerInfo() const { return server_ ? &*server_ : nullptr; }
    int64_t getServerId() const { return server_ ? server_->server_id : 0; }
    std::string getServerName() const { return server_ ? server_->server_name : ""; }
    std::string getDistrictString() const;

    // --- signing in (UserModel.cpp)
    /// Asks the chosen server for the game's address. After EVENT_QUERY_SUCCESS call `login`.
    void query();
    void login();
    void requestLogin();
    void logout();
    /// Cancels signing in, so that `query` can start again.
    void cleanFsm();
    bool isLogin() const { return state_ == State::Logined; }
    bool isLogining() const { return state_ == State::Logining; }
    /// False while the connection is lost, also between attempts to reconnect.
    bool isOnline() const { return isLogin() || isLogining(); }
    /// Set after each login, until the account or the server changes.
    bool getComeBtnStatus() const { return comeBtnStatus_; }
    void setComeBtnStatus(bool status) { comeBtnStatus_ = status; }
    /// Whether this login has created the player; true only once.
    bool takeHasCreatedRole() { return std::exchange(hasCreatedRole_, false); }
    const std::string& revision() const { return revision_; } // of the server's data

    /// Creates the models that live for one day, unless today's exist.
    void lazyInitOtherModel();

    // --- staying connected (login/connection.cpp)
    /// Whether the server has announced that it will end the connection.
    bool isKicked() const { return kickedType_ != 0; }
    /// Frees the memory of pictures that aren't shown.
    void clearCache();

    void exchageAwardCode(const std::string& code);

private:
    enum class State { NotLogin, Querying, Queried, Logining, Logined };
    /// Changes the state if it is one of `from`; false otherwise.
    bool enter(State next, std::initializer_list<State> from);

    void onSocketConnected(const SocketId& socket);
    void onSocketConnectFailure(const SocketId& socket);
    void onSocketClosed(const SocketId& socket);

    void onQuerySuccess(const msg::QuerySrvInfoRes& info);
    void onQueryFail();
    msg::LoginInfo loginInfo() const;
    void createRole();
    vz::Pass onRefused(const Reply& reply);
    template<class Welcome>
    void onWelcome(const Welcome& welcome);
    void onLoginRes(const msg::LoginRes& welcome) { onWelcome(welcome); }
    void onGameplayRes(const msg::GameplayRes& welcome);
    /// False, after a message to the player, when this client is too old for the server.
    bool checkClientVersion(const std::string& version);
    template<class Snapshot>
    void onSnapshot(const Snapshot& snapshot);
    void onAllSnapshots();
    void onLoginSuccess();
    void onLoginFail();
    /// Replaces the models of the role, the marquee and the guild by new ones with the same state.
    void recreateModels();

    void onOffline();
    void onReconnect();
    void onServerRunsNotify(const msg::ServerRunsNotify& notice);
    void restartBecause(int64_t reason);
    void onDisconnectNotify(const msg::DisconnectNotify& notice);
    void zeroUpdate(const msg::MyselfZeroNotify&);
    void onGetGiftRes(const msg::GetGiftRes& gift);
    void onDevCodeRes(const msg::DevCodeRes& answer);

    State state_ = State::NotLogin;
    std::string username_;
    std::string token_; // never stored on the device
    std::vector<ServerInfo> servers_;
    std::optional<ServerInfo> server_;
    std::string host_, port_; // of the game
    int64_t district_ = 0;
    int snapshotCount_ = 0; // snapshots received so far
    bool comeBtnStatus_ = false;
    bool hasCreatedRole_ = false;
    bool hasModelsOfToday_ = false;
    std::string revision_;
    std::optional<int64_t> utcOffset_; // of the server
    int64_t runAtLogin_ = 0;           // when the server had been started that answered the last login; 0: unknown

    int reconnectsLeft_ = 0; // attempts left
    bool isReconnecting_ = false;
    int kickedType_ = 0; // the text that says why; 0: not kicked
    vz::Timer waitTimer_;
};
