/*
 * Turns the server entries of a JSON list into sorted data for choosing a server, and keeps the
 * chosen one. `setServers` has to run before `selectServer`, which searches the list that it
 * stored. Maintenance, sorting and the marks for new servers follow each other in a fixed order,
 * because each step reads what the one before has set. The choice is written to storage under
 * `serverId`, and the next selection looks there first.
 */
#include "app/config/localized.h"
#include "app/config/texts.h"
#include "app/manager/VantorSdk.h"
#include "app/manager/constants/texts.h"
#include "app/models/UserModel.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Json.h"
#include "vz/Storage.h"
#include "vz/ranges.h"

ServerInfo ServerInfo::from(const vz::Json& entry)
{
    // Goes through a double, so ids are exact only up to 2^53.
    auto number = [&](const char* name, double fallback = 0) {
        return static_cast<int64_t>(vz::numberIn(entry, name, fallback));
    };
    ServerInfo server;
    server.server_id = number("server_id");
    // `name` wins over `server_name`, which is only the fallback.
    server.server_name = localized(vz::textIn(entry, "name", vz::textIn(entry, "server_name")));
    server.status = number("status", Normal);
    server.first_opentime = number("opentime");
    // Counts back from the device's clock: with `open_days` 2, the opening time is two days before
    // now. This replaces an `opentime` in the same entry.
    if (entry.contains("open_days")) { // the flat format
        double seconds = vz::numberIn(entry, "open_days") * static_cast<double>(vz::DAY);
        server.first_opentime = vz::Clock::get().deviceTime() - static_cast<int64_t>(seconds);
    }
    server.op_sid = number("op_sid", static_cast<double>(server.server_id)); // the operator's own id for it
    server.socket_domain = vz::textIn(entry, "socket_domain");
    server.socket_port = vz::textIn(entry, "socket_port");
    server.is_recommend = number("is_recommend") == 1;
    server.sortId = server.server_id; // `ServerDirectory` adds the offset of the server's operator
    return server;
}

// Cuts digits off the end until at most four are left: 1234567 becomes 1234, while 9999 and
// smaller ids stay as they are.
int64_t ServerInfo::opKey() const
{
    int64_t key = server_id;
    while (key > 9999)
        key /= 10;
    return key;
}

bool Maintenance::covers(int64_t server) const
{
    return all || vz::contains(servers, server);
}

/// Marks servers of the last three days as new. Without any, one is marked all the same. By the game's rules, that is
/// the last open one of the sorted list, although it is the oldest.
static void markNew(std::vector<ServerInfo>& servers)
{
    constexpr int64_t NEW_DAYS = 3;
    for (auto& server : servers) {
        // An opening time of 0 means unknown. Without this check it would be taken for a real
        // date.
        bool isKnown = server.first_opentime > 0;
        server.open_new = isKnown && app.timeUtils.getDay2(server.first_opentime) <= NEW_DAYS; // the days since then
    }
    if (std::ranges::any_of(servers, &ServerInfo::open_new))
        return;
    // Searches from the back and skips servers whose status is above `Busy`. If that leaves none,
    // no server is marked.
    auto last = std::ranges::find_if(servers.rbegin(), servers.rend(),
                                     [](auto& server) { return server.status <= ServerInfo::Busy; });
    if (last != servers.rend())
        last->open_new = true;
}

void UserModel::setServers(std::vector<ServerInfo> servers, const Maintenance& maintenance)
{
    servers_ = std::move(servers);
    // Has to come before `markNew`, whose fallback reads the status.
    for (auto& server : servers_)
        if (maintenance.covers(server.server_id))
            server.status = ServerInfo::Maintenance;
    // Recommended servers come first, then the higher `sortId`. Servers equal in both keep the
    // order in which they came.
    std::ranges::stable_sort(servers_, std::greater(),
                             [](auto& server) { return std::pair(server.is_recommend, server.sortId); });
    markNew(servers_);
}

static void markRecommended(std::vector<ServerInfo>& servers, const std::vector<int64_t>& recommended)
{
    // Only adds marks, so servers already recommended by their entry stay so. The list is not
    // sorted again.
    for (auto& server : servers)
        if (vz::contains(recommended, server.server_id))
            server.is_recommend = true;
}

void UserModel::selectServer(const std::vector<int64_t>& recommended)
{
    markRecommended(servers_, recommended);
    if (servers_.empty())
        return server_.reset();

    // Tries the stored server, then the first recommended one, then the top of the list. A stored
    // id that is no longer listed falls through to the next choice.
    auto find = [this](int64_t id) { return std::ranges::find(servers_, id, &ServerInfo::server_id); };
    auto lastServer = static_cast<int64_t>(vz::Storage::get().getNumber("serverId"));
    auto selected = find(lastServer);
    if (selected == servers_.end() && !recommended.empty())
        selected = find(recommended.front());
    setSelectServer(selected == servers_.end() ? servers_.front() : *selected);
    // Reads `server_`, so it has to follow `setSelectServer`.
    app.vantorsdk->changeServer(server_->server_id, server_->server_name, server_->op_sid);
}

void UserModel::setSelectServer(const ServerInfo& server)
{
    server_ = server;
    vz::Storage::get().setItem("serverId", std::to_string(server.server_id));
}

std::string UserModel::getDistrictString() const
{
    return text(DISTRICT_NAME, {district_});
}
