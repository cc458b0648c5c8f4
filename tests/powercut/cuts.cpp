/*
 * Runs server after server on one world until each is cut off, and collects the faults that come
 * to light. cutServers() gives a world a fresh folder and seed, and cutServer() starts a Session
 * in a process of its own, which performs random acts until the cut. The files in the folder carry
 * the world from one server to the next, while History keeps what was confirmed and what was going
 * on. An exception that leaves cutServer() ends that world as a fault, and the next seed begins
 * another.
 */
#include "cuts.h"
#include "Disk.h"
#include "History.h"
#include "Process.h"
#include "server/WorldFile.h"
#include "vz/Clock.h"
#include <filesystem>
#include <fmt/format.h>
#include <iostream>
#include <map>
#include <memory>
#include <sqlite3.h>
#include <unistd.h>
#include <utility>

namespace powercut {

namespace {

/// A server at work on a simulated disk, while another tool uses the world now and then.
class Session
{
public:
    Session(const DiskOptions& disk, int journalLimit)
        : path_(disk.folder + "/world"), journalLimit_(journalLimit), mayBeFull_(disk.fullTo > 0), random_(disk.seed)
    {
        // Must come before start(), so that opening the world already runs on the simulated disk
        // and can be cut, too.
        simulateDisk(disk);
    }

    /// If the power isn't cut before, it is at the end.
    [[noreturn]] void run()
    {
        struct Act
        {
            int64_t weight;
            const char* name;
            void (Session::*act)();
        };
        static constexpr Act ACTS[] = {
            {700, "saving", &Session::save},
            {100, "waiting", &Session::wait},
            {40, "copying", &Session::copy},
            {40, "a tool reads", &Session::readWithTool},
            {30, "a tool has read", &Session::finishReading},
            {30, "a tool ends", &Session::closeTool},
            {20, "a tool writes", &Session::writeWithTool},
            {10, "a tool empties the journal", &Session::emptyJournalWithTool},
            {3, "somebody deletes the world", &Session::deleteWorld},
            {10, "starting again", &Session::restart},
        };
        history_.doing = "starting";
        start();
        for (auto acts = random_.between(1, 200); acts > 0; acts--) {
            auto next = random_.draw(ACTS, &Act::weight);
            history_.doing = next->name;
            (this->*next->act)();
        }
        history_.doing = "ending";
        world_.reset();
        closeTool();
        history_.doing = "off";
        cut();
    }

private:
    /// A server may refuse a world while the disk is full. When only the copy is left of a deleted world, it waits for
    /// the operator to decide: here he takes that away, too.
    void start()
    {
        try {
            world_ = std::make_unique<server::WorldFile>(path_, journalLimit_);
        } catch (const std::runtime_error& error) {
            std::string_view why = error.what();
            if (mayBeFull_ && why.find("untouched") != why.npos)
                cut();
            // deleteWorld() sets confirmed to 0, so taking the copy away loses nothing that was
            // promised. With anything confirmed, the same refusal is a fault.
            bool isDeleted = history_.confirmed == 0 && why.find("it is missing") != why.npos;
            if (!isDeleted)
                throw;
            removeFiles();
            return start();
        }
        history_.goOn(*world_);
    }

    void restart()
    {
        // Without this, make_unique would open the new world before the assignment closes the old
        // one.
        world_.reset();
        start();
    }

    // confirm() follows only a successful save, so a cut before it leaves the change unconfirmed.
    // Refusals count only while the disk has room: the first and second in a row pass, the third
    // throws.
    void save()
    {
        constexpr int PATIENCE = 2;
        history_.change(*world_, random_);
        if (world_->save()) {
            history_.confirm();
            refusals_ = 0;
        } else if (isDiskFull())
            refusals_ = 0;
        else if (++refusals_ > PATIENCE)
            throw std::runtime_error("the disk has room again, and yet nothing can be saved");
    }

    /// Often so long that the server makes its next copy, as it does every six hours.
    void wait() { vz::Clock::get().step(random_.between(1, 5) == 1 ? 6.5 * 3600 : 61); }

    void copy()
    {
        for (auto steps = random_.between(0, 60); steps > 0; steps--) {
            vz::Clock::get().step(.3);
            world_->copy();
        }
    }

    void removeFiles()
    {
        for (auto& file : server::WorldFile::files(path_))
            std::filesystem::remove(file);
    }
    /// While the server runs, which puts it back. Until then nothing is certain.
    void deleteWorld()
    {
        // An open handle would stay with the removed file, and useTool() wouldn't open the new
        // one.
        closeTool();
        // Before the files go, because a cut in between must find nothing confirmed; otherwise
        // start() would take the missing world for a fault.
        history_.confirmed = 0;
        removeFiles();
        save();
    }

