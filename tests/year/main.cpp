#include "ServerRun.h"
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

/// Simulates a year of a server that runs only while somebody plays. It is killed now and then, gets updated tables
/// twice, is restored from its backup copy once, changes its time zone once, and has a wrong clock twice. Nothing that
/// was confirmed may get lost, and every prize must be paid exactly once:
///     year [--days 365] [--seed 1]
/// A run repeats exactly from its seed. Each fault is printed with its day. VERBOSE=1 in the environment prints every
/// day.

namespace year {

namespace {

constexpr unsigned TIMEOUT = 120; // real seconds for a day; longer is a hang
constexpr const char* TIME_ZONES[] = {"UTC", "Asia/Taipei", "Europe/Berlin", "America/New_York"};

/// The time zone at the start, and the one after the change.
std::string timeZoneFor(uint64_t seed, bool isChanged)
{
    return TIME_ZONES[(seed + isChanged) % std::size(TIME_ZONES)];
}

/// The days on which something special happens.
struct SpecialDays
{
    int64_t clockAhead, clockBehind, firstUpdate, restore, secondUpdate, newTimeZone;
    explicit SpecialDays(int64_t days)
        : clockAhead(days * 2 / 10), clockBehind(days * 6 / 10), firstUpdate(days * 3 / 10), restore(days / 2),
          secondUpdate(days * 7 / 10), newTimeZone(days * 8 / 10)
    {}
};

class Simulation
{
public:
    Simulation(int64_t days, uint64_t seed)
        : days_(days), specialDays_(days), random_(seed), seed_(seed), save_(fmt::format("/dev/shm/year-{}", getpid())),
          tables_(vz::programFolder() + "/data")
    {
        first_ = vz::startOfDay(JANUARY_2026 + random_.between(0, 364) * vz::DAY);
    }
    ~Simulation()
    {
        for (auto& file : server::WorldFile::files(save_))
            std::filesystem::remove(file);
        std::filesystem::remove_all(save_ + "-tables");
    }

    int run()
    {
        std::vector<int64_t> periods{0, specialDays_.firstUpdate, specialDays_.secondUpdate, days_};
        for (size_t i = 0; i + 1 < periods.size(); i++) {
            if (i > 0)
                tables_ = writeUpdatedTables(save_ + "-tables", i > 1, seed_);
            int status = inChildProcess([&] {
                readTables();
                for (int64_t day = periods[i]; day < periods[i + 1] && !records_.areLost; day++)
                    runDay(day);
            });
            if (status != 0)
                report(fmt::format("days {} to {}", periods[i], periods[i + 1] - 1), "the process crashed");
        }
        compareCosts();
        std::cout << fmt::format("{} days, seed {}: {} requests, {} accepted; {} KB; {} faults\n", days_, seed_,
                                 records_.requests, records_.accepted, records_.size / 1024, records_.faultCount);
        if (std::getenv("VERBOSE")) {
            std::cout << fmt::format("accepted requests by feature: {}\nmails by template: {}\n",
                                     records_.acceptedByFeature, records_.mailsByTemplate);
            for (auto& [name, record] : records_.players)
                for (auto& [measure, own] : record.scores)
                    if (own.value)
                        std::cout << fmt::format("{} {} {}\n", name, measure, own.value);
        }
        return records_.faultCount > 0;
    }

private:
    static constexpr int64_t JANUARY_2026 = 1767225600;

