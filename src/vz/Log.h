#pragma once
#include <fmt/format.h>
#include <functional>
#include <string_view>

namespace vz {

/// Writes a line to the log under a tag. Only "error" and "info" are shown, unless `showLogTag` adds others.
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

/// Logs a line only the first time, such as a missing picture or an unknown action.
void logOnce(std::string_view line);

/// Passes every line to a function, too. Tests read the log with it.
void onLog(std::function<void(std::string_view tag, std::string_view line)> reader);
/// Adds a second such function, for remote debugging.
void forwardLog(std::function<void(std::string_view tag, std::string_view line)> reader);

}
