#pragma once
#include "server/Player.h"
#include <functional>
#include <set>

namespace server {

struct Room;
enum class RoomChange { Joined = 1, Left, Ready, NotReady, Kicked, Ghost, BecameLeader };

/// What is special about the rooms of a mode. The mode notifies the members with messages of its own:
///
///     const RoomMode mode{.seats = 3, .changed = tell, .start = fight};
struct RoomMode
{
    size_t seats;
    /// Called after a change, for the mode to notify the members. A player who joined, left or got ready knows by the
    /// reply to the request; one who was kicked must be told.
    void (*changed)(Room& room, RoomChange change, Player& who);
    /// Called when everybody is ready and no player has to start it: a bot leads, or the room starts by itself.
    void (*start)(Server& server, Room& room);
    bool firstSeatLeads = false; // whenever somebody leaves, the first seat leads; else only when the leader leaves
};

/// Players who gather for a fight: who sits where, who leads, who is ready.
struct Room
{
    struct Seat
    {
        int64_t player = 0; // 0: free
        bool isReady = false;
        bool isGhost = false;         // a copy of a player who sits in another seat
        double disconnectedSince = 0; // when the connection was lost; 0 while it is open
    };

    const RoomMode* mode;
    int64_t id;
    int64_t aim; // what they gather for, in numbers of the mode
    int64_t leader;
    std::vector<Seat> seats;
    bool isOpen = true; // to everybody; else only to those who are invited
    bool isForGuild = false;
    bool autoStarts = false;
    save::Talk talk;

    std::set<int64_t> kickedBots = {};
    double botsActAt = 0;      // when a bot next does something
    double lastFightBegan = 0; // set by modes that ask `hasFightJustBegun`

    size_t taken() const;
    bool isFull() const { return taken() == seats.size(); }
    /// The members whom players outside see. In a full room with players one bot is missing, because it makes room for
    /// whoever enters.
    std::vector<int64_t> shownMembers() const;
    /// Everybody but the leader is ready.
    bool isReady() const;
    Seat* seatOf(int64_t player); // not that of a copy
    bool hasPlayers() const;      // not only bots
    /// A fight has begun a moment ago: a second tap must not begin another.
    bool hasFightJustBegun() const;
};

/// The figure that stands for the player, a row of `hero_model_info`: the chosen one, or that of the avatar.
int64_t figureOf(Player& player);

/// All rooms of the server, of every mode. A player is in one at a time. Bots join within seconds, get ready and chat;
/// they make room for players. Functions that return a number return 0 or the id of a text that says why not: then
/// nothing has changed.
///
/// Rooms aren't saved: after a restart of the server everybody is outside.
class Rooms
{
public:
    explicit Rooms(Server& server) : server_(server) {}

    Room* find(const RoomMode& mode, int64_t id);
    Room* find(const RoomMode& mode, const std::function<bool(const Room&)>& test);
    /// The player's room of this mode, or null.
    Room* of(const RoomMode& mode, Player& player);
    bool isInAnyRoom(Player& player) { return roomOf(player.info().id()) != nullptr; }
    /// Open rooms, the fullest first and full ones last. Bots keep some open for the player who looks.
    std::vector<Room*> list(const RoomMode& mode, int64_t aim, Player& viewer);
    /// How many rooms `list` would give, without opening new ones.
    int64_t count(const RoomMode& mode, int64_t aim) const;

    /// A player who is in a room with the same aim stays there.
    int open(const RoomMode& mode, int64_t aim, Player& leader);
    int enter(Room* room, Player& player, bool isInvited = false);
    /// Enters the first open room, or opens a new one.
    int enterAny(const RoomMode& mode, int64_t aim, Player& player);
    int leave(const RoomMode& mode, Player& player);
    int kickMember(Room* room, Player& leader, int64_t who);
    int setReady(Room* room, Player& player, bool isReady);
    /// Puts a ghost on a free seat: a copy of a member, which fights like one member more.
    int addGhost(Room* room, Player& owner, size_t seat);
    /// Rearranges the seats: seat k gets the player of seat `order[k]`.
    int arrange(Room* room, Player& leader, const std::vector<size_t>& order);
    /// Fills all free seats with bots.
    int fill(Room* room, Player& leader);
    /// Before the next fight everybody but the leader has to get ready again.
    void resetReady(Room& room);

    int say(Room* room, Player& speaker, msg::ClientTalkMessage line);

    /// Everybody in the room, in the order of the seats, without ghosts.
    std::vector<std::shared_ptr<Player>> members(const Room& room);
    void send(const Room& room, const Message& message, const Player* but = nullptr);

    /// Removes players who have lost their connection, lets bots act, and closes empty rooms.
    void step();

private:
    Room* roomOf(int64_t player);
    bool isIn(const RoomMode& mode, int64_t aim, Player& player);
    void leaveAny(Player& player);
    int64_t countOpen(const RoomMode& mode, int64_t aim) const;
    Room& create(const RoomMode& mode, int64_t aim, Player& leader);
    void takeSeat(Room& room, Player& player);
    void remove(Room& room, int64_t who, RoomChange how);
    void announce(Room& room, int64_t notice, Player& who);
    void answerAsBot(Room& room);
    void removeDisconnected(Room& room);
    void actAsBot(Room& room);
    void scheduleBots(Room& room);
    bool readyNextBot(Room& room);
    bool addBot(Room& room);

    Server& server_;
    std::map<int64_t, Room> rooms_;
    int64_t lastId_ = 0;
    double nextStepAt_ = 0;
};

}
