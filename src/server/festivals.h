#pragma once
#include "server/calendar.h"

namespace server {

/// An activity that is open to a player now.
struct Running
{
    std::shared_ptr<const Activity> activity;
    Window window;
    int64_t round; // the year, or for those who came back the day on which they did
};
/// In the order of the file.
std::vector<Running> runningFor(Player& player);
/// The one of a kind of which there is one at a time, with a screen of its own.
std::optional<Running> runningFor(Player& player, Activity::Kind kind);

/// What somebody has done for a row, how often its prize has been taken, and how often it still can be.
struct Progress
{
    int64_t done = 0, taken = 0, waiting = 0;
};
Progress progressOf(Player& player, const Running& running, size_t row);
/// Takes what waits there.
Prizes takeEarned(Player& player, const Running& running);

/// Something has been done that their tasks may count. `count` tells it.
void countActivities(Player& player, int64_t kind, int64_t times);
/// A player is here for the first time in so many days.
void greet(Player& player, int64_t daysAway);
/// Whether the town has a festival. The client asks for its icons when a day begins.
void tellFestival(Player& player);

}
