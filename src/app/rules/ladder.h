#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace ladder {

/// A daily time for fights, in seconds after midnight.
struct Window
{
    int64_t start, end;
};
std::vector<Window> fightWindows();

struct Season
{
    bool isOver = false; // the next one begins on Monday
    bool isOpen = false; // players can fight now
    int64_t left = 0;    // seconds until Saturday's last window ends, or if it is over, until Monday's first one opens
    int64_t next = 0;    // at which second of its day the next window opens
};
Season seasonAt(int64_t time);
/// The state at a `second` of the day; Monday is 1, Sunday 7. The season is over from the end of Saturday's last window
/// until Monday.
Season seasonAt(const std::vector<Window>& windows, int weekday, int64_t second);

}
