#pragma once
#include "server/Player.h"
#include <optional>

namespace server {

/// The operators' activities, from data/activities.tsv, which explains its format. A running server follows changes of
/// that file.
struct Activity
{
    enum Kind { Tasks, Exchange, Stall, Notice, Recharge, Flip, Eggs, Double };
    enum Place { Own, Hub, Festival, Returning }; // `ActivityPlace`; the first has a screen of its own

    /// Something to do or to give, how often, and what it brings.
    struct Row
    {
        std::string what;         // "STAGE", "pair", "all five"
        int64_t goal = 0;         // how many of it
        std::vector<Price> gives; // or the things that the player gives for it
        int64_t priceBefore = 0;  // how many of the first of these it cost before, to show a bargain
        std::string often;        // as it is written; `times` where it is a number
        int64_t times = 1;
        bool isDaily = false;
        std::vector<Price> gets;
        struct Chance
        {
            int64_t times, percent;
        };
        std::vector<Chance> chances; // of eggs: how likely each multiple of the usual prize is

        int64_t task() const; // one of `TASK_*`; 0 for what no task counts
        int64_t drop() const; // one of `MultipleDrop`, which is multiplied by `times`; 0 for everything else
    };
    struct Week
    {
        int month = 0, week = 0; // from 1; the fourth lasts to the month's end
        auto operator<=>(const Week&) const = default;
    };

    // In a card flip: the rows that give free flips every day, and those that give a pair; how many pairs lie there.
    static constexpr const char *FREE_FLIPS = "free flips", *PAIR = "pair";
    static constexpr size_t PAIRS = 4;
    // In a recharge activity: the row for those who have paid on all five days. Each other row is for one day.
    static constexpr const char* ALL_DAYS = "all five";
    // The rows of golden eggs: what a blow costs and brings, and what earns a hammer. They have no others.
    enum EggRow { BLOW, HAMMER, EGG_ROWS };

    int64_t id = 0;
    std::string name;
    Week first, last;
    Kind kind = Tasks;
    Place place = Own;
    bool isForReturned = false; // some weeks from the day on which somebody comes back
    int64_t function = 0;       // that must be open
    int64_t keeper = 0;         // the figure that is shown beside it; 0: none
    std::string about, says;    // "|" begins a new line
    std::vector<Row> rows;

    int64_t key = 0;   // of players' progress in it; one that gets its number later has another
    int64_t order = 0; // in the file
    int64_t ended = 0; // when it was taken out of it
};

/// Server seconds; the first is included, the last isn't.
struct Window
{
    int64_t from = 0, to = 0;
    bool isOpen(int64_t now) const { return from <= now && now < to; }
};
/// When the activity runs this year.
Window windowOf(const Activity& activity, int64_t now);

using Calendar = std::vector<std::shared_ptr<const Activity>>;
const Calendar& calendarOf(Server& server);

/// Reads a new version of the file and returns its faults, one a line. An entry with a fault keeps its old version.
std::vector<std::string> loadActivities(Server& server, std::string_view file);

}
