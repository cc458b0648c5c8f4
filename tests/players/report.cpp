/*
 * Merges the JSON results of all players into tables on the standard output and decides whether
 * the run was fine. `report` calls the printers one after the other; most of them read a few keys
 * of each result and skip players without them, such as one that crashed and left only "faults".
 * Several tables work with blocks of `DAYS_TOGETHER` days, where element `part` of "tapped" or
 * "requests" belongs to the days from `part * DAYS_TOGETHER`. Errors and faults are collected
 * last, because they alone determine the returned value.
 */
#include "report.h"
#include "app/manager/constants/functions.h"
#include "app/models/home/Door.h"
#include "controls.h"
#include "evenings.h"
#include "fights.h"
#include "vz/Screens.h"
#include "vz/ranges.h"
#include <iostream>

namespace players {

namespace {

// Adds up one key over all players. An object brings its numbers and a list brings one for each
// element, so {"a": 2} and ["a", "a"] both add 2 to "a". With numbers as keys, only lists are
// expected.
template<class Key>
std::map<Key, int64_t> sumUp(const std::vector<vz::Json>& results, const char* what)
{
    std::map<Key, int64_t> all;
    for (auto& result : results)
        if (result.contains(what)) {
            if constexpr (std::is_same_v<Key, int64_t>)
                for (auto& one : result[what])
                    all[one.template get<int64_t>()]++;
            else if (result[what].is_object())
                for (auto& [name, count] : result[what].items())
                    all[name] += count.template get<int64_t>();
            else
                for (auto& one : result[what])
                    all[one.template get<std::string>()]++;
        }
    return all;
}

// `letters` counts bytes. All bytes above 127 at the cut are dropped, also those of complete
// characters: "aéé" has 5 bytes, and cut to 4 it becomes "a".
std::string shorten(std::string text, size_t letters)
{
    if (text.size() > letters) {
        text.resize(letters);
        while (!text.empty() && (text.back() & 0x80)) // doesn't cut a UTF-8 character
            text.pop_back();
    }
    return text;
}

// The title shows the number of all entries, even if fewer lines follow.
void printMost(const char* title, const std::map<std::string, int64_t>& all, size_t most, size_t letters = 160)
{
    // The counts are negated, so that the plain ascending sort puts the largest first and equal
    // counts in alphabetical order.
    std::vector<std::pair<int64_t, std::string>> sorted;
    for (auto& [name, count] : all)
        sorted.emplace_back(-count, name);
    std::ranges::sort(sorted);
    std::cout << fmt::format("\n{}: {}\n", title, all.size());
    for (size_t i = 0; i < std::min(most, sorted.size()); i++)
        std::cout << fmt::format("{:6} {}\n", -sorted[i].first, shorten(sorted[i].second, letters));
}

/// Prints what no player reached, and whether one could have.
void printMissing(const std::vector<vz::Json>& results, const char* kind)
{
    // Only the keys matter here: whatever at least one player reached is in the map.
    auto reached = sumUp<int64_t>(results, kind);
    const vz::Json* all = nullptr; // as seen by the player with the highest level
    int64_t highest = 0;
    // The level on the last day decides. If several players share the highest one, the first of
    // them is taken.
    for (auto& result : results)
        if (result.contains("catalog") && result["days"].back()["level"].get<int64_t>() > highest) {
            highest = result["days"].back()["level"].get<int64_t>();
            all = &result["catalog"][kind];
        }
    // Without any catalog there is nothing to compare with.
    if (!all)
        return;
    std::string early, closed, late;
    size_t missing = 0;
    for (auto& one : *all)
        if (!reached.contains(one["entry"].get<int64_t>())) {
            int64_t level = one["level"].get<int64_t>();
            auto name = fmt::format("{} {}", one["entry"].get<int64_t>(), one["name"].get<std::string>());
            auto why = one["why"].get<std::string>();
            // The level is tested first. If the highest player has level 40, an entry for level 55
            // goes to `late` even if it also has a reason; one for level 30 goes to `closed` with
            // a reason and to `early` without. Only `early` is counted as missing.
            if (level > highest)
                late += fmt::format("{} ({}), ", name, level);
            else if (!why.empty())
                closed += fmt::format("{} ({}), ", name, why);
            else
                early += name + ", ", missing++;
        }
    std::cout << fmt::format("\nNot reached by anybody, though possible: {} of {} {}: {}\n"
                             "  begun, or closed on the last day: {}\n  need a higher level: {}\n",
                             missing, all->size(), kind, early, closed, late);
}

// Each player with "days" needs an element for every day shown, because the rows below read them
// without checking the size.
void printProgress(const std::vector<vz::Json>& results, int64_t days)
{
    std::vector<int64_t> shown;
    for (int64_t day : {1, 3, 7, 14, 30, 60, 90})
        if (day <= days)
            shown.push_back(day);
    // The last day is always shown: 20 days give the columns 1, 3, 7, 14 and 20, while 30 is in
    // the list already.
    if (shown.empty() || shown.back() != days)
        shown.push_back(days);
    // As wide as the number and name that begin each row: 2 + 1 + 15.
    std::cout << fmt::format("{:18}", "");
    for (int64_t day : shown)
        std::cout << fmt::format("| {:42}", fmt::format("day {}: level, stage, power, heroes", day));
    std::cout << "\n";
    for (size_t i = 0; i < results.size(); i++) {
        if (!results[i].contains("days"))
            continue;
        std::cout << fmt::format("{:2} {:15}", i, results[i]["who"].get<std::string>());
        for (int64_t day : shown) {
            // Day 1 is element 0.
            auto& state = results[i]["days"][static_cast<size_t>(day - 1)];
            std::cout << fmt::format("| {:3} {:>5} {:9} {:3} {:10}g {:5}d {:4}e", state["level"].get<int64_t>(),
                                     state["stage"].get<std::string>(), state["power"].get<int64_t>(),
                                     state["heroes"].get<int64_t>(), state["gold"].get<int64_t>(),
                                     state["diamonds"].get<int64_t>(), state["energy"].get<int64_t>());
        }
        std::cout << "\n";
    }
}

// Counts the days of the block that begins at `first` on which the player's state changed. The
// states A, A, B, B from day 0 give 2, as the first day always counts. The last block may be
// shorter, and a block beyond the end gives 0.
int64_t daysPlayed(const vz::Json& days, size_t first)
{
    int64_t played = 0;
    for (size_t day = first; day < std::min(first + DAYS_TOGETHER, days.size()); day++)
        played += day == 0 || days[day] != days[day - 1]; // equal days: he didn't play
    return played;
}

/// Taps of a day, and how many of them are needed for a request that changes something.
void printTaps(const std::vector<vz::Json>& results)
{
    std::cout << "\nTaps a day, and taps for 100 requests that changed something:\n";
    for (size_t i = 0; i < results.size(); i++) {
        if (!results[i].contains("days"))
            continue;
        auto& days = results[i]["days"];
        std::cout << fmt::format("{:2} {:15}", i, results[i]["who"].get<std::string>());
        for (size_t first = 0; first < days.size(); first += DAYS_TOGETHER) {
            // At least 1, so that a block in which he never played doesn't divide by zero.
            int64_t taps = 0, requests = 0, played = std::max<int64_t>(1, daysPlayed(days, first));
            for (size_t day = first; day < std::min(first + DAYS_TOGETHER, days.size()); day++) {
                // A day away repeats the record of the day before, so its taps and requests would
                // be counted twice.
                bool isAway = day > 0 && days[day] == days[day - 1];
                taps += isAway ? 0 : days[day]["taps"].get<int64_t>();
                requests += isAway ? 0 : days[day]["requests"].get<int64_t>();
            }
            // With 300 taps and 60 requests on 3 played days this prints 100 taps a day and 500
            // for 100 requests. Whole numbers are divided, so fractions are cut off.
            std::cout << fmt::format("| from {:2}: {:4} {:4} ", first + 1, taps / played,
                                     100 * taps / std::max<int64_t>(1, requests));
        }
        std::cout << "\n";
    }
}

/// Screens and controls with the most taps in the last days.
void printTapsByScreen(const std::vector<vz::Json>& results)
{
    constexpr size_t MAX_SCREENS = 40, MAX_CONTROLS = 60, LETTERS = 100;
    std::map<std::string, std::vector<double>> screens, controls; // taps by days
    std::vector<int64_t> played;
    for (auto& result : results)
        if (result.contains("tapped"))
            for (size_t part = 0; part < result["tapped"].size(); part++) {
                // Players may have different numbers of blocks; the longest determines the number
                // of columns.
                played.resize(std::max(played.size(), part + 1));
                // Days are added up over all players, so the averages below are for one player on
                // one day that he played.
                played[part] += daysPlayed(result["days"], part * DAYS_TOGETHER);
                // Each control counts twice: in its own row and in that of its screen, the part of
                // the name before the first slash. A name without a slash is its own screen.
                for (auto& [control, taps] : result["tapped"][part].items())
                    for (auto& [all, name] :
                         {std::pair(&screens, control.substr(0, control.find('/'))), std::pair(&controls, control)}) {
                        auto& sums = (*all)[name];
                        // Grows only up to this block. A row that stays shorter than `played` thus
                        // had no taps in the later blocks.
                        sums.resize(std::max(sums.size(), part + 1));
                        sums[part] += taps.get<double>();
                    }
            }
    auto print = [&played](const char* title, const std::map<std::string, std::vector<double>>& all, size_t most) {
        std::vector<std::pair<double, std::string>> sorted;
        // Sorts by the taps of the latest block, not by the average that is printed. Names without
        // taps in it get 0 and come last.
        for (auto& [name, sums] : all)
            sorted.emplace_back(sums.size() == played.size() ? -sums.back() : 0, name);
        std::ranges::sort(sorted);
        sorted.resize(std::min(most, sorted.size()));
        std::cout << fmt::format("\nTaps a day by {}, averages of {} days:\n", title, DAYS_TOGETHER);
        for (auto& [_, name] : sorted) {
            auto& sums = all.at(name);
            // 25 taps on 10 played days print 2.5; blocks that the row doesn't have print 0.
            for (size_t part = 0; part < played.size(); part++)
                std::cout << fmt::format(
                    "{:7.1f}",
                    part < sums.size() ? sums[part] / static_cast<double>(std::max<int64_t>(1, played[part])) : 0);
            std::cout << "  " << shorten(name, LETTERS) << "\n";
        }
    };
    print("screen", screens, MAX_SCREENS);
    print("control", controls, MAX_CONTROLS);
}

/// How often the last days' requests were sent, and how many taps led to them without detours.
void printTapsByRequest(const std::vector<vz::Json>& results)
{
    constexpr size_t MAXIMUM = 60;
    std::map<std::string, std::pair<double, double>> requests; // number of requests, and of taps
    double played = 0, taps = 0;
    for (auto& result : results)
        if (result.contains("requests") && !result["requests"].empty()) {
            // The last block of this player, which can be an earlier one than that of the others.
            size_t last = result["requests"].size() - 1;
            played += static_cast<double>(daysPlayed(result["days"], last * DAYS_TOGETHER));
            for (auto& [name, times] : result["requests"][last].items())
                requests[name].first += times.get<double>();
            // Added to the same entry as the number of requests, so that both can be divided
            // below.
            for (auto& [name, needed] : result["neededTaps"][last].items()) {
                requests[name].second += needed.get<double>();
                // The total also includes requests that the table leaves out after `MAXIMUM`.
                taps += needed.get<double>();
            }
        }
    played = std::max(1., played);
    std::vector<std::pair<double, std::string>> sorted;
    // Requests that took the most taps altogether come first, not those with the most taps for
    // one.
    for (auto& [name, both] : requests)
        sorted.emplace_back(-both.second, name);
    std::ranges::sort(sorted);
    sorted.resize(std::min(MAXIMUM, sorted.size()));
    std::cout << fmt::format(
        "\nTaps a day without detours, in the last days: {:.0f}\n   taps  requests  taps for one\n", taps / played);
    for (auto& [_, name] : sorted) {
        auto [times, needed] = requests[name];
        // With 50 taps for 20 requests on 10 days the row shows 5.0 taps and 2.0 requests a day,
        // and 2.50 taps for one.
        std::cout << fmt::format("{:7.1f}{:10.1f}{:14.2f}  {}\n", needed / played, times / played, needed / times,
                                 name);
    }
}

/// The names of the modes that the player could choose in the hubs when he had this level.
std::set<std::string> modesOpenTo(const vz::Json& player, const vz::Json& level)
{
    // The level can be that of an earlier day, but the reasons in "why" come from the player's
    // single catalog. A mode that has a reason there is left out for all days.
    std::set<std::string> names;
    for (auto& function : player["catalog"]["functions"])
        for (int64_t hub : {FUNCTION_TRAIN, FUNCTION_INTER_SERVICE, FUNCTION_PVP_SELECT})
            if (vz::contains(modesOf(hub), function["entry"].get<int64_t>()) && function["level"] <= level &&
                function["why"] == "")
                names.insert(function["name"]);
    return names;
}

/// The modes whose cards nobody has tapped for a long time, though players could: then they may not see them.
std::set<std::string> neglectedModes(const std::vector<vz::Json>& results, int64_t days)
{
    // Ten players who each play 4 days while a mode is open reach this together, even within one
    // block.
    constexpr int64_t MAX_DAYS = 40; // of all players together
    std::map<std::string, int64_t> daysUntapped;
    std::set<std::string> neglected;
    for (size_t part = 0, first = 0; std::cmp_less(first, days); part++, first += DAYS_TOGETHER) {
        // Joins the names of the tapped controls of all players in this block, so a tap by one
        // player is enough for everybody.
        std::string tapped;
        for (auto& result : results) {
            if (!result.contains("tapped") || result["tapped"].size() <= part)
                continue;
            // Uses the level on the first day of the block, so a mode that opens later in the
            // block counts only from the next one.
            for (auto& mode : modesOpenTo(result, result["days"][first]["level"]))
                daysUntapped[mode] += daysPlayed(result["days"], first);
            for (auto& [control, taps] : result["tapped"][part].items())
                tapped += has(control, "SelectView") ? control : "";
        }
        // Runs after all players were added, as a tap sets the common count back to 0. A mode that
        // has once reached the limit stays in `neglected`, even if it is tapped later.
        for (auto& [mode, untapped] : daysUntapped) {
            untapped = has(tapped, "/" + mode) ? 0 : untapped;
            if (untapped >= MAX_DAYS)
                neglected.insert(mode);
        }
    }
    return neglected;
}

/// Days without a new level, stage, floor, hero, screen or item, and with hardly more power.
void printEmptyDays(const std::vector<vz::Json>& results)
{
    constexpr double STRONGER = 1.01;
    std::cout << "\nDays without anything new (player/day):";
    // Begins with the second day, because each day is compared with the one before.
    for (size_t i = 0; i < results.size(); i++)
        for (size_t day = 1; results[i].contains("days") && day < results[i]["days"].size(); day++) {
            auto &before = results[i]["days"][day - 1], &state = results[i]["days"][day];
            // Small gains in power don't count: after 1000 it must be more than 1010.
            bool isNew = state["power"].get<double>() > STRONGER * before["power"].get<double>() ||
                         std::ranges::any_of(std::array{"level", "passed", "heroes", "seen"},
                                             [&](auto what) { return state[what] != before[what]; });
            // Equal records mean that he didn't play, which is no fault of the game's content.
            if (!isNew && state != before) // else he was away
                std::cout << fmt::format(" {}/{}", i, day + 1);
        }
    std::cout << "\n";
}

}

// Returns true only if no player has an error or a fault. `main` turns false into exit status 1.
bool report(const std::vector<vz::Json>& results, int64_t days)
{
    printProgress(results, days);
    for (auto who : {"free", "casual", "paying"})
        std::cout << summarizeFights(results, who);
    printTaps(results);
    printTapsByScreen(results);
    printTapsByRequest(results);
    printEmptyDays(results);
    auto screens = sumUp<std::string>(results, "screens");
    printMost("Screens", screens, 200);
    // Uses the same map as the table above, so a screen is missing only if no player saw it.
    std::cout << "\nScreens that were never on top (also pop-ups):";
    for (auto& name : vz::Screens::names())
        if (!screens.contains(name))
            std::cout << " " << name;
    std::cout << "\n";
    for (auto kind : {"functions", "stores", "tasks", "items"})
        printMissing(results, kind);
    std::map<std::string, int64_t> earned, spent;
    // The sign is that of the sum over all players: a request that brought 500 to one and cost
    // another 200 is listed as earning 300. A sum of 0 goes to `spent`.
    for (auto& [way, gold] : sumUp<std::string>(results, "gold"))
        (gold > 0 ? earned : spent)[way] = std::abs(gold);
    printMost("Gold earned by request", earned, 12);
    printMost("Gold spent by request", spent, 12);
    // One effective tap by any player is enough to remove a control from the list below.
    auto ineffective = sumUp<std::string>(results, "ineffective"), effective = sumUp<std::string>(results, "effective");
    // Some controls have no effect only at times, such as the tab of an open page.
    std::erase_if(ineffective, [&](auto& control) { return effective.contains(control.first); });
    printMost("Enabled controls that never changed anything", ineffective, 60);
    printMost("Taps that only showed a message", sumUp<std::string>(results, "refusals"), 40);
    auto errors = sumUp<std::string>(results, "errors"), faults = sumUp<std::string>(results, "faults");
    // These faults concern all players together. They must be added before the table and the
    // result below, or they would neither be shown nor make the run fail.
    for (auto& mode : neglectedModes(results, days))
        faults["nobody taps the card of a mode that is open: " + mode]++;
    for (auto& fault : reportFirstEvenings(results))
        faults[fault]++;
    printMost("Errors in the log", errors, 40);
    // Allows far longer lines than the other tables, since a fault can contain a whole request.
    printMost("Faults", faults, 100, 3000);
    return errors.empty() && faults.empty();
}

}
