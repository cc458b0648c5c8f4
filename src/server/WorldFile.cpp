#include "server/WorldFile.h"
#include "server/Measure.h"
#include "server/oldWorld.h"
#include "vz/Clock.h"
#include "vz/Files.h"
#include "vz/Log.h"
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <fmt/chrono.h>
#include <fstream>
#include <random>
#include <sqlite3.h>
#include <stdexcept>
#include <sys/file.h>
#include <sys/mman.h>
#include <unistd.h>
#include <zlib.h>

namespace server {

namespace {

constexpr const char* SCHEMA = R"(
CREATE TABLE player (
    id INTEGER PRIMARY KEY,
    account TEXT NOT NULL UNIQUE,
    token BLOB NOT NULL, -- its digest
    name TEXT, level INTEGER, power INTEGER, guild INTEGER);
CREATE INDEX player_name ON player (name);
CREATE INDEX player_level ON player (level);
CREATE INDEX player_power ON player (power);
CREATE INDEX player_guild ON player (guild);
CREATE TABLE measure ( -- by which players are ranked
    name TEXT NOT NULL,
    player INTEGER NOT NULL,
    period INTEGER NOT NULL, -- the day, week or round that it counts for
    value INTEGER NOT NULL,
    PRIMARY KEY (name, player)) WITHOUT ROWID;
CREATE INDEX measure_value ON measure (name, period, value DESC, player);
CREATE TABLE message (
    owner INTEGER NOT NULL, -- a player, a bot, or 0: the server
    type TEXT NOT NULL,
    value BLOB NOT NULL, -- as protobuf writes it
    sum INTEGER NOT NULL, -- its CRC-32
    PRIMARY KEY (owner, type));
)";

/// The version of the file's format. It rises by one with each change after which an older server would misread the
/// world.
constexpr int64_t FORMAT_VERSION = 1;

constexpr int64_t SERVER = 0; // the owner of messages that belong to no player

/// In doubt true: nobody may begin a new world where there could be one.
bool exists(const std::string& path)
{
    std::error_code error;
    return std::filesystem::exists(path, error) || error;
}

int64_t checksum(const void* bytes, int size)
{
    return static_cast<int64_t>(crc32_z(0, static_cast<const Bytef*>(bytes), static_cast<size_t>(size)));
}

std::runtime_error errorOf(sqlite3* file)
{
    return std::runtime_error(file ? sqlite3_errmsg(file) : "no memory");
}

void execute(sqlite3* file, const char* sql)
{
    if (sqlite3_exec(file, sql, nullptr, nullptr, nullptr) != SQLITE_OK)
        throw errorOf(file);
}

}

/// The result of a statement, row by row. Creating it runs the statement, so a change needs nothing more.
class WorldFile::Answer
{
public:
    Answer(sqlite3* file, sqlite3_stmt* statement) : file_(file), statement_(statement) { next(); }
    Answer(const Answer&) = delete;
    ~Answer() { sqlite3_reset(statement_); }

    bool isOver() const { return isOver_; }
    /// Goes on to the next row. Without one, the answer is over.
    void next()
    {
        int result = sqlite3_step(statement_);
        isOver_ = result == SQLITE_DONE;
        if (result != SQLITE_DONE && result != SQLITE_ROW) {
            auto error = errorOf(file_);
            sqlite3_reset(statement_); // the constructor calls `next`, and if it fails, the destructor isn't called
            throw error;
        }
    }
    int64_t number(int column) const { return sqlite3_column_int64(statement_, column); }
    std::string text(int column) const
    {
        auto bytes = static_cast<const char*>(sqlite3_column_blob(statement_, column));
        return {bytes, static_cast<size_t>(bytes ? sqlite3_column_bytes(statement_, column) : 0)};
    }

private:
    sqlite3* file_;
    sqlite3_stmt* statement_;
    bool isOver_ = false;
};

