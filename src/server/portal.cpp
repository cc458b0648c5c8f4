#include "server/Server.h"
#include "server/comeback.h"
#include "server/feedback.h"
#include "server/notices.h"
#include "vz/Json.h"

namespace server {

using vz::Json;

/// This server, as it stands in the list of all servers.
static Json describe(const Server& server)
{
    constexpr int NORMAL = 1; // whether it takes players now is asked for separately
    auto& options = server.options();
    return {{"server_id", options.id},     {"name", options.name}, {"status", NORMAL},
            {"opentime", server.opened()}, {"is_recommend", "1"},  {"socket_domain", options.host},
            {"socket_port", server.port()}};
}

/// This server and those that have closed: players who come back choose among their old roles there, and clients look
/// up the servers' names in this list.
static Json allServers(const Server& server)
{
    auto servers = closedServers(server);
    servers.insert(servers.begin(), describe(server));
    return servers;
}

/// What players read before they sign in, as titled sections.
static Json welcomeNotice()
{
    return {{{"section_title", "歡迎上路"},
             {"section_content",
              "蒼穹旅團天天出發。帶上你的隊員，一路走到星海盡頭。\n見面禮的兌換碼是「晨燈」，點自己的頭像就能兌換。"}},
            {{"section_title", "路上小心"}, {"section_content", "每天午夜任務會換新。體力走著走著，自己會回來。"}}};
}

/// Which server a player should choose, whether it is in repair, and that there is a notice.
static Json recommendation(int64_t server, bool isOpen, const Json& sections)
{
    constexpr const char* NOTICE_ID = "1";
    Json data = {{"recommend", {server}}, {"maintain", Json::array()}, {"server_notice", 1}};
    if (!isOpen)
        data["maintain"].push_back(server);
    // Clients show what they get from /getNoticeList. They only store this text and its id, as the last notice that
    // they have shown.
    data["notice"] = {{"notice", sections[0]["section_content"]}, {"updated", NOTICE_ID}, {"force", 0}};
    return data;
}

/// The operations service: which servers there are, whether they take players, and what is new.
/// The address of each request is the service's address with the request's name.
vz::HttpServer::Response Server::portal(const vz::HttpServer::Request& request)
{
    auto name = request.path.substr(0, request.path.find('/', 1));
    if (name == "/issue")
        return feedback(*this, request);
    if (name == "/noticePic")
        return noticePicture(request.path.substr(name.size()), request.value("lang"));
    if (name == "/getRoles")
        return oldRoles(*this, request);
    Status shownStatus = hasSaveFailed_ ? IN_REPAIR : status; // nobody plays while nothing can be saved
    auto notice = welcomeNotice();

    Json data;
    if (name == "/getRecommendServer") {
        data = recommendation(options_.id, shownStatus == OPEN, notice);
    } else if (name == "/tishenServer") { // asked for by the build that the app stores review
        data = allServers(*this);
    } else if (name == "/server") {
        bool isDevelopmentBuild = request.value("appId").empty(); // expects the list without an object around it
        data = isDevelopmentBuild ? allServers(*this) : Json{{"list", allServers(*this)}};
    } else if (name == "/getServerStatus") {
        bool known = request.value("serverId") == std::to_string(options_.id);
        data = {{"status", static_cast<int>(known ? shownStatus : UNKNOWN)}, {"notice", ""}};
    } else if (name == "/getNoticeList") {
        data = {{"first", notice}, {"list", {{{"title", "啟程"}, {"id", 1}}}}};
    } else if (name == "/getNoticeInfo") {
        data = notice;
    } else {
        return {404};
    }
    return {200, Json{{"time", now()}, {"data", data}}.dump()};
}

}
