#include "copies.h"
#include "History.h"
#include "Process.h"
#include "server/WorldFile.h"
#include "vz/Clock.h"
#include <filesystem>
#include <fmt/format.h>
#include <iostream>
#include <memory>
#include <sqlite3.h>
#include <unistd.h>
#include <vector>

namespace powercut {

namespace {

namespace fs = std::filesystem;

/// The work of a server's process: it saves all the time. Others begin after the first time, because whoever reads a
/// world that has no journal yet keeps the server from opening it.
void serve(const std::string& path, int journalLimit, uint64_t seed)
{
    constexpr double UNTIL_NEXT_COPY = 6.5 * 3600; // the server makes one every six hours
    auto& history = History::get();
    vz::Random random(seed);
    server::WorldFile world(path, journalLimit);
    history.goOn(world);
    for (bool isLast = false; !isLast; usleep(100)) {
        isLast = Process::mustEnd();
        vz::Clock::get().step(random.between(1, 200) == 1 ? UNTIL_NEXT_COPY : .3);
        world.copy();
        history.change(world, random);
        if (world.save())
            history.confirm();
        else if (isLast && history.restored == History::NONE)
            throw std::runtime_error("it can't save at its end");
        Process::begun();
    }
}

/// A world that another tool has open.
class Tool
{
public:
    explicit Tool(const std::string& path, int options = 0)
    {
        constexpr int PATIENCE = 100; // milliseconds
        sqlite3* file = nullptr;
        bool isOpen = sqlite3_open_v2(path.c_str(), &file, SQLITE_OPEN_READWRITE | options, nullptr) == SQLITE_OK;
        file_.reset(file);
        if (!isOpen)
            fail();
        sqlite3_busy_timeout(file, PATIENCE);
    }

    sqlite3* file() const { return file_.get(); }
    void execute(const std::string& sql) const
    {
        if (sqlite3_exec(file(), sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK)
            fail();
    }
    /// As `sqlite3 FILE ".backup COPY"`.
    void backUp(const std::string& copy) const
    {
        constexpr int PAGES = 100;
        Tool to(copy, SQLITE_OPEN_CREATE);
        auto backup = sqlite3_backup_init(to.file(), "main", file(), "main");
        while (sqlite3_backup_step(backup, PAGES) == SQLITE_OK)
            ;
        if (sqlite3_backup_finish(backup) != SQLITE_OK)
            to.fail();
    }

private:
    [[noreturn]] void fail() const { throw std::runtime_error(sqlite3_errmsg(file())); }

    std::unique_ptr<sqlite3, int (*)(sqlite3*)> file_{nullptr, sqlite3_close};
};

/// As `cp`, with the journal that a killed server has left.
void copyFiles(const std::string& from, const std::string& to)
{
    fs::copy_file(from, to, fs::copy_options::overwrite_existing);
    if (fs::exists(from + "-wal"))
        fs::copy_file(from + "-wal", to + "-wal", fs::copy_options::overwrite_existing);
}

struct Way
{
    const char* name;
    void (*copy)(const std::string& world, const std::string& copy);
};
constexpr Way BACKUP{".backup", [](auto& world, auto& copy) { Tool(world).backUp(copy); }};
constexpr Way VACUUM{"VACUUM INTO", [](auto& world, auto& copy) { Tool(world).execute("VACUUM INTO '" + copy + "'"); }};
constexpr Way SERVERS{"cp world.copy", [](auto& world, auto& copy) { copyFiles(world + ".copy", copy); }};
constexpr Way FILES{"cp world*", copyFiles};

struct Copy
{
    std::string path;
    const Way* way;
    int state;
};

/// Somebody who looks after a world: runs its server, copies it, and goes back to copies.
class Operator
{
public:
    Operator(const std::string& folder, uint64_t seed) : folder_(folder), world_(folder + "/world"), random_(seed) {}

    int64_t copies() const { return made_; }
    /// What he has done so far.
    const std::vector<std::string>& notes() const { return notes_; }