/// Runs a statement with the values in place of its question marks. Texts and bytes among them have to live until the
/// last call of `next`. Each statement is prepared once and then reused.
WorldFile::Answer WorldFile::run(const std::string& sql, const std::vector<Value>& values)
{
    auto& statement = prepared_[sql];
    if (!statement && sqlite3_prepare_v3(file_, sql.c_str(), -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr))
        throw errorOf(file_);
    int place = 0; // of a question mark, from 1
    // SQLITE_STATIC: SQLite makes no copy of the text or bytes, but reads them where they are.
    auto bind = [&](auto& value) {
        using Type = std::remove_cvref_t<decltype(value)>;
        place++;
        if constexpr (std::is_same_v<Type, int64_t>)
            sqlite3_bind_int64(statement, place, value);
        else if constexpr (std::is_same_v<Type, std::string>)
            sqlite3_bind_text(statement, place, value.data(), static_cast<int>(value.size()), SQLITE_STATIC);
        else
            sqlite3_bind_blob(statement, place, value.value.data(), static_cast<int>(value.value.size()),
                              SQLITE_STATIC);
    };
    for (auto& value : values)
        std::visit(bind, value);
    return {file_, statement};
}

// --- the file

/// For errors that don't mean that the file is damaged, such as a full disk.
static std::runtime_error cantOpen(const std::string& path, const std::string& why)
{
    return std::runtime_error(fmt::format("{} can't be opened: {}. The world in it is untouched", path, why));
}

/// Whether an error means that the file is damaged: SQLITE_ERROR comes when a table is missing.
static bool isDamage(int result)
{
    return result == SQLITE_CORRUPT || result == SQLITE_NOTADB || result == SQLITE_ERROR;
}

static std::string textIn(sqlite3_stmt* row, int column)
{
    return reinterpret_cast<const char*>(sqlite3_column_text(row, column));
}

/// Runs a query and returns the damage that `damageIn` finds in its rows, or an empty text. What the database itself
/// complains about counts as damage, too.
static std::string damageInRows(sqlite3* file, const std::string& path, const char* query, auto damageIn)
{
    sqlite3_stmt* row = nullptr;
    std::string damage;
    int result = sqlite3_prepare_v2(file, query, -1, &row, nullptr);
    if (result == SQLITE_OK)
        while ((result = sqlite3_step(row)) == SQLITE_ROW)
            if (std::string found = damageIn(row); !found.empty())
                damage = found;
    std::string complaint = sqlite3_errmsg(file);
    sqlite3_finalize(row);
    bool isComplete = result == SQLITE_DONE;
    if (isComplete || !damage.empty())
        return damage;
    if (!isDamage(result))
        throw cantOpen(path, complaint);
    return complaint;
}

/// Checks the whole file: first what SQLite can check, then the checksum of each message. Returns what is damaged, or
/// an empty text.
static std::string damageOf(sqlite3* file, const std::string& path)
{
    auto damage = damageInRows(file, path, "PRAGMA quick_check(1)", [](sqlite3_stmt* row) {
        auto found = textIn(row, 0);
        return found == "ok" ? "" : found;
    });
    if (!damage.empty())
        return damage;
    return damageInRows(file, path, "SELECT value, sum, owner, type FROM message", [](sqlite3_stmt* row) {
        enum Column { VALUE, SUM, OWNER, TYPE };
        auto bytes = sqlite3_column_blob(row, VALUE); // SQLite wants this call before the one for the length
        int64_t sum = checksum(bytes, sqlite3_column_bytes(row, VALUE));
        bool isWhole = sum == sqlite3_column_int64(row, SUM);
        return isWhole ? "" : fmt::format("{} of {}", textIn(row, TYPE), sqlite3_column_int64(row, OWNER));
    });
}

/// Tells the operator whether a copy of a damaged world can replace it.
static std::string adviceAbout(const std::string& copy)
{
    sqlite3* file = nullptr;
    sqlite3_open_v2(copy.c_str(), &file, SQLITE_OPEN_READONLY, nullptr);
    auto when = std::chrono::floor<std::chrono::seconds>(
        std::chrono::file_clock::to_sys(std::filesystem::last_write_time(copy)));
    std::string advice;
    try {
        advice =
            damageOf(file, copy).empty()
                ? fmt::format("{} is whole, as of {:%F %T} UTC: put it in its place to go on from there", copy, when)
                : fmt::format("{} isn't whole either", copy);
    } catch (const std::exception& error) {
        advice = error.what();
    }
    sqlite3_close(file);
    return advice;
}

