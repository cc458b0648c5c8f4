#pragma once
#include "server/calendar.h"

namespace server {

/// An activity that is open to a player now.
struct Running
{
    std::shared_ptr<const Activity> activity;
    Window window;
    int64_t round; // the year; for activities of returning players the day on which this one came back
};
/// All that are open to the player, in the order of the file.
std::vector<Running> runningFor(Player& player);
/// The open one of a kind that has a screen of its own; there is at most one.
std::optional<Running> runningFor(Player& player, Activity::Kind kind);

/// A player's progress in one row: what has been done, how often the prize was claimed, and how often it can be claimed
/// now.
struct Progress
{
    int64_t done = 0, taken = 0, waiting = 0;
};
Progress progressOf(Player& player, const Running& running, size_t row);
/// Claims all prizes that wait there.
Prizes takeEarned(Player& player, const Running& running);

/// Counts an action for the tasks of activities. `amount` is how often the player has done it or, for a payment, how
/// much he has paid. `count` calls it.
void countActivities(Player& player, int64_t kind, int64_t amount);
/// Begins the activities for returning players, if the player was away for a month.
void startReturnOffers(Player& player, int64_t daysAway);
/// Shows or hides the festival in the player's town.
void notifyFestival(Player& player);

}
