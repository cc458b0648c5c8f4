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

std::string_view takeWord(std::string_view& line)
{
    auto end = std::min(line.find(' '), line.size());
    auto first = line.substr(0, end);
    line.remove_prefix(std::min(end + 1, line.size()));
    return first;
}

/// Lets days begin at midnight in that time zone, and says from when on.
std::string setTimeZone(Server& server, const std::string& zone)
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
        announce(server, NOTICE_ENTRY_GM, {vz::toValidUtf8(line)}); // the operator's terminal may use another encoding
        return "said\n";
    }
    if (what == "posts")
        return unreadFeedback(server);
    if (what == "zone") // without a name the time zone stays, and the answer tells which it is
        return setTimeZone(server, line.empty() ? timeZoneOf(server) : std::string(line));
    if (what == "post") {
        auto number = vz::toNumber(takeWord(line));
        auto verdict = line; // the rest of the line
        if (number && judgeFeedback(server, static_cast<int64_t>(*number), verdict))
            return "done\n";
    }
    return HELP;
}

}