/// Tells the operator what is wrong with the world, and what can be done about it.
static std::runtime_error unusableWorld(const std::string& path, const std::string& damage)
{
    std::string copy = path + ".copy";
    auto advice = exists(copy) ? adviceAbout(copy) + ". Take both away to begin a new world"
                               : "There is no copy of it. Take it away to begin a new world";
    return std::runtime_error(fmt::format("{}: {}. {}", path, damage, advice));
}

/// Follows symbolic links, so that a world has the same lock and journal under all its names.
static std::string placeOf(const std::string& path)
{
    std::error_code error;
    auto place = std::filesystem::weakly_canonical(path, error);
    return path.empty() || error ? path : place.string();
}

WorldFile::WorldFile(std::string path, int journalLimit) : path_(placeOf(path)), journalLimit_(journalLimit)
{
    try {
        bool isOnlyInMemory = path_.empty();
        if (!isOnlyInMemory) {
            lock();
            endCopy(); // of a server that was killed
        }
        bool isMissing = !isOnlyInMemory && !exists(path_);
        if (!isMissing)
            open();
        else if (exists(path_ + ".copy")) // there was a world, which a new one mustn't replace
            throw unusableWorld(path_, "it is missing");
        // Otherwise it is a new world, and the first save creates its file.
    } catch (...) {
        close();
        ::close(lock_);
        throw;
    }
}

/// Writes the journal into the file. False when a part is left, because somebody is just reading the file.
static bool checkpointJournal(sqlite3* file)
{
    int pages = 0, written = 0;
    int result = sqlite3_wal_checkpoint_v2(file, nullptr, SQLITE_CHECKPOINT_PASSIVE, &pages, &written);
    return result == SQLITE_OK && pages == written;
}

WorldFile::~WorldFile()
{
    endCopy();
    if (isReplaced_)
        closeWithoutCheckpoint();
    else if (file_) { // without a journal the file can be copied alone
        if (!checkpointJournal(file_))
            vz::logError("somebody reads {0}: copy it together with {0}-wal", path_);
        sqlite3_exec(file_, "PRAGMA journal_mode = DELETE", nullptr, nullptr, nullptr);
    }
    close();
    if (lock_ >= 0)
        ::close(lock_);
}

void WorldFile::close()
{
    for (auto& [sql, statement] : prepared_)
        sqlite3_finalize(statement);
    prepared_.clear();
    sqlite3_close(std::exchange(file_, nullptr));
}

std::vector<std::string> WorldFile::files(const std::string& path)
{
    std::vector<std::string> files;
    for (auto end :
         {"", "-wal", "-shm", "-journal", ".copy", ".copy.new", ".copy.new-journal", ".new", ".new-journal", ".lock"})
        files.push_back(path + end);
    return files;
}