    // Opens the tool at its first use, without SQLITE_OPEN_CREATE, so it can't put an empty world
    // in place of a missing one. Results are ignored: a COMMIT without a BEGIN merely fails.
    void useTool(const char* sql)
    {
        if (!tool_ && std::filesystem::exists(path_))
            sqlite3_open_v2(path_.c_str(), &tool_, SQLITE_OPEN_READWRITE, nullptr);
        sqlite3_exec(tool_, sql, nullptr, nullptr, nullptr);
    }
    // Leaves the transaction open, so the tool keeps its old view, and the journal can't start
    // over, until that ends.
    void readWithTool() { useTool("BEGIN; SELECT count(*) FROM message"); }
    void finishReading() { useTool("COMMIT"); }
    void writeWithTool()
    {
        // SQLite refuses to write from an outdated view. This also opens the tool if there is
        // none.
        finishReading();
        history_.change(tool_);
    }
    void emptyJournalWithTool()
    {
        finishReading();
        useTool("PRAGMA wal_checkpoint(TRUNCATE)");
    }
    void closeTool() { sqlite3_close(std::exchange(tool_, nullptr)); }

    History& history_ = History::get();
    std::string path_;
    int journalLimit_;
    bool mayBeFull_;
    vz::Random random_;
    std::unique_ptr<server::WorldFile> world_;
    int refusals_ = 0; // to save, one after another
    sqlite3* tool_ = nullptr;
};

DiskOptions randomDisk(const std::string& folder, vz::Random& random)
{
    constexpr Ending ENDINGS[] = {Ending::Kill, Ending::LostWrites, Ending::ReorderedWrites, Ending::DamagedWrites};
    // Drawing the limit first favours early cuts: (1 + .1 + .01) / 3, or 37 of 100, are set within
    // the first fifty changes.
    constexpr int64_t LATEST[] = {50, 500, 5000}; // a start alone takes some fifty changes
    DiskOptions disk{.folder = folder, .ending = random.oneOf(ENDINGS)};
    disk.cutAt = random.between(1, random.oneOf(LATEST));
    if (random.between(1, 10) == 1) {
        disk.fullFrom = random.between(0, 500);
        disk.fullTo = disk.fullFrom + random.between(1, 50);
    }
    disk.hasSharedMemory = random.between(1, 5) > 1;
    disk.seed = static_cast<uint64_t>(random.between(0, INT64_MAX));
    return disk;
}

/// Lets a server run until it is cut. The next one checks the world, this checks the copy.
void cutServer(const std::string& folder, vz::Random& random)
{
    constexpr int JOURNAL_LIMITS[] = {40, 1000}; // pages
    auto disk = randomDisk(folder, random);
    int journalLimit = random.oneOf(JOURNAL_LIMITS);
    Process server([&] { Session(disk, journalLimit).run(); });
    if (server.wait() != CUT)
        throw std::runtime_error(server.error());
    std::string copy = folder + "/world.copy";
    if (std::filesystem::exists(copy) && random.between(1, 5) == 1 && History::get().stateOf(copy) == 0)
        throw std::runtime_error("the copy is empty");
}

}

int64_t cutServers(int64_t cuts, uint64_t seed)
{
    constexpr int64_t MOST = 50; // for one world
    auto& history = History::get();
    std::string folder = fmt::format("/dev/shm/powercut-{}", getpid());
    std::map<std::string, int64_t> moments;
    int64_t faults = 0, saves = 0;
    for (int64_t done = 0; done < cuts; seed++) {
        history.clear();
        std::filesystem::create_directory(folder);
        vz::Random random(seed);
        try {
            // done counts a cut before its outcome, so a faulty one isn't repeated, and the next
            // seed takes the rest. Without faults, 120 cuts make worlds of 50, 50 and 20.
            for (int64_t end = std::min(cuts, done + MOST); done < end;) {
                done++;
                cutServer(folder, random);
                moments[history.doing]++;
            }
        } catch (const std::exception& error) {
            faults++;
            std::cout << fmt::format("seed {}, {}: {}\n", seed, history.doing, error.what());
        }
        saves += history.states();
        std::filesystem::remove_all(folder);
    }
    std::cout << fmt::format("{} cuts during {} saves: {} faults\n", cuts, saves, faults);
    for (auto& [moment, times] : moments)
        std::cout << fmt::format("{:8} while {}\n", times, moment);
    return faults;
}

}
