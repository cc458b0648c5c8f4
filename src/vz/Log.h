#pragma once
#include <fmt/format.h>
#include <functional>
#include <string_view>

namespace vz {

/// What a line of the log is about. Tags are off unless switched on, errors always show.
void logTo(std::string_view tag, std::string_view line);
void showLogTag(std::string_view tag, bool on = true);

template<class... Values>
void logTag(std::string_view tag, fmt::format_string<Values...> format, Values&&... values)
{
    logTo(tag, fmt::format(format, std::forward<Values>(values)...));
}

template<class... Values>
void logError(fmt::format_string<Values...> format, Values&&... values)
{
    logTo("error", fmt::format(format, std::forward<Values>(values)...));
}

/// Says something once, however often it happens: a missing picture, an unknown action.
void logOnce(std::string_view line);

/// Every line goes here too: tests read what was logged.
void onLog(std::function<void(std::string_view tag, std::string_view line)> reader);
/// A second reader, for who looks on from elsewhere.
void copyLog(std::function<void(std::string_view tag, std::string_view line)> reader);

}
