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
    /// Empty while no server is chosen.
    std::string getUsername() const;
    void setToken(const std::string& token) { token_ = token; }
    std::string getToken() const { return server_ ? token_ : ""; }
    void clearLoginInfo();

    // --- servers (login/servers.cpp)
    void setServers(std::vector<ServerInfo> servers, const Maintenance& maintenance);
    const std::vector<ServerInfo>& getServers() const { return servers_; }
    /// The one played last, or the first recommended, or the first of all. None when the list is empty.
    void selectServer(const std::vector<int64_t>& recommended);
    void setSelectServer(const ServerInfo& server);
    /// Nothing before one is chosen.
    const ServerInfo* getServerInfo() const { return server_ ? &*server_ : nullptr; }
    int64_t getServerId() const { return server_ ? server_->server_id : 0; }
    std::string getServerName() const { return server_ ? server_->server_name : ""; }
    std::string getDistrictString() const;

    // --- signing in (UserModel.cpp)
    /// Asks the chosen server where the game runs. EVENT_QUERY_SUCCESS, then `login`.
    void query();
    void login();
    void requestLogin();
    void logout();
    /// Ends what goes on, so that `query` can begin again.
    void cleanFsm();
    bool isLogin() const { return state_ == State::Logined; }
    bool isLogining() const { return state_ == State::Logining; }
    /// Set after each login, until the account or the server changes.
    bool getComeBtnStatus() const { return isClickComeGameBtn_; }
    void setComeBtnStatus(bool status) { isClickComeGameBtn_ = status; }
    /// True once for a role that this login has made.
    bool takeIsCreateRole() { return std::exchange(isCreateRole_, false); }
    const std::string& revision() const { return revision_; } // of the server's data

    /// Makes the models that last for one day of the server, unless they are there.
    void lazyInitOtherModel();

    // --- staying connected (login/connection.cpp)
    /// The server has said why it will end the connection.
    bool isKicked() const { return kickedType_ != 0; }
    /// Gives back the memory of pictures that nothing shows.
    void clearCache();

    void exchageAwardCode(const std::string& code);

private:
    enum class State { NotLogin, Querying, Queried, Logining, Logined };
    /// From one of these states to the next; false when it is in another.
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
    bool checkClientVersion(const std::string& version);
    template<class Snapshot>
    void onSnapshot(const Snapshot& snapshot);
    void onAllSnapshots();
    void onLoginSuccess();
    void onLoginFail();

    void onOffline();
    void onReconnect();
    void onRuns(const msg::ServerRunsNotify& notice);
    void beginAnew();
    void onKicked(const msg::DisconnectNotify& notice);
    void zeroUpdate(const msg::MyselfZeroNotify&);
    void onAward(const msg::GetGiftRes& gift);
    void onDevCode(const msg::DevCodeRes& answer);

    State state_ = State::NotLogin;
    std::string username_;
    std::string token_; // lives in memory only
    std::vector<ServerInfo> servers_;
    std::optional<ServerInfo> server_;
    std::string host_, port_; // of the game
    int64_t district_ = 0;
    int resCount_ = 0; // snapshots that have come
    bool isClickComeGameBtn_ = false;
    bool isCreateRole_ = false;
    bool otherModelInited_ = false;
    std::string revision_;
    int64_t run_ = 0; // of the server, in which he signed in last

    int reconnectTimes_ = 0; // attempts left
    bool isReconnecting_ = false;
    int kickedType_ = 0; // the text that tells why
    vz::Timer waitTimeHandler_;
};
