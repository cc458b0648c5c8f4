#pragma once
#include "server/Player.h"
#include <functional>
#include <set>

namespace server {

struct Room;
enum class RoomChange { Joined = 1, Left, Ready, NotReady, PutOut, Shadow, Leads };

/// What the rooms of a mode are like. It says to the members, in its own messages, what happens there:
///
///     const RoomMode mode{.seats = 3, .changed = tell, .start = fight};
struct RoomMode
{
    size_t seats;
    /// The room is already as it is from now on. Who has joined, left or got ready by a request of his own hears of it
    /// by the answer; who was put out has to be told.
    void (*changed)(Room& room, RoomChange change, Player& who);
    /// Everybody is ready, and it is for the room itself to set out: a resident leads, or it was told to.
    void (*start)(Server& server, Room& room);
    bool isLedFromAbove = false; // whenever somebody goes, the first seat leads; else only when the leader goes
};

/// Some who set out together: who sits where, who leads, who is ready.
struct Room
{
    struct Seat
    {
        int64_t player = 0; // 0: free
        bool isReady = false;
        bool isShadow = false; // a copy of somebody who sits in another seat
        double lostSince = 0;  // his line; 0 while he is here
    };

    const RoomMode* mode;
    int64_t id;
    int64_t aim; // what for, in the mode's own numbers
    int64_t leader;
    std::vector<Seat> seats;
    bool isOpen = true; // to whoever comes by; else to the invited alone
    bool isForGuild = false;
    bool startsItself = false;
    save::Talk talk;

    std::set<int64_t> unwelcome = {}; // residents who were put out
    double next = 0;                  // when one of the residents does something
    double lastOut = 0;               // when they last set out

    size_t taken() const;
    bool isFull() const { return taken() == seats.size(); }
    /// All but the leader, who says when.
    bool isReady() const;
    Seat* seatOf(int64_t player); // his own, no shadow's
    bool hasPlayers() const;      // besides residents
    /// So that a second tap doesn't send them off twice.
    bool hasJustSetOut() const;
};

/// In which he stands there, a row of `hero_model_info`. Who has never chosen one looks like the head he shows.
int64_t figureOf(Player& player);

/// All rooms of the server, of every mode. Nobody sits in two. Residents come within seconds, get ready and talk; a
/// player who wants in gets the seat of one of them. What answers a number refuses, with its text, and changes nothing.
///
/// Rooms end with the server: who comes back finds himself outside.
class Rooms
{
public:
    explicit Rooms(Server& server) : server_(server) {}

    Room* find(const RoomMode& mode, int64_t id);
    Room* find(const RoomMode& mode, const std::function<bool(const Room&)>& test);
    /// In which he sits; none when it is another mode's.
    Room* of(const RoomMode& mode, Player& player);
    /// He sits in some room.
    bool isTaken(Player& player) { return roomOf(player.info().id()) != nullptr; }
    /// Those that are open, the fullest first and those without a free seat last. Residents keep some going around the
    /// one who looks.
    std::vector<Room*> list(const RoomMode& mode, int64_t aim, Player& viewer);
    /// How many that would be, without a look.
    int64_t count(const RoomMode& mode, int64_t aim) const;

    /// Who is in one for the same already stays there.
    int open(const RoomMode& mode, int64_t aim, Player& leader);
    int enter(Room* room, Player& player, bool isInvited = false);
    /// The first in the list that takes him, else one of his own.
    int enterAny(const RoomMode& mode, int64_t aim, Player& player);
    int leave(const RoomMode& mode, Player& player);
    int putOut(Room* room, Player& leader, int64_t who);
    int setReady(Room* room, Player& player, bool isReady);
    int addShadow(Room* room, Player& owner, size_t seat);
    /// Whoever sits on seat k from now on sat on `order[k]` before.
    int arrange(Room* room, Player& leader, const std::vector<size_t>& order);
    /// Residents take all free seats at once.
    int fill(Room* room, Player& leader);
    /// They have set out and come back: everybody but the leader has to get ready anew.
    void rest(Room& room);

    int say(Room* room, Player& speaker, msg::ClientTalkMessage line);

    /// Everybody in it, once, from the first seat on.
    std::vector<std::shared_ptr<Player>> members(const Room& room);
    void tell(const Room& room, const Message& message, const Player* but = nullptr);

    void step();

private:
    Room* roomOf(int64_t player);
    bool isIn(const RoomMode& mode, int64_t aim, Player& player);
    int64_t countOpen(const RoomMode& mode, int64_t aim) const;
    Room& make(const RoomMode& mode, int64_t aim, Player& leader);
    void seat(Room& room, Player& player);
    void remove(Room& room, int64_t who, RoomChange how);
    void note(Room& room, int64_t notice, Player& who);
    void answer(Room& room);
    void dropLost(Room& room);
    void live(Room& room);
    void pass(Room& room);
    bool getReady(Room& room);
    bool join(Room& room);

    Server& server_;
    std::map<int64_t, Room> rooms_;
    int64_t last_ = 0;
    double next_ = 0;
};

}
