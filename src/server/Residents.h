#pragma once
#include "server/Player.h"
#include "vz/Date.h"
#include "vz/Random.h"
#include <deque>
#include <functional>

namespace server {

using vz::HOUR, vz::MINUTE;

/// The others who live on this server. They are players like any other, with name, guild, heroes, line-ups and
/// belongings, so that every rule works on them; what a mode changes of them is saved. They grow with the server's age
/// and keep up with its best player. A mode gives them a life there in one place, in its own file:
///
///     int takeMine(Player& resident) { ... }   // one of them does something, by the rules of any request
///     const Habit mining({.name = "mine", .from = 36, .every = 20 * MINUTE, .act = takeMine, .beginDay = beginDay});
///
/// While he acts the server's clock stands where it was his turn, and the chance drawn from is his own: what would have
/// happened while nobody played is made up for when time goes on, and changes no draw and no fight of a player.
struct Habit
{
    struct Options
    {
        const char* name;                    // no other's; it is saved
        int64_t from = 1;                    // the level that it takes, as a rule the function's
        int64_t every = HOUR;                // seconds: so often one of them does it, whoever it is
        int (*act)(Player& resident);        // other than 0 undoes it, as with a request
        void (*beginDay)(Player&) = nullptr; // of his counters there, as at(Moment::NewDay) does for players
        int64_t atMost = 12;                 // times that are made up for, however long nobody was there
    };
    explicit Habit(const Options& options);
};

class Residents
{
public:
    static constexpr int64_t FIRST_ID = 800001, COUNT = 300;

    explicit Residents(Server& server) : server_(server) {}

    std::vector<std::shared_ptr<Player>> all();
    std::shared_ptr<Player> any(); // by chance
    /// None who isn't one of them.
    std::shared_ptr<Player> find(int64_t id);
    static bool isOne(int64_t id);
    /// As they are called, by chance.
    static std::string someName(vz::Random& random);
    static bool isOne(Player& player) { return isOne(player.info().id()); }
    /// 0 while he is there.
    static int64_t awaySince(int64_t id, int64_t now);

    using Test = std::function<bool(Player&)>;
    /// Those who match a player best in level and power, the best match first; only those who pass the test.
    std::vector<std::shared_ptr<Player>> near(Player& player, size_t count, const Test& test = {});
    /// Some of those around him, others each time.
    std::vector<std::shared_ptr<Player>> someNear(Player& player, size_t count, const Test& test = {});
    std::vector<std::shared_ptr<Player>> ofGuild(int64_t guild);

    /// Everybody follows his habits, and now and then somebody has something to say. False as long as they are behind.
    bool step(size_t most);
    /// A lonely player has said something to everybody, or to his guild.
    void answer(int64_t guild, const std::string& words);
    /// What their habits bring up to that moment. After an outage that takes its time, so a step of the server does
    /// only so much of it; until all is done the answer is false.
    static constexpr size_t AT_ONCE = 100;
    bool live(int64_t until, size_t most = SIZE_MAX);
    /// Those of a message of theirs that can't be made anew. Heroes, line-ups and purses can.
    static std::string bytesOf(const google::protobuf::Message& message);

private:
    double highestLevel();
    int64_t levelOf(int64_t number);
    std::shared_ptr<Player> make(int64_t number);
    const std::shared_ptr<Player>& meet(int64_t number, int64_t level, int64_t today);
    struct Turn
    {
        int64_t moment;
        const Habit::Options* habit;
    };
    void getUp();
    void plan(int64_t until);
    void act(const Habit::Options& habit, int64_t moment);
    void talk();
    void speak(const std::string& words);

    Server& server_;
    std::vector<std::shared_ptr<Player>> people_{static_cast<size_t>(COUNT)}; // each made when he is first needed
    int64_t best_ = 0;                                                        // level of a player
    double bestAt_ = -1;                                                      // when it was looked up
    int64_t nextUp_ = 0;                                                      // whose turn it is to get up
    std::deque<Turn> turns_;                                                  // that are still to come
    int64_t lived_ = 0;
    double nextTalk_ = 0;
    int64_t turn_ = 0, speaker_ = 0, guild_ = 0; // where they talk; 0: on the street
    const char* answer_ = nullptr;               // comes next
};

/// Who wins when nobody watches: mostly the stronger one. Costs nothing, unlike a fight.
bool wouldWin(Player& attacker, Player& defender);

}
