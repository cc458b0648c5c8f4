/*
 * Keeps the record against which a world is checked after its server was killed or its file was
 * replaced. A change adds a numbered state and writes that number into the rows it touches; the
 * caller then saves and calls `confirm`. Later `stateOf` reads the number back and compares the
 * rows with the record, and `goOn` accepts only a state from the last confirmed to the last
 * attempted one, or that of a restored copy.
 */
#include "History.h"
#include "server/Measure.h"
#include "server/WorldFile.h"
#include <filesystem>
#include <fmt/ranges.h>
#include <sqlite3.h>
#include <sys/mman.h>
#include <zlib.h>

namespace powercut {

constexpr int SERVER = 0; // the owner of the message with the state's number; the others are players
constexpr const char* TYPE = "powercut.State";

/// The message that an owner got in a state: it begins with the state's number. Some are so long that SQLite keeps them
/// in pages of their own.
static std::string messageOf(int owner, int state)
{
    constexpr int64_t SHORT = 3000, LONG = 40'000; // bytes
    vz::Random random(static_cast<uint64_t>(state) * 64 + static_cast<uint64_t>(owner));
    bool isLong = random.between(1, 8) == 1;
    auto size = random.between(0, isLong ? LONG : SHORT);
    auto message = fmt::format("{} of {}: ", state, owner);
    for (int64_t i = 0; i < size; i++)
        message += static_cast<char>('a' + (state * 31 + owner * 7 + i) % 26);
    return message;
}

// The first call must come before any fork: children inherit the mapping, whereas one made in a
// child would be its own. No constructor runs; the system hands out zeroed pages, which makes
// state 0 one without players. Pages take up memory only once they are touched.
History& History::get()
{
    constexpr int SHARED = MAP_SHARED | MAP_ANONYMOUS | MAP_NORESERVE;
    static auto history = static_cast<History*>(mmap(nullptr, sizeof(History), PROT_READ | PROT_WRITE, SHARED, -1, 0));
    return *history;
}

void History::clear()
{
    last_ = 0;
    goOnFrom(0);
}

// Leaves `last_` alone, so the numbers of abandoned states aren't used again.
void History::goOnFrom(int state)
{
    confirmed = attempted = state;
    restored = NONE;
}

// Builds on the attempted state, which needn't be the one numbered before. After going back from 7
// to 4, the new state is 8 and its `previous` is 4.
History::State& History::add()
{
    if (++last_ == MAXIMUM)
        throw std::runtime_error("the world has had too many states");
    auto& state = states_[static_cast<size_t>(last_)];
    state = states_[static_cast<size_t>(+attempted)];
    state.previous = attempted;
    return state;
}

void History::change(server::WorldFile& world, vz::Random& random)
{
    auto& state = add();
    world.write(SERVER, TYPE, messageOf(SERVER, last_));
    bool isMuch = random.between(1, 10) == 1;
    for (auto changes = random.between(0, isMuch ? PLAYERS : 5); changes > 0; changes--) {
        int id = static_cast<int>(random.between(1, PLAYERS));
        bool leaves = random.between(1, 10) == 1;
        // A player can be drawn twice in one change; the last draw then counts.
        state.changed[static_cast<size_t>(id)] = leaves ? 0 : last_;
        if (leaves) {
            world.forget(id);
            continue;
        }
        msg::QueryMyselfRes role;
        role.mutable_player()->set_id(id);
        role.mutable_player()->set_level(last_);
        world.write({id, std::to_string(id), "token"});
        world.write(role);
        world.write(id, server::MeasureValue{server::measures().front()->name, 0, last_});
        world.write(id, TYPE, messageOf(id, last_));
    }
    // Set before the caller saves, so a server that dies while saving may have left either state.
    attempted = last_;
}

void History::change(sqlite3* file)
{
    bool isCertain = confirmed > 0 && attempted == confirmed && restored == NONE;
    if (!isCertain) // what the file holds now
        return;
    add();
    auto message = messageOf(SERVER, last_);
    auto sum = crc32_z(0, reinterpret_cast<const Bytef*>(message.data()), message.size());
    // The message has no quotes that would need escaping. The players' rows stay as they are,
    // which fits the record that `add` has copied.
    auto sql =
        fmt::format("UPDATE message SET value = CAST('{}' AS BLOB), sum = {} WHERE owner = {}", message, sum, SERVER);
    attempted = last_;
    bool isDone = sqlite3_exec(file, sql.c_str(), nullptr, nullptr, nullptr) == SQLITE_OK;
    isDone ? confirm() : goOnFrom(confirmed);
}

int History::stateOf(server::WorldFile& world) const
{
    auto stateIn = [&](int owner) {
        auto messages = world.read(owner);
        int state = messages.empty() ? 0 : std::stoi(messages[0].value());
        if (messages.size() > 1 || (state && messages[0].value() != messageOf(owner, state)))
            throw std::runtime_error(fmt::format("the message of {} isn't what was written", owner));
        return state;
    };
    // The server's message names the state, and everything else must fit it. If the record has 3
    // for a player in state 7, his message, level and measure must all be from state 3. The
    // queries read whole tables, so leftover rows of a player who left are noticed too.
    int state = stateIn(SERVER);
    if (state > last_)
        throw std::runtime_error(fmt::format("there was no state {}", state));
    std::vector<int64_t> ids, changed;
    for (int id = 1; id <= PLAYERS; id++) {
        int right = states_[static_cast<size_t>(state)].changed[static_cast<size_t>(id)];
        if (int found = stateIn(id); found != right)
            throw std::runtime_error(
                fmt::format("state {} is mixed: player {} is of {} instead of {}", state, id, found, right));
        if (right)
            ids.push_back(id), changed.push_back(right);
    }
    auto expect = [&](const char* query, const std::vector<int64_t>& right) {
        if (auto found = world.query(query); found != right)
            throw std::runtime_error(fmt::format("state {} is mixed: {} gives {} instead of {}", state, query,
                                                 fmt::join(found, " "), fmt::join(right, " ")));
    };
    expect("SELECT id FROM player ORDER BY id", ids);
    expect("SELECT level FROM player ORDER BY id", changed);
    expect("SELECT value FROM measure ORDER BY player", changed);
    return state;
}

int History::stateOf(const std::string& path) const
{
    // Opening a world can change its files, so copies are opened instead, with the journal, which
    // may hold the newest state. The temporary world is closed again before its files are removed.
    std::string place = path + ".seen";
    for (std::string end : {"", "-wal"})
        if (std::filesystem::exists(path + end))
            std::filesystem::copy_file(path + end, place + end);
    int state = stateOf(*std::make_unique<server::WorldFile>(place));
    for (auto& file : server::WorldFile::files(place))
        std::filesystem::remove(file);
    return state;
}

// Follows `previous` instead of comparing numbers. If 8 was made from 4, then 6 isn't between 4
// and 8, as it belongs to an abandoned line. The walk ends because `previous` is always the
// smaller number.
bool History::isBetween(int state, int first, int last) const
{
    while (last != state && last > first)
        last = states_[static_cast<size_t>(last)].previous;
    return last == state;
}

void History::goOn(server::WorldFile& world)
{
    int state = stateOf(world);
    if (state != restored && !isBetween(state, confirmed, attempted))
        throw std::runtime_error(fmt::format("it is in state {}, though {} was confirmed and {} is the last", state,
                                             +confirmed, +attempted));
    // An attempted state that was found counts as confirmed from here on.
    goOnFrom(state);
}

}
