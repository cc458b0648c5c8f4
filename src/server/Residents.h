#pragma once
#include "server/Player.h"
#include "vz/Date.h"
#include "vz/Random.h"
#include <deque>
#include <functional>

namespace server {

using vz::HOUR, vz::MINUTE;

/// The server's bots, so that nobody is ever alone. They are players like any other, with name, guild, heroes, line-ups
/// and belongings, so all rules work on them, and what a mode changes of them is saved. They grow with the server's age
/// and keep up with its best player. A mode makes them take part in a file of its own:
///
///     int takeMine(Player& bot) { ... }   // one of them does something, by the rules of any request
///     const BotRoutine mining({.name = "mine", .from = 36, .every = 20 * MINUTE, .act = takeMine, .beginDay =
///     beginDay});
///
/// While a bot acts, the server's clock shows the time at which it was its turn, and it has random numbers of its own.
/// So everything that would have happened while the server was off can be made up for later, and bots never influence a
/// draw or a fight of a player.
struct BotRoutine
{
    struct Options
    {
        const char* name;                    // unique; it is stored
        int64_t from = 1;                    // the least level, as a rule that of the function
        int64_t every = HOUR;                // seconds after which the next one of them does it
        int (*act)(Player& bot);             // returns anything but 0 to undo it, like a request
        void (*beginDay)(Player&) = nullptr; // for its daily counters, like at(Moment::NewDay) for players
        int64_t atMost = 12;                 // times that are made up for, however long the server was off
    };
    explicit BotRoutine(const Options& options);
};

class Residents
{
public:
    static constexpr int64_t FIRST_ID = 800001, COUNT = 300;

    explicit Residents(Server& server) : server_(server) {}

    std::vector<std::shared_ptr<Player>> all();
    std::shared_ptr<Player> any(); // by chance
    /// Null when no bot has this number.
    std::shared_ptr<Player> find(int64_t id);
    static bool isOne(int64_t id);
    /// A random name in their style.
    static std::string randomName(vz::Random& random);
    static bool isOne(Player& player) { return isOne(player.info().id()); }
    /// When the bot was last here; 0 while it is.
    static int64_t awaySince(int64_t id, int64_t now);

    using Test = std::function<bool(Player&)>;
    /// Those who match a player best in level and power, the best match first; only those who pass the test.
    std::vector<std::shared_ptr<Player>> bestMatches(Player& player, size_t count, const Test& test = {});
    /// Random bots and players of about this player's strength.
    std::vector<std::shared_ptr<Player>> similarPlayers(Player& player, size_t count, const Test& test = {});
    std::vector<std::shared_ptr<Player>> ofGuild(int64_t guild);

    /// Lets all bots do what is due, and sometimes chat. False as long as there is more to catch up on.
    bool step(size_t most);
    /// A player has written to everybody, or to the guild, and nobody else is there to answer.
    void answer(int64_t guild, const std::string& words);
    /// Makes up for everything that is due until that moment. After a long outage that takes time, so a step of the
    /// server does at most so much of it. False until all is done.
    static constexpr size_t AT_ONCE = 100;
    bool catchUp(int64_t until, size_t most = SIZE_MAX);
    /// Writes a message of a bot for the file, without what can be computed again: heroes, line-ups and purses.
    static std::string bytesOf(const google::protobuf::Message& message);

private:
    double highestLevel();
    int64_t levelOf(int64_t number);
    std::shared_ptr<Player> make(int64_t number);
    const std::shared_ptr<Player>& getBot(int64_t number, int64_t level, int64_t today);
    struct Turn
    {
        int64_t moment;
        const BotRoutine::Options* habit;
    };
    void updateSome();
    void plan(int64_t until);
    void act(const BotRoutine::Options& habit, int64_t moment);
    void talk();
    void speak(const std::string& words);

    Server& server_;
    std::vector<std::shared_ptr<Player>> people_{static_cast<size_t>(COUNT)}; // each created on first use
    int64_t best_ = 0;                                                        // level of a player
    double bestCheckedAt_ = -1;                                               // when it was looked up
    int64_t nextUpdated_ = 0;                                                 // the next to be updated by `updateSome`
    std::deque<Turn> turns_;                                                  // still to come
    int64_t plannedUntil_ = 0;
    double nextTalk_ = 0;
    int64_t turn_ = 0, speaker_ = 0, guild_ = 0; // the guild in which they chat; 0: the world channel
    const char* answer_ = nullptr;               // comes next
};

/// A quick guess of who wins, mostly the stronger one, without computing a fight.
bool wouldWin(Player& attacker, Player& defender);

}
