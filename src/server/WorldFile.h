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

struct Measured;

/// Keeps the world on disk, as a database that `sqlite3` and other tools open too: a row for each message of everybody,
/// and one for each player with what others look for or sort by. Now and then a copy is made beside it, FILE.copy,
/// where it fits.
class WorldFile
{
public:
    /// Without a path everything is forgotten at the end. Throws when there is a world that is damaged, can't be read
    /// or belongs to another server: only who has no world may begin a new one.
    explicit WorldFile(std::string path);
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

    /// Messages belong to a player, to a resident, or to 0: the server.
    google::protobuf::RepeatedPtrField<save::Kept> read(int64_t owner);
    void write(int64_t owner, const std::string& type, std::string value);
    /// Where others find him.
    void write(const msg::QueryMyselfRes& player);
    void write(int64_t player, const Measured& measured);
    void forget(int64_t player);

    /// All that was written is on the disk when this answers true. What isn't comes with the next time.
    bool save();

    /// For those who look for somebody: the first column of the answer. Each ? stands for one of the values.
    std::vector<int64_t> ask(const std::string& question, const std::vector<Value>& values = {});

    /// Goes on with the copy, a little at each call.
    void copy();

    /// Everything that it may write, for who wants to remove a world.
    static std::vector<std::string> files(const std::string& path);

private:
    struct Change
    {
        std::string sql;
        std::vector<Value> values;
    };
    class Answer;

    void lock();
    void open();
    void begin(const save::World* old);
    void take(const save::World& old);
    Answer run(const std::string& sql, const std::vector<Value>& values = {});
    void writeAll();
    void beginJournal();
    void numberJournal(int64_t number);
    void emptyJournal();
    void dropJournal();
    void mindPlace();
    void putBack();
    void leave();
    void close();
    bool hasRoomForCopy() const;
    void endCopy();

    std::string path_;
    int lock_ = -1;
    sqlite3* file_ = nullptr;
    std::unordered_map<std::string, sqlite3_stmt*> prepared_;
    std::map<std::pair<int64_t, std::string>, Change> changes_; // to be saved; the last one of each row counts
    int64_t journal_ = 0;                                       // its number
    int journalPages_ = 0;
    bool isJournalEmpty_ = false, hasJournal_ = false;
    std::filesystem::file_time_type written_;
    bool isReplaced_ = false;
    sqlite3* copy_ = nullptr;
    sqlite3_backup* copying_ = nullptr;
    double nextCopy_ = 0;
};

}