    /// Runs the work in a child process, because tables stay loaded until a process ends. Afterwards this process has
    /// the child's records.
    int inChildProcess(const std::function<void()>& work)
    {
        auto file = fmt::format("{}-records-{}", save_, getpid());
        std::cout.flush();
        pid_t child = fork();
        if (child == 0) {
            work();
            std::cout.flush();
            std::ofstream(file, std::ios::binary) << write(records_);
            std::_Exit(0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        if (auto bytes = vz::readFile(file); bytes && status == 0)
            records_ = readRecords(*bytes);
        std::filesystem::remove(file);
        return status;
    }

    /// Loads all tables once, before the processes of the servers are forked.
    void readTables()
    {
        vz::showLogTag("error", false);
        vz::onLog([this](auto tag, auto line) {
            if (tag == "error")
                report("updated tables", std::string(line));
        });
        tableFiles().open(tables_);
        for (auto& name : Table::names())
            tableFiles().table(*Table::form(name));
        battleResources();
    }

    void runDay(int64_t day)
    {
        random_.seed(seed_ * 1000 + static_cast<uint64_t>(day));
        if (day == specialDays_.restore && !records_.atBackup.empty()) {
            std::filesystem::copy_file(save_ + ".copy", save_, std::filesystem::copy_options::overwrite_existing);
            auto atBackup = records_.atBackup;
            auto now = std::exchange(records_, readRecords(atBackup));
            records_.atBackup = atBackup;
            records_.faultCount = now.faultCount;
        }
        auto plan = planOf(day);
        if (plan.players.empty())
            return;
        runServer(plan);
        if (!plan.newTimeZone.empty())
            vz::setTimeZone(plan.newTimeZone); // the machine's, too
        if (bool comesBack = random_.between(1, 4) == 1;
            comesBack && !records_.areLost && day != specialDays_.clockAhead && day != specialDays_.clockBehind) {
            plan.start += plan.seconds + 2 * vz::HOUR;
            plan.isKilled = false;
            plan.seed++;
            runServer(plan);
        }
    }

    /// anna plays daily; ben pays and misses some days; carl plays on Saturdays; dora is away for a month; emil begins
    /// in the middle of the year.
    std::vector<std::string> playersOn(int64_t day, int64_t midnight)
    {
        constexpr int SATURDAY = 6;
        std::vector<std::string> players;
        auto come = [&](const char* name, bool comes) {
            if (comes)
                players.emplace_back(name);
        };
        bool isClosed = day % 50 > 46; // nobody but carl plays
        come("anna", !isClosed);
        come("ben", !isClosed && random_.between(1, 10) > 3);
        come("carl", vz::localDate(midnight).week == SATURDAY);
        come("dora", !isClosed && (day < days_ * 4 / 10 || day > days_ * 4 / 10 + 30));
        come("emil", day > days_ / 2 && random_.between(1, 3) == 1);
        return players;
    }

    Plan planOf(int64_t day)
    {
        constexpr int64_t FIRST_REQUESTS = 400, REQUESTS = 100;
        int64_t midnight = vz::startOfDay(first_ + day * vz::DAY + vz::DAY / 2);
        Plan plan{.save = save_, .day = day};
        plan.start = midnight + random_.between(6 * vz::HOUR, vz::DAY - vz::HOUR / 2);
        if (day == specialDays_.clockAhead)
            plan.start += random_.between(2, 20) * vz::DAY;
        if (day == specialDays_.clockBehind)
            plan.start = random_.between(0, 1) ? random_.between(0, vz::DAY) : plan.start - vz::DAY;
        plan.isClockAhead = day == specialDays_.clockAhead;
        if (day >= specialDays_.newTimeZone)
            plan.newTimeZone = timeZoneFor(seed_, true);
        plan.seconds = random_.between(5, 60) * vz::MINUTE;
        plan.requestsEach = day < 3 ? FIRST_REQUESTS : REQUESTS;
        plan.players = playersOn(day, midnight);
        plan.isKilled = random_.between(1, 8) == 1;
        plan.seed = static_cast<uint64_t>(random_.between(0, INT64_MAX));
        return plan;
    }

    /// Runs the server in its own process, so that it starts afresh and can be killed.
    void runServer(const Plan& plan)
    {
        auto when = fmt::format("day {}, {}", plan.day, vz::dateText("%Y-%m-%d %H:%M", vz::localDate(plan.start)));
        records_.faults.clear();
        int status = inChildProcess([&] {
            alarm(TIMEOUT);
            try {
                ServerRun(plan, records_).run();
            } catch (const std::exception& error) {
                records_.faults.push_back(fmt::format("ended by an exception: {}", error.what()));
            }
        });
        if (status != 0) {
            bool hangs = WIFSIGNALED(status) && WTERMSIG(status) == SIGALRM;
            report(when, fmt::format("the server {}; the simulation ends here", hangs ? "hangs" : "crashes"));
            records_.areLost = true;
        }
        for (auto& fault : records_.faults)
            report(when, fault);
        records_.size = static_cast<int64_t>(std::filesystem::file_size(save_));
        constexpr int64_t MONTH = 30, DAYS = 10;
        if (plan.day >= MONTH && plan.day < MONTH + DAYS)
            addLastRun(records_.month);
        if (plan.day >= days_ - DAYS)
            addLastRun(records_.end);
        if (std::getenv("VERBOSE"))
            std::cout << fmt::format("{}{}: {}; start {:.0f} ms, step {:.0f} ms at most, {} KB, {} of {} accepted\n",
                                     when, plan.isKilled ? ", killed" : "", fmt::join(plan.players, " "),
                                     records_.last.starting * 1e3, records_.longestStep * 1e3, records_.size / 1024,
                                     records_.accepted, records_.requests);
    }

    void addLastRun(Cost& days)
    {
        auto& last = records_.last;
        days = {days.starts + last.starts, days.requests + last.requests, records_.size, days.starting + last.starting,
                days.working + last.working};
    }

    /// An old world must not be much slower or larger than a young one.
    void compareCosts()
    {
        constexpr double MAXIMUM = 3; // factor compared with the first month
        auto &month = records_.month, &end = records_.end;
        if (days_ < 100 || !month.starts || !end.starts)
            return;
        auto compare = [&](const char* what, double before, double now) {
            if (now > before * MAXIMUM)
                report("last days",
                       fmt::format("{} is {:.1f}, but was {:.1f} after the first month", what, now, before));
        };
        auto part = [](double sum, int64_t count) { return sum * 1e3 / static_cast<double>(count); };
        compare("the file's size in KB", static_cast<double>(month.size) / 1024, static_cast<double>(end.size) / 1024);
        compare("a start in ms", part(month.starting, month.starts), part(end.starting, end.starts));
        compare("a request in ms", part(month.working, month.requests), part(end.working, end.requests));
    }

    void report(const std::string& when, const std::string& fault)
    {
        records_.faultCount++;
        std::cout << fmt::format("{}: {}\n", when, fault);
    }

    int64_t days_, first_ = 0;
    SpecialDays specialDays_;
    vz::Random random_;
    uint64_t seed_;
    std::string save_, tables_;
    Records records_;
};

}

}

int main(int count, char** arguments)
{
    int64_t days = 365, seed = 1;
    for (int i = 1; i + 1 < count; i += 2)
        (std::string_view(arguments[i]) == "--days" ? days : seed) = std::atoll(arguments[i + 1]);
    if (count % 2 == 0 || days <= 0) {
        std::cerr
            << "year [--days 365] [--seed 1]: simulates the server's year and prints what gets lost or is paid twice\n";
        return 2;
    }
    vz::setTimeZone(year::timeZoneFor(static_cast<uint64_t>(seed), false));
    return year::Simulation(days, static_cast<uint64_t>(seed)).run();
}
