#include "report.h"
#include "Fights.h"
#include "vz/Screens.h"
#include <iostream>

namespace players {

namespace {

template<class Key>
std::map<Key, int64_t> together(const std::vector<vz::Json>& stories, const char* what)
{
    std::map<Key, int64_t> all;
    for (auto& story : stories)
        if (story.contains(what)) {
            if constexpr (std::is_same_v<Key, int64_t>)
                for (auto& one : story[what])
                    all[one.template get<int64_t>()]++;
            else if (story[what].is_object())
                for (auto& [name, count] : story[what].items())
                    all[name] += count.template get<int64_t>();
            else
                for (auto& one : story[what])
                    all[one.template get<std::string>()]++;
        }
    return all;
}

std::string shorten(std::string text, size_t letters)
{
    if (text.size() > letters) {
        text.resize(letters);
        while (!text.empty() && (text.back() & 0x80)) // no half characters
            text.pop_back();
    }
    return text;
}

void tellMost(const char* title, const std::map<std::string, int64_t>& all, size_t most, size_t letters = 160)
{
    std::vector<std::pair<int64_t, std::string>> sorted;
    for (auto& [name, count] : all)
        sorted.emplace_back(-count, name);
    std::ranges::sort(sorted);
    std::cout << fmt::format("\n{}: {}\n", title, all.size());
    for (size_t i = 0; i < std::min(most, sorted.size()); i++)
        std::cout << fmt::format("{:6} {}\n", -sorted[i].first, shorten(sorted[i].second, letters));
}

/// What nobody came to, and whether anybody could have.
void tellMissing(const std::vector<vz::Json>& stories, const char* kind)
{
    auto reached = together<int64_t>(stories, kind);
    const vz::Json* all = nullptr; // as the furthest of them sees it
    int64_t highest = 0;
    for (auto& story : stories)
        if (story.contains("all") && story["days"].back()["level"].get<int64_t>() > highest) {
            highest = story["days"].back()["level"].get<int64_t>();
            all = &story["all"][kind];
        }
    if (!all)
        return;
    std::string early, closed, late;
    size_t missing = 0;
    for (auto& one : *all)
        if (!reached.contains(one["entry"].get<int64_t>())) {
            int64_t level = one["level"].get<int64_t>();
            auto name = fmt::format("{} {}", one["entry"].get<int64_t>(), one["name"].get<std::string>());
            auto why = one["why"].get<std::string>();
            if (level > highest)
                late += fmt::format("{} ({}), ", name, level);
            else if (!why.empty())
                closed += fmt::format("{} ({}), ", name, why);
            else
                early += name + ", ", missing++;
        }
    std::cout << fmt::format("\nNobody reached {} of {} {}, though he could: {}\n"
                             "  begun, or closed on the last day: {}\n  from a higher level on: {}\n",
                             missing, all->size(), kind, early, closed, late);
}

void tellTable(const std::vector<vz::Json>& stories, int64_t days)
{
    std::vector<int64_t> shown;
    for (int64_t day : {1, 3, 7, 14, 30, 60, 90})
        if (day <= days)
            shown.push_back(day);
    if (shown.empty() || shown.back() != days)
        shown.push_back(days);
    std::cout << fmt::format("{:18}", "");
    for (int64_t day : shown)
        std::cout << fmt::format("| {:42}", fmt::format("day {}: level, stage, power, heroes", day));
    std::cout << "\n";
    for (size_t i = 0; i < stories.size(); i++) {
        if (!stories[i].contains("days"))
            continue;
        std::cout << fmt::format("{:2} {:15}", i, stories[i]["who"].get<std::string>());
        for (int64_t day : shown) {
            auto& state = stories[i]["days"][static_cast<size_t>(day - 1)];
            std::cout << fmt::format("| {:3} {:>5} {:9} {:3} {:10}g {:5}d {:4}e", state["level"].get<int64_t>(),
                                     state["stage"].get<std::string>(), state["power"].get<int64_t>(),
                                     state["heroes"].get<int64_t>(), state["gold"].get<int64_t>(),
                                     state["diamonds"].get<int64_t>(), state["energy"].get<int64_t>());
        }
        std::cout << "\n";
    }
}

int64_t daysPlayed(const vz::Json& days, size_t first)
{
    int64_t played = 0;
    for (size_t day = first; day < std::min(first + DAYS_TOLD, days.size()); day++)
        played += day == 0 || days[day] != days[day - 1]; // else he was away
    return played;
}

/// How much work a day is: taps, and for how many of them something came or went.
void tellTaps(const std::vector<vz::Json>& stories)
{
    std::cout << "\nTaps a day, and for 100 deeds:\n";
    for (size_t i = 0; i < stories.size(); i++) {
        if (!stories[i].contains("days"))
            continue;
        auto& days = stories[i]["days"];
        std::cout << fmt::format("{:2} {:15}", i, stories[i]["who"].get<std::string>());
        for (size_t first = 0; first < days.size(); first += DAYS_TOLD) {
            int64_t taps = 0, deeds = 0, played = std::max<int64_t>(1, daysPlayed(days, first));
            for (size_t day = first; day < std::min(first + DAYS_TOLD, days.size()); day++) {
                bool isAway = day > 0 && days[day] == days[day - 1];
                taps += isAway ? 0 : days[day]["taps"].get<int64_t>();
                deeds += isAway ? 0 : days[day]["deeds"].get<int64_t>();
            }
            std::cout << fmt::format("| from {:2}: {:4} {:4} ", first + 1, taps / played,
                                     100 * taps / std::max<int64_t>(1, deeds));
        }
        std::cout << "\n";
    }
}

/// Which screens and controls take them, those first that take most in the end.
void tellWork(const std::vector<vz::Json>& stories)
{
    constexpr size_t MAX_SCREENS = 40, MAX_CONTROLS = 60, LETTERS = 100;
    std::map<std::string, std::vector<double>> screens, controls; // taps a day
    std::vector<int64_t> played;
    for (auto& story : stories)
        if (story.contains("tapped"))
            for (size_t part = 0; part < story["tapped"].size(); part++) {
                played.resize(std::max(played.size(), part + 1));
                played[part] += daysPlayed(story["days"], part * DAYS_TOLD);
                for (auto& [control, taps] : story["tapped"][part].items())
                    for (auto& [all, name] :
                         {std::pair(&screens, control.substr(0, control.find('/'))), std::pair(&controls, control)}) {
                        auto& sums = (*all)[name];
                        sums.resize(std::max(sums.size(), part + 1));
                        sums[part] += taps.get<double>();
                    }
            }
    auto tell = [&played](const char* title, const std::map<std::string, std::vector<double>>& all, size_t most) {
        std::vector<std::pair<double, std::string>> sorted;
        for (auto& [name, sums] : all)
            sorted.emplace_back(sums.size() == played.size() ? -sums.back() : 0, name);
        std::ranges::sort(sorted);
        sorted.resize(std::min(most, sorted.size()));
        std::cout << fmt::format("\nTaps a day by {}, {} days together:\n", title, DAYS_TOLD);
        for (auto& [_, name] : sorted) {
            auto& sums = all.at(name);
            for (size_t part = 0; part < played.size(); part++)
                std::cout << fmt::format(
                    "{:7.1f}",
                    part < sums.size() ? sums[part] / static_cast<double>(std::max<int64_t>(1, played[part])) : 0);
            std::cout << "  " << shorten(name, LETTERS) << "\n";
        }
    };
    tell("screen", screens, MAX_SCREENS);
    tell("control", controls, MAX_CONTROLS);
}

/// What he did in the last days, how often, and how many taps led to it without detours.
void tellDeeds(const std::vector<vz::Json>& stories)
{
    constexpr size_t MAXIMUM = 60;
    std::map<std::string, std::pair<double, double>> deeds; // times and taps
    double played = 0, taps = 0;
    for (auto& story : stories)
        if (story.contains("done") && !story["done"].empty()) {
            size_t last = story["done"].size() - 1;
            played += static_cast<double>(daysPlayed(story["days"], last * DAYS_TOLD));
            for (auto& [name, times] : story["done"][last].items())
                deeds[name].first += times.get<double>();
            for (auto& [name, needed] : story["needed"][last].items()) {
                deeds[name].second += needed.get<double>();
                taps += needed.get<double>();
            }
        }
    played = std::max(1., played);
    std::vector<std::pair<double, std::string>> sorted;
    for (auto& [name, both] : deeds)
        sorted.emplace_back(-both.second, name);
    std::ranges::sort(sorted);
    sorted.resize(std::min(MAXIMUM, sorted.size()));
    std::cout << fmt::format("\nTaps that the last days needed: {:.0f} a day\n   taps  deeds  for one\n",
                             taps / played);
    for (auto& [_, name] : sorted) {
        auto [times, needed] = deeds[name];
        std::cout << fmt::format("{:7.1f}{:7.1f}{:9.2f}  {}\n", needed / played, times / played, needed / times, name);
    }
}

/// Neither a level, a stage or floor, a hero, a screen nor an item, and hardly stronger.
void tellEmptyDays(const std::vector<vz::Json>& stories)
{
    constexpr double STRONGER = 1.01;
    std::cout << "\nDays that brought nothing new:";
    for (size_t i = 0; i < stories.size(); i++)
        for (size_t day = 1; stories[i].contains("days") && day < stories[i]["days"].size(); day++) {
            auto &before = stories[i]["days"][day - 1], &state = stories[i]["days"][day];
            bool isNew = state["power"].get<double>() > STRONGER * before["power"].get<double>() ||
                         std::ranges::any_of(std::array{"level", "passed", "heroes", "known"},
                                             [&](auto what) { return state[what] != before[what]; });
            if (!isNew && state != before) // else he was away
                std::cout << fmt::format(" {}/{}", i, day + 1);
        }
    std::cout << "\n";
}

}

bool report(const std::vector<vz::Json>& stories, int64_t days)
{
    tellTable(stories, days);
    for (auto who : {"free", "casual", "paying"})
        std::cout << tellFights(stories, who);
    tellTaps(stories);
    tellWork(stories);
    tellDeeds(stories);
    tellEmptyDays(stories);
    auto screens = together<std::string>(stories, "screens");
    tellMost("Screens", screens, 200);
    std::cout << "\nScreens that nobody saw as such (pop-ups too):";
    for (auto& name : vz::Screens::names())
        if (!screens.contains(name))
            std::cout << " " << name;
    std::cout << "\n";
    for (auto kind : {"functions", "stores", "tasks", "items"})
        tellMissing(stories, kind);
    std::map<std::string, int64_t> came, went;
    for (auto& [way, gold] : together<std::string>(stories, "gold"))
        (gold > 0 ? came : went)[way] = std::abs(gold);
    tellMost("Gold came by", came, 12);
    tellMost("Gold went by", went, 12);
    auto dull = together<std::string>(stories, "dull"), useful = together<std::string>(stories, "useful");
    std::erase_if(dull, [&](auto& control) { return useful.contains(control.first); }); // a page that is open already
    tellMost("Lit controls that never changed anything", dull, 60);
    tellMost("Refusals", together<std::string>(stories, "refusals"), 40);
    auto errors = together<std::string>(stories, "errors"), faults = together<std::string>(stories, "faults");
    tellMost("Errors in the log", errors, 40);
    tellMost("Faults", faults, 100, 3000);
    return errors.empty() && faults.empty();
}

}
