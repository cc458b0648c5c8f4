#pragma once
#include "message/login.pb.h"
#include "save/save.pb.h"
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_backup;
struct sqlite3_stmt;

namespace server {

struct MeasureValue;

/// Keeps the world on disk, as an SQLite database that other tools can open too: a row for each message of a player,
/// and one for each player with the columns by which others search and sort. Every few hours it makes a copy,
/// FILE.copy, if there is room.
class WorldFile
{
public:
    /// Without a path nothing is stored. Throws when the world is damaged, can't be read or belongs to another server:
    /// a new world only begins where there is none. Once the journal has `journalLimit` pages, it is written into the
    /// file.
    explicit WorldFile(std::string path, int journalLimit = 1000);
    ~WorldFile();
    WorldFile(const WorldFile&) = delete;

    struct Bytes
    {
        std::string value;
    };
    using Value = std::variant<int64_t, std::string, Bytes>;

    struct Account
    {
        int64_t id;
        std::string name, token;
    };
    /// By `id` or `account`.
    std::optional<Account> find(const std::string& column, const Value& value);
    void write(const Account& account);

    /// Messages belong to a player or a bot, by number, or to 0: the whole server.
    google::protobuf::RepeatedPtrField<save::Kept> read(int64_t owner);
    void write(int64_t owner, const std::string& type, std::string value);
    /// Updates the columns by which the player is found.
    void write(const msg::QueryMyselfRes& player);
    void write(int64_t player, const MeasureValue& measured);
    void forget(int64_t player);

    /// Writes everything to the disk. False when that failed: the next call tries again.
    bool save();

    /// Runs a query and returns its first column. Each ? stands for one of the values.
    std::vector<int64_t> query(const std::string& question, const std::vector<Value>& values = {});

    /// Makes a copy of the world when it is time, a little at each call. What changes meanwhile gets into the copy,
    /// too.
    void copy();

    /// All files that can belong to a world, for deleting it.
    static std::vector<std::string> files(const std::string& path);

private:
    struct Change
    {
        std::string sql;
        std::vector<Value> values;
    };
    class Answer;

    void lock();
    bool hasSharedMemory() const;
    void open();
    void begin(const save::World* old);
    void importOldWorld(const save::World& old);
    void importOldBots(const std::string& message);
    void importOldPlayer(const save::Player& player, int64_t day);
    Answer run(const std::string& sql, const std::vector<Value>& values = {});
    void writeAll();
    void beginJournal();
    bool isOwnJournal(int64_t saveInFile) const;
    void numberSave(int64_t number);
    void dropJournal();
    bool hasOtherWorld() const;
    bool mustCheckWorld(std::filesystem::file_time_type written) const;
    void checkFileInPlace();
    void recreateFile();
    void closeWithoutCheckpoint();
    void close();
    bool hasRoomForCopy() const;
    bool beginCopy();
    void finishCopy(int result);
    void endCopy();

    std::string path_;
    int journalLimit_;
    int lock_ = -1;
    sqlite3* file_ = nullptr;
    std::unordered_map<std::string, sqlite3_stmt*> prepared_;
    std::map<std::pair<int64_t, std::string>, Change> changes_; // to be saved; of each row only the last change
    int64_t save_ = 0;                                          // the number of the last one
    int journalPages_ = 0;
    bool hasJournal_ = false;
    std::filesystem::file_time_type written_; // the file's time at the last check
    bool isReplaced_ = false;                 // then another file was in its place
    sqlite3* copy_ = nullptr;
    sqlite3_backup* copying_ = nullptr;
    double copiesAgainAt_ = 0; // more pages, or another copy; 0: the server has just started
};

}
