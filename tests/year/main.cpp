#include "Session.h"
#include "app/config/Configs.h"
#include "app/config/tables.h"
#include "app/rules/engine.h"
#include "updates.h"
#include "vz/Files.h"
#include "vz/Log.h"
#include "vz/calendar.h"
#include <csignal>
#include <filesystem>
#include <fmt/ranges.h>
#include <fstream>
#include <iostream>
#include <sys/wait.h>
#include <unistd.h>

/// A world that lives through a year: its server runs only while somebody plays, is killed now and then, gets new
/// tables twice, its copy back and another time zone once, and has a clock that is wrong twice. What its players had
/// been told must hold, and everybody is paid once for what he has earned:
///     year [--days 365] [--seed 1]
/// A run repeats exactly from its seed. Faults are told with the day on which they were found; TELL=1 tells every day.

namespace year {

namespace {

constexpr unsigned PATIENCE = 120; // real seconds for one day: more is a hang
constexpr const char* ZONES[] = {"UTC", "Asia/Taipei", "Europe/Berlin", "America/New_York"};

/// That of the machine, or the one to which the world moves.
std::string zoneOf(uint64_t seed, bool hasMoved)
{
    return ZONES[(seed + hasMoved) % std::size(ZONES)];
}

/// What happens to the world besides its players, by the part of the year that has passed.
struct Events
{
    int64_t ahead, behind, firstUpdate, copyBack, secondUpdate, newZone;
    explicit Events(int64_t days)
        : ahead(days * 2 / 10), behind(days * 6 / 10), firstUpdate(days * 3 / 10), copyBack(days / 2),
          secondUpdate(days * 7 / 10), newZone(days * 8 / 10)
    {}
};

class World
{
public:
    World(int64_t days, uint64_t seed)
        : days_(days), events_(days), random_(seed), seed_(seed), save_(fmt::format("/dev/shm/year-{}", getpid())),
          tables_(vz::programFolder() + "/data")
    {
        first_ = vz::startOfDay(JANUARY + random_.between(0, 364) * vz::DAY);
    }
    ~World()
    {
        for (auto& file : server::WorldFile::files(save_))
            std::filesystem::remove(file);
        std::filesystem::remove_all(save_ + "-tables");
    }

    int live()
    {
        std::vector<int64_t> ages{0, events_.firstUpdate, events_.secondUpdate, days_};
        for (size_t i = 0; i + 1 < ages.size(); i++) {
            if (i > 0)
                tables_ = newTables(save_ + "-tables", i > 1, seed_);
            int status = inProcess([&] {
                readTables();
                for (int64_t day = ages[i]; day < ages[i + 1]; day++)
                    live(day);
            });
            if (status != 0)
                tell(fmt::format("days {} to {}", ages[i], ages[i + 1] - 1), "lost");
        }
        compareCosts();
        std::cout << fmt::format("{} days of seed {}: {} requests, {} accepted; {} KB; {} faults\n", days_, seed_,
                                 notes_.requests, notes_.accepted, notes_.size / 1024, notes_.told);
        if (std::getenv("TELL")) {
            std::cout << fmt::format("modes {}\nletters {}\n", notes_.modes, notes_.letters);
            for (auto& [name, life] : notes_.lives)
                for (auto& [measure, own] : life.standings)
                    if (own.value)
                        std::cout << fmt::format("{} {} {}\n", name, measure, own.value);
        }
        return notes_.told > 0;
    }

private:
    static constexpr int64_t JANUARY = 1767225600; // 2026

