#include "vz/calendar.h"
#include "vz/Files.h"
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <unordered_map>

namespace vz {

/// A cache: the C library is slow, and a server needs the midnights of its festivals all day long.
static std::unordered_map<int, int64_t> midnights; // by date, as `Date::digits`

int64_t midnightOf(int year, int month, int day)
{
    auto [known, isNew] = midnights.try_emplace(year * 10000 + month * 100 + day);
    if (!isNew)
        return known->second;
    tm noon{};
    noon.tm_year = year - 1900;
    noon.tm_mon = month - 1;
    noon.tm_mday = day;
    noon.tm_hour = 12;
    noon.tm_isdst = -1;
    return known->second = startOfDay(mktime(&noon));
}

static constexpr const char* LOCAL_ZONE_FILE = "/etc/localtime";
static constexpr std::string_view ZONES = "/usr/share/zoneinfo/";

std::string timeZone()
{
    const char* chosen = std::getenv("TZ");
    std::string zone = chosen ? chosen : "";
    if (zone.starts_with(':'))
        zone.erase(0, 1);
    if (!zone.empty() && zone != LOCAL_ZONE_FILE)
        return zone;
    std::error_code none;
    auto file = std::filesystem::canonical(LOCAL_ZONE_FILE, none).string();
    if (auto names = file.find("zoneinfo/"); names != std::string::npos)
        return file.substr(file.find('/', names) + 1);
    std::string rule = readFile(file).value_or("UTC0"); // the file's last line is the zone's rule
    while (rule.ends_with('\n'))
        rule.pop_back();
    return rule.substr(rule.rfind('\n') + 1);
}

bool setTimeZone(const std::string& zone)
{
    bool isRule = zone.find_first_of("0123456789") != std::string::npos;
    if (!isRule && !std::filesystem::exists(std::string(ZONES) + zone))
        return false;
    setenv("TZ", zone.c_str(), 1);
    tzset();
    midnights.clear();
    return true;
}

}
