#include "server/operators.h"
#include "app/manager/constants/notices.h"
#include "server/Server.h"
#include "server/chat.h"
#include "server/feedback.h"
#include "server/timezone.h"
#include "vz/Text.h"
#include "vz/calendar.h"
#include "vz/toValidUtf8.h"
#include <fmt/format.h>

namespace server {

namespace {

/// Takes the first word off.
std::string_view takeWord(std::string_view& line)
{
    auto end = std::min(line.find(' '), line.size());
    auto first = line.substr(0, end);
    line.remove_prefix(std::min(end + 1, line.size()));
    return first;
}

std::string moveTo(Server& server, const std::string& zone)
{
    auto begins = changeTimeZone(server, zone);
    if (!begins)
        return fmt::format("this machine knows no time zone {}\n", zone);
    return fmt::format("from {} there, days begin at midnight in {}\n",
                       vz::dateText("%Y-%m-%d %H:%M", vz::localDate(*begins)), zone);
}

}

std::string runCommand(Server& server, std::string_view line)
{
    constexpr auto HELP = "say WORDS | posts | post NUMBER show|adopt|solve|reject | zone NAME\n";
    auto what = takeWord(line);
    if (what == "say" && !line.empty()) {
        announce(server, NOTICE_ENTRY_GM, {vz::toValidUtf8(line)}); // their terminal may use another encoding
        return "said\n";
    }
    if (what == "posts")
        return unreadFeedback(server);
    if (what == "zone") // without a name only tells the present one
        return moveTo(server, line.empty() ? timeZoneOf(server) : std::string(line));
    if (what != "post")
        return HELP;
    auto id = vz::toNumber(takeWord(line));
    return id && judgeFeedback(server, static_cast<int64_t>(*id), line) ? "done\n" : HELP;
}

}