    /// Nobody keeps tables that an update has changed. What happens there is known here afterwards.
    int inProcess(const std::function<void()>& work)
    {
        auto answer = fmt::format("{}-notes-{}", save_, getpid());
        std::cout.flush();
        pid_t child = fork();
        if (child == 0) {
            work();
            std::cout.flush();
            std::ofstream(answer, std::ios::binary) << write(notes_);
            std::_Exit(0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        if (auto bytes = vz::readFile(answer); bytes && status == 0)
            notes_ = readNotes(*bytes);
        std::filesystem::remove(answer);
        return status;
    }

    /// Once, as every server that starts would read them again.
    void readTables()
    {
        vz::showLogTag("error", false);
        vz::onLog([this](auto tag, auto line) {
            if (tag == "error")
                tell("new tables", std::string(line));
        });
        tableFiles().open(tables_);
        for (auto& name : Table::names())
            tableFiles().table(*Table::form(name));
        battleResources();
    }

    void live(int64_t day)
    {
        random_.seed(seed_ * 1000 + static_cast<uint64_t>(day));
        if (day == events_.copyBack && !notes_.copied.empty()) {
            std::filesystem::copy_file(save_ + ".copy", save_, std::filesystem::copy_options::overwrite_existing);
            auto copied = notes_.copied;
            auto now = std::exchange(notes_, readNotes(copied));
            notes_.copied = copied;
            notes_.told = now.told;
        }
        auto plan = planOf(day);
        if (plan.visitors.empty())
            return;
        play(plan);
        if (!plan.newZone.empty())
            vz::setTimeZone(plan.newZone); // of the machine, too
        if (bool comesBack = random_.between(1, 4) == 1; comesBack && day != events_.ahead && day != events_.behind) {
            plan.start += plan.seconds + 2 * vz::HOUR;
            plan.isKilled = false;
            plan.seed++;
            play(plan);
        }
    }

    /// anna comes each day, ben pays and misses some, carl comes on Saturdays, dora is away for a month, emil is new
    /// when half of the time has passed.
    std::vector<std::string> visitorsOn(int64_t day, int64_t midnight)
    {
        constexpr int SATURDAY = 6;
        std::vector<std::string> visitors;
        auto come = [&](const char* name, bool comes) {
            if (comes)
                visitors.emplace_back(name);
        };
        bool isClosed = day % 50 > 46; // nobody is there at all
        come("anna", !isClosed);
        come("ben", !isClosed && random_.between(1, 10) > 3);
        come("carl", vz::localDate(midnight).week == SATURDAY);
        come("dora", !isClosed && (day < days_ * 4 / 10 || day > days_ * 4 / 10 + 30));
        come("emil", day > days_ / 2 && random_.between(1, 3) == 1);
        return visitors;
    }

    Plan planOf(int64_t day)
    {
        constexpr int64_t FIRST_ACTS = 400, ACTS = 100;
        int64_t midnight = vz::startOfDay(first_ + day * vz::DAY + vz::DAY / 2);
        Plan plan{.save = save_, .day = day};
        plan.start = midnight + random_.between(6 * vz::HOUR, vz::DAY - vz::HOUR / 2);
        if (day == events_.ahead)
            plan.start += random_.between(2, 20) * vz::DAY;
        if (day == events_.behind)
            plan.start = random_.between(0, 1) ? random_.between(0, vz::DAY) : plan.start - vz::DAY;
        plan.isClockAhead = day == events_.ahead;
        if (day >= events_.newZone)
            plan.newZone = zoneOf(seed_, true);
        plan.seconds = random_.between(5, 60) * vz::MINUTE;
        plan.acts = day < 3 ? FIRST_ACTS : ACTS;
        plan.visitors = visitorsOn(day, midnight);
        plan.isKilled = random_.between(1, 8) == 1;
        plan.seed = static_cast<uint64_t>(random_.between(0, INT64_MAX));
        return plan;
    }

    /// In a process of its own, which is how a server starts, and how it ends when it is killed.
    void play(const Plan& plan)
    {
        auto when = fmt::format("day {}, {}", plan.day, vz::dateText("%Y-%m-%d %H:%M", vz::localDate(plan.start)));
        notes_.faults.clear();
        int status = inProcess([&] {
            alarm(PATIENCE);
            try {
                Session(plan, notes_).run();
            } catch (const std::exception& error) {
                notes_.faults.push_back(fmt::format("it ends: {}", error.what()));
            }
        });
        if (status != 0)
            tell(when, WIFSIGNALED(status) && WTERMSIG(status) == SIGALRM ? "it hangs" : "it crashes");
        for (auto& fault : notes_.faults)
            tell(when, fault);
        notes_.size = static_cast<int64_t>(std::filesystem::file_size(save_));
        constexpr int64_t MONTH = 30, SOME = 10;
        if (plan.day >= MONTH && plan.day < MONTH + SOME)
            add(notes_.month);
        if (plan.day >= days_ - SOME)
            add(notes_.end);
        if (std::getenv("TELL"))
            std::cout << fmt::format("{}{}: {}; start {:.0f} ms, step {:.0f} ms at most, {} KB, {} of {} accepted\n",
                                     when, plan.isKilled ? ", killed" : "", fmt::join(plan.visitors, " "),
                                     notes_.last.starting * 1e3, notes_.longest * 1e3, notes_.size / 1024,
                                     notes_.accepted, notes_.requests);
    }

    void add(Cost& days)
    {
        auto& last = notes_.last;
        days = {days.starts + last.starts, days.requests + last.requests, notes_.size, days.starting + last.starting,
                days.working + last.working};
    }

    /// A world that has grown old is still a quick one.
    void compareCosts()
    {
        constexpr double MAXIMUM = 3; // times as much as after a month
        auto &month = notes_.month, &end = notes_.end;
        if (days_ < 100 || !month.starts || !end.starts)
            return;
        auto compare = [&](const char* what, double before, double now) {
            if (now > before * MAXIMUM)
                tell("the last days", fmt::format("{} is {:.1f} and was {:.1f} after a month", what, now, before));
        };
        auto part = [](double sum, int64_t count) { return sum * 1e3 / static_cast<double>(count); };
        compare("the file's size in KB", static_cast<double>(month.size) / 1024, static_cast<double>(end.size) / 1024);
        compare("a start in ms", part(month.starting, month.starts), part(end.starting, end.starts));
        compare("a request in ms", part(month.working, month.requests), part(end.working, end.requests));
    }

    void tell(const std::string& when, const std::string& fault)
    {
        notes_.told++;
        std::cout << fmt::format("{}: {}\n", when, fault);
    }

    int64_t days_, first_ = 0;
    Events events_;
    vz::Random random_;
    uint64_t seed_;
    std::string save_, tables_;
    Notes notes_;
};

}

}

int main(int count, char** arguments)
{
    int64_t days = 365, seed = 1;
    for (int i = 1; i + 1 < count; i += 2)
        (std::string_view(arguments[i]) == "--days" ? days : seed) = std::atoll(arguments[i + 1]);
    if (count % 2 == 0 || days <= 0) {
        std::cerr << "year [--days 365] [--seed 1]\n";
        return 2;
    }
    vz::setTimeZone(year::zoneOf(static_cast<uint64_t>(seed), false));
    return year::World(days, static_cast<uint64_t>(seed)).live();
}