void WorldFile::lock()
{
    std::string lock = path_ + ".lock";
    lock_ = ::open(lock.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (lock_ < 0 && exists(path_)) // such as a lock of another user's server; for a new world `begin` tries again
        throw cantOpen(path_, fmt::format("{}: {}", lock, std::strerror(errno)));
    if (lock_ >= 0 && ::flock(lock_, LOCK_EX | LOCK_NB) != 0)
        throw std::runtime_error(path_ + " belongs to a server that is running");
}

constexpr size_t HEAD_LENGTH = 100; // bytes: the header of an SQLite file

static std::string headOf(const std::string& path)
{
    std::string head(HEAD_LENGTH, '\0');
    std::ifstream file(path, std::ios::binary);
    if (!file)
        throw cantOpen(path, std::strerror(errno));
    file.read(head.data(), static_cast<std::streamsize>(head.size()));
    return head;
}

/// The header of an open file, read through SQLite. If we opened and closed the file once more, the system would
/// release SQLite's locks, by which other tools know that the file is in use.
static std::string headOf(sqlite3* file)
{
    std::string head(HEAD_LENGTH, '\0');
    sqlite3_file* bytes = nullptr;
    sqlite3_file_control(file, "main", SQLITE_FCNTL_FILE_POINTER, &bytes);
    bytes->pMethods->xRead(bytes, head.data(), HEAD_LENGTH, 0);
    return head;
}

static bool isDatabase(const std::string& head)
{
    return head.starts_with("SQLite format 3");
}

/// Whether the header was written completely. A power cut can leave half a header, which SQLite then repairs with the
/// journal. One sees it by the change counter, which is in the header twice: near the beginning and at the end.
static bool isWhole(const std::string& head)
{
    constexpr size_t COUNTER = 24, UNUSED = 72, COUNTER_COPY = 92, LENGTH = 4;
    if (!isDatabase(head))
        return false;
    bool isCounterSame = head.compare(COUNTER, LENGTH, head, COUNTER_COPY, LENGTH) == 0;
    bool isUnusedZero = head.find_first_not_of('\0', UNUSED) >= COUNTER_COPY; // as SQLite always leaves it
    return isCounterSame && isUnusedZero;
}

/// Whether the file is in write-ahead logging mode. "Journal" means that log everywhere here, not the rollback journal.
static bool hasJournal(const std::string& head)
{
    constexpr size_t WRITE_VERSION = 18;
    constexpr char ROLLBACK_JOURNAL = 1;
    return head[WRITE_VERSION] != ROLLBACK_JOURNAL;
}

static int64_t numberAt(const std::string& bytes, size_t place)
{
    int32_t number = 0;
    for (size_t i = 0; i < 4; i++)
        number = number << 8 | static_cast<uint8_t>(bytes[place + i]);
    return number;
}

/// The field for the numbers of saves has 31 bits. A busy server can use them all up in some months. Then they begin
/// again from 0.
constexpr int64_t SAVE_NUMBERS = int64_t{1} << 31;

static int64_t numberAfter(int64_t save)
{
    return (save + 1) % SAVE_NUMBERS;
}

/// How many saves later the second one is; below 0 when it is earlier.
static int64_t savesBetween(int64_t one, int64_t other)
{
    constexpr int64_t HALF = SAVE_NUMBERS / 2;
    return (other - one + SAVE_NUMBERS + HALF) % SAVE_NUMBERS - HALF;
}

/// Each save writes its number into the header of the file, in the field that SQLite leaves to applications.
void WorldFile::numberSave(int64_t number)
{
    execute(file_, fmt::format("PRAGMA application_id = {}", number).c_str());
}

/// The number of the last save that is in the file itself. The PRAGMA would also take the journal into account.
static int64_t saveIn(const std::string& head)
{
    constexpr size_t APPLICATION_ID = 68; // its place in the header
    return numberAt(head, APPLICATION_ID);
}

/// False for a file that is there but can't be opened, for instance because no file descriptor is free.
static bool isReadable(const std::string& path)
{
    return std::ifstream(path, std::ios::binary) || !exists(path);
}

/// The number of the first save in a journal; nothing when the journal is empty. A journal is a header and then frames,
/// each with a copy of a page. Page 1 begins with the header of the world's file, which has the number of the save.
static std::optional<int64_t> firstSaveIn(const std::string& journal)
{
    constexpr size_t HEADER_LENGTH = 32, FRAME_HEADER_LENGTH = 24, SALT_LENGTH = 8; // bytes
    constexpr size_t AT_PAGE_SIZE = 8, AT_SALT = 16;                                // places in the journal's header
    constexpr size_t AT_PAGE_NUMBER = 0, AT_FRAME_SALT = 8;                         // places in that of a frame
    std::ifstream file(journal, std::ios::binary);
    std::string header(HEADER_LENGTH, '\0'), frame(FRAME_HEADER_LENGTH + HEAD_LENGTH, '\0');
    file.read(header.data(), HEADER_LENGTH);
    auto restOfPage = numberAt(header, AT_PAGE_SIZE) - static_cast<int64_t>(HEAD_LENGTH);
    auto isOfThisJournal = [&] { // after the last frame there can be some that an older journal has left
        return frame.compare(AT_FRAME_SALT, SALT_LENGTH, header, AT_SALT, SALT_LENGTH) == 0;
    };
    while (file.read(frame.data(), static_cast<std::streamsize>(frame.size())) && isOfThisJournal()) {
        if (numberAt(frame, AT_PAGE_NUMBER) == 1)
            return saveIn(frame.substr(FRAME_HEADER_LENGTH));
        file.seekg(restOfPage, std::ios::cur);
    }
    return {};
}

/// Whether the journal beside the file belongs to it. If somebody has put a copy of the world in the file's place, the
/// journal was left by the file before. The numbers of the saves tell: the last save in the file itself must be the one
/// just before the journal, or one of those in the journal, which may already have been written into the file.
bool WorldFile::isOwnJournal(int64_t saveInFile) const
{
    std::string journal = path_ + "-wal";
    if (!isReadable(journal))
        throw cantOpen(path_, "its journal can't be read");
    // An empty one begins with the next save.
    int64_t firstInJournal = firstSaveIn(journal).value_or(numberAfter(save_));
    constexpr int64_t JUST_BEFORE = -1;
    return savesBetween(firstInJournal, saveInFile) >= JUST_BEFORE && savesBetween(saveInFile, save_) >= 0;
}

void WorldFile::dropJournal()
{
    for (auto end : {"-wal", "-shm"})
        std::filesystem::remove(path_ + end);
}

/// Through such memory SQLite shares the journal with other tools. Some disks, such as network disks, don't support it.
bool WorldFile::hasSharedMemory() const
{
    void* memory = mmap(nullptr, 1, PROT_READ | PROT_WRITE, MAP_SHARED, lock_, 0);
    return memory != MAP_FAILED && munmap(memory, 1) == 0;
}

void WorldFile::open()
try {
    constexpr int FLAGS = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX;
    bool isKept = !path_.empty();
    std::string head = isKept ? headOf(path_) : "";
    if (isKept && !isDatabase(head)) {
        if (auto old = readOldWorld(path_)) {
            begin(&*old);
            head = headOf(path_);
        } else if (!exists(path_ + "-wal") && !exists(path_ + "-journal")) { // with which SQLite could repair it
            throw unusableWorld(path_, "it is no world");
        }
    }
    // A new world or a copy has no journal yet. One that lies beside it belongs to the file that was here before, and
    // SQLite would write it into this one.
    if (isWhole(head) && !hasJournal(head))
        dropJournal();
    if (sqlite3_open_v2(isKept ? path_.c_str() : ":memory:", &file_, FLAGS, nullptr) != SQLITE_OK)
        throw cantOpen(path_, errorOf(file_).what());
    if (!isKept)
        return execute(file_, SCHEMA);
    if (!hasSharedMemory()) {
        execute(file_, "PRAGMA locking_mode = EXCLUSIVE");
        vz::logTag("info", "the disk of {} has no shared memory: other tools can't open it while the server runs",
                   path_);
    }
    save_ = saveIn(head);
    int64_t version = 0;
    auto take = [](void* number, int, char** values, char**) { // gets the row with a PRAGMA's value
        *static_cast<int64_t*>(number) = std::atoll(values[0]);
        return SQLITE_OK;
    };
    sqlite3_exec(file_, "PRAGMA application_id", take, &save_, nullptr); // as the journal says
    sqlite3_exec(file_, "PRAGMA user_version", take, &version, nullptr);
    if (isWhole(head) && !isOwnJournal(saveIn(head))) { // open the file once more, without it
        closeWithoutCheckpoint();
        dropJournal();
        return open();
    }
    if (version > FORMAT_VERSION) // checked first, because unknown tables may look like damage
        throw cantOpen(path_, "a newer server has kept it. Update this one, or go on with the newer");
    if (auto damage = damageOf(file_, path_); !damage.empty())
        throw unusableWorld(path_, damage);
    try {
        beginJournal();
    } catch (const std::exception& error) {
        throw cantOpen(path_, error.what());
    }
} catch (...) {
    closeWithoutCheckpoint();
    throw;
}

/// Writes the saves of the last journal into the file, and removes that journal. False while another tool has the file
/// open: then the journal stays.
static bool removeOldJournal(sqlite3* file)
{
    return sqlite3_exec(file, "PRAGMA journal_mode = DELETE", nullptr, nullptr, nullptr) == SQLITE_OK;
}

/// The number of the first save in a new journal. Two worlds can go on from the same copy: if their saves had the same
/// numbers, `isOwnJournal` would take one's journal for the other's. So it is random.
static int64_t firstSaveNumber()
{
    return std::random_device()() % SAVE_NUMBERS;
}

/// Notes after each save how many pages the journal has.
static void countPages(sqlite3* file, int& journalPages)
{
    auto notePages = [](void* noted, sqlite3*, const char*, int pages) {
        *static_cast<int*>(noted) = pages;
        return SQLITE_OK;
    };
    sqlite3_wal_hook(file, notePages, &journalPages);
}

/// From now on, saves go into a new journal, or into the old one if that has to stay.
void WorldFile::beginJournal()
{
    if (removeOldJournal(file_))
        numberSave(save_ = firstSaveNumber());
    execute(file_, fmt::format("PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA user_version = {}",
                               FORMAT_VERSION)
                       .c_str());
    countPages(file_, journalPages_);
    checkpointJournal(file_); // so that the file itself has the version, and the saves of a journal that stayed
    hasJournal_ = hasJournal(headOf(file_)); // not every file system allows it
}

/// Closes the file without writing the journal into it, because it may belong to another file.
void WorldFile::closeWithoutCheckpoint()
{
    if (file_)
        sqlite3_db_config(file_, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
    close();
}

/// Whether somebody has copied another world into the file. That one isn't in journal mode yet, or its saves have other
/// numbers.
bool WorldFile::hasOtherWorld() const
{
    auto head = headOf(file_);
    return hasJournal(head) != hasJournal_ || !isOwnJournal(saveIn(head));
}

/// Whether to check that the file, which was last written at that time, doesn't have another world by now.
bool WorldFile::mustCheckWorld(std::filesystem::file_time_type written) const
{
    if (isReplaced_) // the last check has found another one. Perhaps ours is back
        return true;
    bool isUntouched = written == written_;            // since the last check
    return !isUntouched && isReadable(path_ + "-wal"); // the check needs the journal, or else waits for the next save
}

/// Checks before a save that the file is still in its place. If somebody has moved it away, it is written again. If
/// another file has taken its place, this throws, because saving would damage that file.
void WorldFile::checkFileInPlace()
{
    int hasMoved = 0;
    sqlite3_file_control(file_, "main", SQLITE_FCNTL_HAS_MOVED, &hasMoved);
    if (hasMoved && !exists(path_))
        return recreateFile();
    auto written = std::filesystem::last_write_time(path_);
    if (!hasMoved && !mustCheckWorld(written))
        return;
    isReplaced_ = hasMoved || hasOtherWorld();
    if (isReplaced_)
        throw std::runtime_error("another file has taken its place. Start the server again to go on from there");
    written_ = written;
}

/// Somebody has moved the file away. It is still open, so it can be written to its place again.
void WorldFile::recreateFile()
{
    endCopy();
    std::string fresh = path_ + ".new";
    std::remove(fresh.c_str());
    run("VACUUM INTO ?", {fresh});
    std::filesystem::rename(fresh, path_);
    vz::syncFolderOf(path_);
    checkpointJournal(file_); // completes the file that was moved away
    closeWithoutCheckpoint();
    ::close(std::exchange(lock_, -1)); // the lock may have been moved as well
    lock();
    open();
    vz::logError("{} was taken away while the server ran: it is there again", path_);
}

/// Writes a new world into another file and then renames that, so that a crash never leaves half a world.
void WorldFile::begin(const save::World* old)
try {
    if (lock_ < 0)
        lock();
    std::string fresh = path_ + ".new";
    std::remove(fresh.c_str());
    if (sqlite3_open(fresh.c_str(), &file_) != SQLITE_OK)
        throw errorOf(file_);
    execute(file_, SCHEMA);
    if (old) {
        importOldWorld(*old);
        writeAll();
    }
    close();
    if (old)
        renameOldWorld(path_);
    std::filesystem::rename(fresh, path_);
    vz::syncFolderOf(path_);
} catch (...) {
    close();
    throw;
}

/// Takes over a world from before there was a database: all players and everything else are in one message.
void WorldFile::importOldWorld(const save::World& old)
{
    save::World own = old; // what belongs to the server itself
    own.clear_players();
    own.clear_state();
    write(SERVER, own.GetTypeName(), own.SerializeAsString());
    for (auto& kept : old.state())
        if (kept.type() == save::Residents().GetTypeName())
            importOldBots(kept.value());
        else
            write(SERVER, kept.type(), kept.value());
    for (auto& player : old.players())
        importOldPlayer(player, old.day());
}

/// All bots were in one of the server's messages. Now each has messages of its own.
void WorldFile::importOldBots(const std::string& message)
{
    save::Residents bots;
    if (!bots.ParsePartialFromString(message))
        return;
    for (auto& [id, bot] : bots.people())
        for (auto& kept : bot.state())
            write(id, kept.type(), kept.value());
}

/// The old world had one `day` for everybody. Now each player has one of his own.
void WorldFile::importOldPlayer(const save::Player& player, int64_t day)
{
    msg::QueryMyselfRes role; // has the player's id
    auto own = std::ranges::find(player.state(), role.GetTypeName(), &save::Kept::type);
    if (own == player.state().end() || !role.ParsePartialFromString(own->value()))
        return;
    int64_t id = role.player().id();
    write({id, player.account(), player.token()});
    write(role);
    save::Day ownDay;
    ownDay.set_midnight(day);
    write(id, ownDay.GetTypeName(), ownDay.SerializeAsString());
    for (auto& kept : player.state())
        write(id, kept.type(), kept.value());
}

// --- reading and writing

void WorldFile::write(const Account& account)
{
    changes_[{account.id, "account"}] = {"INSERT INTO player (id, account, token) VALUES (?, ?, ?)"
                                         "ON CONFLICT (id) DO UPDATE SET token = excluded.token",
                                         {account.id, account.name, Bytes{account.token}}};
}

void WorldFile::write(const msg::QueryMyselfRes& player)
{
    // Changes are written in the order of their keys: a new player's row, "account", before this "entry".
    auto& info = player.player();
    changes_[{info.id(), "entry"}] = {
        "UPDATE player SET name = ?2, level = ?3, power = ?4, guild = ?5"
        "WHERE id = ?1 AND (name, level, power, guild) IS NOT (?2, ?3, ?4, ?5)",
        {info.id(), info.nickname(), info.level(), info.ability(), player.player_stats().guild_id()}};
}

void WorldFile::write(int64_t player, const MeasureValue& measured)
{
    std::string name = measured.name;
    auto& change = changes_[{player, "measure " + name}];
    if (measured.value > 0)
        change = {"INSERT INTO measure (name, player, period, value) VALUES (?, ?, ?, ?)"
                  "ON CONFLICT (name, player) DO UPDATE SET period = excluded.period, value = excluded.value",
                  {name, player, measured.period, measured.value}};
    else
        change = {"DELETE FROM measure WHERE name = ? AND player = ?", {name, player}};
}

void WorldFile::forget(int64_t player)
{
    std::erase_if(changes_, [player](auto& change) { return change.first.first == player; });
    changes_[{player, "account"}] = {"DELETE FROM player WHERE id = ?", {player}};
    changes_[{player, "messages"}] = {"DELETE FROM message WHERE owner = ?", {player}};
    for (auto measure : measures())
        write(player, MeasureValue{measure->name}); // the value 0 deletes the row
}

void WorldFile::write(int64_t owner, const std::string& type, std::string value)
{
    // An empty message needs no row: a missing one reads as empty.
    auto& change = changes_[{owner, type}];
    int64_t sum = checksum(value.data(), static_cast<int>(value.size()));
    if (value.empty())
        change = {"DELETE FROM message WHERE owner = ? AND type = ?", {owner, type}};
    else
        change = {"INSERT INTO message (owner, type, value, sum) VALUES (?, ?, ?, ?)"
                  "ON CONFLICT (owner, type) DO UPDATE SET value = excluded.value, sum = excluded.sum",
                  {owner, type, Bytes{std::move(value)}, sum}};
}

void WorldFile::writeAll()
{
    run("BEGIN");
    int64_t number = numberAfter(save_);
    numberSave(number);
    for (auto& [row, change] : changes_)
        run(change.sql, change.values);
    run("COMMIT");
    save_ = number;
    changes_.clear();
    if (journalPages_ >= journalLimit_)
        checkpointJournal(file_);
}

bool WorldFile::save()
try {
    if (file_ && !path_.empty())
        checkFileInPlace();
    if (changes_.empty())
        return true;
    if (!file_) { // at the first save of a new world, or after a failure
        if (!exists(path_))
            begin(nullptr); // there is no old world to take over
        open();
    }
    writeAll();
    return true;
} catch (const std::exception& error) {
    vz::logError("can't write {}: {}", path_, error.what());
    endCopy(); // it may take the space that is missing
    if (file_ && !sqlite3_get_autocommit(file_))
        sqlite3_exec(file_, "ROLLBACK", nullptr, nullptr, nullptr);
    return false;
}

google::protobuf::RepeatedPtrField<save::Kept> WorldFile::read(int64_t owner)
{
    google::protobuf::RepeatedPtrField<save::Kept> messages;
    if (!file_)
        return messages;
    for (auto row = run("SELECT type, value FROM message WHERE owner = ?", {owner}); !row.isOver(); row.next()) {
        auto& message = *messages.Add();
        message.set_type(row.text(0));
        message.set_value(row.text(1));
    }
    return messages;
}

std::optional<WorldFile::Account> WorldFile::find(const std::string& column, const Value& value)
{
    if (!file_)
        return {};
    auto row = run("SELECT id, account, token FROM player WHERE " + column + " = ?", {value});
    return row.isOver() ? std::nullopt : std::optional(Account{row.number(0), row.text(1), row.text(2)});
}

std::vector<int64_t> WorldFile::query(const std::string& question, const std::vector<Value>& values)
{
    std::vector<int64_t> numbers;
    if (!file_)
        return numbers;
    for (auto row = run(question, values); !row.isOver(); row.next())
        numbers.push_back(row.number(0));
    return numbers;
}

// --- the copy

/// A copy needs as much room as the world itself. It is only made if the disk then still has room for the world to grow
/// to twice its size, and for its journal.
bool WorldFile::hasRoomForCopy() const
{
    constexpr uintmax_t JOURNAL = 8 << 20; // bytes
    std::error_code error;
    auto size = std::filesystem::file_size(path_, error);
    auto free = std::filesystem::space(path_, error).available;
    return error || free >= 2 * size + JOURNAL; // if the system can't tell, the copy is tried
}

constexpr double SOON = 60, LATER = 3600, COPY_INTERVAL = 6 * 3600; // seconds until another copy is tried

void WorldFile::copy()
{
    constexpr double STEP_INTERVAL = .25; // seconds
    constexpr int PAGES = 4;              // of 4 KB
    if (path_.empty() || !file_ || isReplaced_)
        return;
    double now = vz::Clock::get().now();
    bool hasServerJustStarted = copiesAgainAt_ == 0;
    if (hasServerJustStarted)
        copiesAgainAt_ = now + SOON;
    if (now < copiesAgainAt_)
        return;
    if (!copying_ && !beginCopy())
        return;
    int result = sqlite3_backup_step(copying_, PAGES);
    bool hasMore = result == SQLITE_OK || result == SQLITE_BUSY || result == SQLITE_LOCKED;
    if (hasMore)
        copiesAgainAt_ = now + STEP_INTERVAL;
    else
        finishCopy(result);
}

/// False when no copy can be made now.
bool WorldFile::beginCopy()
{
    double now = vz::Clock::get().now();
    if (!hasRoomForCopy()) {
        copiesAgainAt_ = now + LATER;
        vz::logError("no copy of {}: the disk is too full for it", path_);
        return false;
    }
    if (sqlite3_open((path_ + ".copy.new").c_str(), &copy_) == SQLITE_OK)
        copying_ = sqlite3_backup_init(copy_, "main", file_, "main");
    if (!copying_) {
        copiesAgainAt_ = now + SOON;
        endCopy();
    }
    return copying_ != nullptr;
}

/// Puts the new copy in the place of the old one, if it is complete. `result` is that of the last step.
void WorldFile::finishCopy(int result)
{
    copiesAgainAt_ = vz::Clock::get().now() + (result == SQLITE_DONE ? COPY_INTERVAL : LATER);
    sqlite3_backup_finish(std::exchange(copying_, nullptr));
    // Without a journal, the copy is complete in one file.
    bool isWhole =
        result == SQLITE_DONE && sqlite3_exec(copy_, "PRAGMA journal_mode = DELETE", {}, {}, {}) == SQLITE_OK;
    sqlite3_close(std::exchange(copy_, nullptr));
    if (!isWhole || std::rename((path_ + ".copy.new").c_str(), (path_ + ".copy").c_str()) != 0)
        vz::logError("no copy of {}: {}", path_, sqlite3_errstr(result));
    endCopy();
    vz::syncFolderOf(path_);
}

/// Ends copying, and deletes a copy that isn't complete.
void WorldFile::endCopy()
{
    sqlite3_backup_finish(std::exchange(copying_, nullptr));
    sqlite3_close(std::exchange(copy_, nullptr));
    if (!path_.empty())
        for (auto end : {".copy.new", ".copy.new-journal"})
            std::remove((path_ + end).c_str());
}

}