    void runServer()
    {
        constexpr int JOURNAL_LIMITS[] = {40, 1000}; // pages
        int journalLimit = random_.oneOf(JOURNAL_LIMITS);
        auto seed = static_cast<uint64_t>(random_.between(0, INT64_MAX));
        Process server([&] { serve(world_, journalLimit, seed); });
        if (!server.begins())
            throw std::runtime_error("the server doesn't start: " + server.error());
        note("starts the server");
        for (auto acts = random_.between(1, 6); acts > 0; acts--) {
            pause();
            happens(2) ? copyBy({&BACKUP, &VACUUM, &SERVERS}) : happens(2) ? useTool() : beginOrEndReading();
        }
        bool isReplaced = happens(8) && replaceWorld();
        bool isKilled = happens(2);
        int status = isKilled ? server.kill() : server.end();
        if (status != (isKilled ? Process::KILLED : 0))
            throw std::runtime_error("the server fails: " + server.error());
        note(fmt::format("{} it; state {} was confirmed", isKilled ? "kills" : "ends", +history_.confirmed));
        if (isReplaced)
            return;
        if (!isKilled && !reader_ && fs::exists(world_ + "-wal"))
            throw std::runtime_error("a part of the world is still in its journal");
        workWithoutServer();
    }

private:
    /// Once in so many times.
    bool happens(int64_t times) { return random_.between(1, times) == 1; }
    void pause() { usleep(static_cast<useconds_t>(random_.between(0, 20'000))); }
    void note(const std::string& act) { notes_.push_back(act); }

    void workWithoutServer()
    {
        for (auto acts = random_.between(0, 3); acts > 0; acts--)
            happens(2) ? copyBy({&BACKUP, &VACUUM, &SERVERS, &FILES}) : happens(2) ? useTool() : writeWithTool();
        if (happens(2) && !copies_.empty())
            goBack();
    }

    /// The copy must be as new as the world, but for the one that the server makes every few hours.
    void copyBy(const std::vector<const Way*>& ways)
    {
        int first = history_.confirmed, restored = history_.restored;
        Copy copy{fmt::format("{}/copy{}", folder_, made_), random_.oneOf(ways), 0};
        try {
            copy.way->copy(world_, copy.path);
        } catch (const std::runtime_error& error) { // such as when there is none yet
            return note(fmt::format("{}: {}", copy.way->name, error.what()));
        }
        made_++;
        copy.state = history_.stateOf(copy.path);
        note(fmt::format("{}: a copy of state {}", copy.way->name, copy.state));
        bool isNew = copy.state == restored || history_.isBetween(copy.state, first, history_.attempted);
        if (!isNew && copy.way != &SERVERS)
            throw std::runtime_error(fmt::format("that is older than state {}", first));
        copies_.push_back(copy);
    }

    void useTool()
    {
        constexpr const char* USES[] = {"SELECT count(*) FROM message", "VACUUM", "PRAGMA wal_checkpoint",
                                        "PRAGMA wal_checkpoint(TRUNCATE)", "PRAGMA journal_mode = DELETE"};
        std::string use = random_.oneOf(USES);
        try {
            Tool(world_).execute(use);
            note(use);
        } catch (const std::runtime_error& error) { // such as when the file is in use
            note(fmt::format("{}: {}", use, error.what()));
        }
    }
    void writeWithTool()
    {
        history_.change(Tool(world_).file());
        note(fmt::format("writes state {} by SQL", +history_.confirmed));
    }

    /// While somebody reads, the journal can't begin anew. He has a process of his own, because a process that copies
    /// a file releases its locks of it.
    void beginOrEndReading()
    {
        note(reader_ ? "ends reading" : "begins to read");
        if (reader_)
            return endReading();
        reader_ = std::make_unique<Process>([this] {
            Tool tool(world_);
            tool.execute("BEGIN; SELECT count(*) FROM message");
            for (Process::begun(); !Process::mustEnd();)
                usleep(100);
        });
        reader_->begins();
    }
    void endReading()
    {
        if (reader_)
            reader_->end();
        reader_.reset();
    }

    /// Mostly the last one.
    const Copy& anyCopy() { return happens(3) ? random_.oneOf(copies_) : copies_.back(); }

    /// In the README's way, or without removing the old journal first. In the latter case the world may be in its
    /// newest state again when the copy was made by `.backup` since that journal began: the copy can't be told from the
    /// world's own file, into which a part of the journal was written.
    void goBack()
    {
        endReading();
        auto& copy = anyCopy();
        bool removes = happens(2);
        for (auto end : {"-wal", "-shm", "-journal"})
            if (removes)
                fs::remove(world_ + end);
        copyFiles(copy.path, world_);
        note(fmt::format("goes back to state {}{}", copy.state, removes ? "" : ", beside the old journal"));
        if (removes || copy.way != &BACKUP)
            history_.goOnFrom(copy.state);
        else
            history_.restored = copy.state;
    }

    /// Somebody forgets to end the server first.
    bool replaceWorld()
    {
        if (copies_.empty())
            return false;
        auto& copy = anyCopy();
        if (fs::exists(copy.path + "-wal"))
            return false;
        endReading();
        fs::copy_file(copy.path, folder_ + "/moved");
        fs::rename(folder_ + "/moved", world_);
        note(fmt::format("moves state {} into the place of the running world", copy.state));
        pause();
        history_.restored = copy.state;
        return true;
    }

    History& history_ = History::get();
    std::string folder_, world_;
    vz::Random random_;
    std::vector<Copy> copies_;
    int64_t made_ = 0;
    std::unique_ptr<Process> reader_;
    std::vector<std::string> notes_;
};

}

int64_t copyWorlds(int64_t copies, uint64_t seed)
{
    constexpr int64_t MOST = 20; // of one world
    constexpr size_t TOLD = 12;  // notes before a fault
    auto& history = History::get();
    std::string folder = fmt::format("/dev/shm/powercut-{}", getpid());
    int64_t made = 0, faults = 0, saves = 0;
    for (; made < copies; seed++) {
        history.clear();
        fs::create_directory(folder);
        Operator person(folder, seed);
        try {
            while (person.copies() < std::min(MOST, copies - made))
                person.runServer();
        } catch (const std::exception& error) {
            faults++;
            std::cout << fmt::format("seed {}: {}\n", seed, error.what());
            auto& notes = person.notes();
            for (size_t i = notes.size() - std::min(TOLD, notes.size()); i < notes.size(); i++)
                std::cout << "    " << notes[i] << '\n';
        }
        made += std::max<int64_t>(person.copies(), 1);
        saves += history.states();
        fs::remove_all(folder);
    }
    std::cout << fmt::format("{} copies during {} saves: {} faults\n", made, saves, faults);
    return faults;
}

}
