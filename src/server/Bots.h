#pragma once
#include "server/Player.h"
#include "vz/Date.h"
#include "vz/Random.h"
#include <deque>
#include <functional>
#include <optional>

namespace server {

using vz::HOUR, vz::MINUTE;

bool isBot(int64_t id);
inline bool isBot(Player& player)
{
    return isBot(player.info().id());
}

/// Something that bots do again and again in a mode, by the same rules as players. The mode registers it:
///
///     int takeMine(Player& bot) { ... }
///     const BotRoutine mining({.name = "mine", .from = 36, .every = 20 * MINUTE, .act = takeMine});
///
/// While a bot acts, the server's clock shows the time at which it was its turn, so what bots would have done while the
/// server was off can be made up for later. They have random numbers of their own, so that they never influence a draw
/// or a fight of a player.
struct BotRoutine
{
    struct Options
    {
        const char* name;                    // unique; it is saved
        int64_t from = 1;                    // lowest level of bots that take part, usually that of the function
        int64_t every = HOUR;                // seconds after which the next bot acts
        int (*act)(Player& bot);             // returns 0, or an error code to undo its changes, like a request handler
        void (*beginDay)(Player&) = nullptr; // resets daily counters, like at(Moment::NewDay) for players
        int64_t atMost = 12;                 // how many turns are made up for after an outage
    };
    explicit BotRoutine(const Options& options);
};

/// The server's bots, so that nobody is ever alone. They are players like any other, with a name, a guild, heroes,
/// line-ups and items, so all functions work on them. Their levels grow with the server's age and keep up with its best
/// player.
class Bots
{
public:
    static constexpr int64_t FIRST_ID = 800001, COUNT = 300;

    explicit Bots(Server& server) : server_(server) {}

    std::vector<std::shared_ptr<Player>> all();
    std::shared_ptr<Player> random();
    /// Null when no bot has this id.
    std::shared_ptr<Player> find(int64_t id);
    std::vector<std::shared_ptr<Player>> ofGuild(int64_t guild);
    static std::string randomName(vz::Random& random);
    /// When the bot was last online; 0 while it is.
    static int64_t awaySince(int64_t id, int64_t now);

    using Test = std::function<bool(Player&)>;
    /// The bots that are closest to a player in level and power, the closest first; only those who pass the test.
    /// `power` is that of the line-up that fights, if it isn't the main one.
    std::vector<std::shared_ptr<Player>> bestMatches(Player& player, size_t count, const Test& test = {},
                                                     std::optional<int64_t> power = {});
    /// Random bots and players of about this player's strength.
    std::vector<std::shared_ptr<Player>> similarPlayers(Player& player, size_t count, const Test& test = {});
    std::vector<std::shared_ptr<Player>> similarBots(Player& player, size_t count);

    /// Runs all routines that are due, and sometimes chats. False as long as there is more to catch up on.
    bool step(size_t most);
    /// Lets a bot answer what a player has written to everybody, or to the guild, when no other player is online.
    void answerLater(int64_t guild, const std::string& words);
    /// Runs all routines that were due until then, `most` turns at once. False until all are done.
    bool catchUp(int64_t until, size_t most = SIZE_MAX);
    static constexpr size_t AT_ONCE = 100; // turns that fit into one step of the server
    /// A message of a bot as it is saved: without what can be computed again, such as heroes and line-ups.
    static std::string bytesOf(const google::protobuf::Message& message);

private:
    double levelOfBestBot();
    std::shared_ptr<Player> create(int64_t number);
    const std::shared_ptr<Player>& getBot(int64_t number, int64_t level, int64_t today);
    struct Turn
    {
        int64_t moment;
        const BotRoutine::Options* routine;
    };
    void updateSome();
    void schedule(int64_t until);
    void run(const BotRoutine::Options& routine, int64_t moment);
    void chat();
    void chooseChannel(Player& reader);
    void sayNextRemark();
    void say(const std::string& words);

    Server& server_;
    std::vector<std::shared_ptr<Player>> bots_{static_cast<size_t>(COUNT)}; // by number, each created on first use
    int64_t highestPlayerLevel_ = 0;
    double highestCheckedAt_ = -1; // when that was queried
    int64_t nextUpdated_ = 0;      // number of the next bot for `updateSome`
    std::deque<Turn> turns_;       // still to come
    int64_t scheduledUntil_ = 0;
    // The chat
    double nextRemarkAt_ = 0;
    int64_t remark_ = 0;           // number of the next remark
    int64_t lastSpeaker_ = 0;      // id
    int64_t guild_ = 0;            // in which they chat; 0: the world channel
    const char* answer_ = nullptr; // the next line, when it answers the last one
};

/// A quick guess of who wins, mostly the stronger one, without computing a fight.
bool wouldWin(Player& attacker, Player& defender);

}
