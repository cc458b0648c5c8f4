#include "app/models/login/ServerDirectory.h"
#include "app/manager/App.h"
#include "app/manager/VantorSdk.h"
#include "app/manager/service.h"
#include "app/models/UserModel.h"
#include "vz/Clock.h"
#include "vz/Http.h"
#include "vz/Json.h"
#include "vz/Log.h"

namespace {

enum Step { STEP_SERVERS = 9, STEP_STATUS = 14 };

/// The name of this edition for the service.
constexpr const char* APP_DOMAIN = "xingmang";
constexpr const char* COLUMNS = "all";

/// Reads a list of ids, which may be numbers or texts.
std::vector<int64_t> ids(const vz::Json& list)
{
    std::vector<int64_t> all;
    if (list.is_array())
        for (auto& id : list) {
            vz::Json record{{"id", id}}; // `numberIn` reads both kinds, but only from a record
            all.push_back(static_cast<int64_t>(vz::numberIn(record, "id")));
        }
    return all;
}

/// What the player can tell support about a failed request: 4 for one that has ended, and the HTTP status.
std::string errorCode(const vz::HttpResponse& answer)
{
    return fmt::format("4|{}", answer.status);
}

/// The service sends the list in one of three formats: in pages, flat with the days that each server is open, or bare.
const vz::Json& listIn(const vz::Json& data)
{
    return data.is_array() ? data : vz::partOf(data, "list");
}

/// The build for an app store's review has a server list of its own.
bool isForReview()
{
    return app.PACK_TISHEN_MODE;
}

/// Removes the servers of operators that aren't offered. Each other operator has an offset for the numbers by which
/// servers are sorted, so that its servers stand together.
void keepOffered(std::vector<ServerInfo>& servers)
{
    auto& offered = app.adjustConfig;
    if (offered.empty() || isForReview())
        return;
    auto operatorOf = [&](const ServerInfo& server) {
        return std::ranges::find(offered, server.opKey(), &App::ServerPage::opid);
    };
    std::erase_if(servers, [&](auto& server) { return operatorOf(server) == offered.end(); });
    for (auto& server : servers)
        server.sortId += operatorOf(server)->sortOff;
}

/// The request for the server list. It names the game (`gameId`), its operator (`opId`), the operator's channel
/// (`gameOpId`) and the edition (`appId`). Which of them the service needs depends on whether this build is for an app
/// store's review, for development, or for players.
vz::Http::Request listRequest()
{
    auto& sdk = *app.vantorsdk;
    if (isForReview())
        return {.address = fmt::format("{}id={}", getGMURL("tishenServer"), sdk.opid)};
    vz::Http::Request request{.address = getGMURL("server"), .method = "POST"};
    if (sdk.isDevPlatform) {
        request.body = fmt::format("gameId={}&opId={}&gameOpId={}", sdk.gameid, sdk.opid, sdk.gameOpid);
        return request;
    }
    request.body =
        fmt::format("gameId={}&opId={}&appId={}.{}&columns={}", sdk.gameid, sdk.opid, sdk.gameid, APP_DOMAIN, COLUMNS);
    bool isOneOperator = app.adjustConfig.size() <= 1;
    if (isOneOperator) // otherwise the list must have the servers of all operators
        request.body += fmt::format("&gameOpId={}", sdk.gameOpid);
    return request;
}

}

void ServerDirectory::post(const char* key, const std::string& form, std::function<void(const vz::HttpResponse&)> done)
{
    vz::Http::get().send({.address = getGMURL(key), .method = "POST", .body = form}, ownerRef(), std::move(done));
}

void ServerDirectory::getRecommendServer(std::function<void()> done)
{
    auto& sdk = *app.vantorsdk;
    if (isForReview() || sdk.isDevPlatform)
        return done();
    auto channel = vz::urlEncode(sdk.apiGameOpId); // for recommendations, the channel has an id of its own
    post("getRecommendServer", fmt::format("gameOpId={}&opId={}", channel, sdk.opid),
         [this, done](const vz::HttpResponse& answer) {
             if (answer.succeeded()) {
                 auto data = vz::partOf(vz::readJson(answer.body), "data");
                 recommended_ = ids(vz::partOf(data, "recommend"));
                 auto& maintain = vz::partOf(data, "maintain");
                 maintenance_ = {maintain == "all", ids(maintain)}; // the service sends "all" or a list of servers
                 hasNotice_ = vz::numberIn(data, "server_notice") == 1;
                 auto& notice = vz::partOf(data, "notice");
                 notice_ = vz::textIn(notice, "notice");
                 noticeId_ = vz::textIn(notice, "updated", "0");
             } else {
                 vz::logError("no recommended servers: {} {}", errorCode(answer), answer.error);
             }
             done();
         });
}

void ServerDirectory::getServerList(std::function<void(const std::string& error)> done)
{
    vz::Http::get().send(listRequest(), ownerRef(), [this, done](const vz::HttpResponse& answer) {
        if (!answer.succeeded()) {
            vz::logError("no server list: {} {}", errorCode(answer), answer.error);
            return done(errorCode(answer));
        }
        auto reply = vz::readJson(answer.body);
        auto& list = listIn(vz::partOf(reply, "data"));
        if (!list.is_array()) {
            vz::logError("a server list without servers");
            return done("nil"); // players report this code
        }
        if (auto time = vz::numberIn(reply, "time"); time > 0)
            vz::Clock::get().setServerTime(static_cast<int64_t>(time));
        std::vector<ServerInfo> servers;
        for (auto& entry : list)
            servers.push_back(ServerInfo::from(entry));
        keepOffered(servers);
        app.vantorsdk->report(STEP_SERVERS);
        app.userModel->setServers(std::move(servers), maintenance_);
        app.userModel->selectServer(recommended_);
        done("");
    });
}

void ServerDirectory::getServerStatus(std::function<void(int status, const std::string& notice)> done)
{
    if (app.vantorsdk->isDevPlatform)
        return done(Open, "");
    post("getServerStatus", fmt::format("serverId={}", app.userModel->getServerId()),
         [done](const vz::HttpResponse& answer) {
             auto data = answer.succeeded() ? vz::partOf(vz::readJson(answer.body), "data") : vz::Json();
             if (!data.contains("status"))
                 return done(Open, ""); // signing in will show whether it is
             auto status = static_cast<int>(vz::numberIn(data, "status"));
             app.vantorsdk->report(STEP_STATUS, fmt::format("enter server status={}", status));
             done(status, vz::textIn(data, "notice"));
         });
}
