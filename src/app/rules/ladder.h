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
    bool isOver = false; // until Monday
    bool isOpen = false; // now
    int64_t left = 0;    // seconds until it ends, or begins
    int64_t next = 0;    // at which second of its day the next window opens
};
Season seasonAt(int64_t time);
/// `second` of the day. Monday is 1, Sunday 7.
Season seasonAt(const std::vector<Window>& windows, int weekday, int64_t second);

}
