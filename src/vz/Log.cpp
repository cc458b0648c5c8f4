#include "vz/Log.h"
#include <cstdio>

namespace vz {

namespace {

struct Log
{
    std::set<std::string, std::less<>> shown{"error", "info"};
    std::set<std::string, std::less<>> loggedOnce;
    // Each gets every line, whether it is shown or not.
    std::function<void(std::string_view tag, std::string_view line)> testReader;     // set by `onLog`
    std::function<void(std::string_view tag, std::string_view line)> remoteDebugger; // set by `forwardLog`
};

Log& log()
{
    static Log log;
    return log;
}

}

void logTo(std::string_view tag, std::string_view line)
{
    if (log().testReader)
        log().testReader(tag, line);
    if (log().remoteDebugger)
        log().remoteDebugger(tag, line);
    if (log().shown.contains(tag)) // writing errors are ignored
        std::fputs(fmt::format("[{}] {}\n", tag, line).c_str(), stderr);
}

void showLogTag(std::string_view tag, bool on)
{
    if (on)
        log().shown.emplace(tag);
    else
        log().shown.erase(std::string(tag));
}

void logOnce(std::string_view line)
{
    if (log().loggedOnce.emplace(line).second)
        logTo("error", line);
}

void forwardLog(std::function<void(std::string_view, std::string_view)> reader)
{
    log().remoteDebugger = std::move(reader);
}

void onLog(std::function<void(std::string_view, std::string_view)> reader)
{
    log().testReader = std::move(reader);
}

}
