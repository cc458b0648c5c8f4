#pragma once
#include "vz/Random.h"
#include <array>
#include <atomic>
#include <string>

struct sqlite3;
namespace server {
class WorldFile;
}

namespace powercut {

/// All states that a world has had. They are numbered, and the world itself holds the number, so whatever is found
/// later can be compared with what it was. All processes of a run share it.
class History
{
public:
    static History& get();

    /// Begins a new world: state 0, without any players.
    void clear();

    /// Changes some players. From now on the file may hold the new state; once that is confirmed, it must.
    void change(server::WorldFile& world, vz::Random& random);
    void confirm() { confirmed = +attempted; }
    /// Makes a new state by SQL, as another tool could, and confirms it, unless the file is in use.
    void change(sqlite3* file);

    /// Finds out the state in which a world is. Throws unless every row is as it was then.
    int stateOf(server::WorldFile& world) const;
    /// The same for files that must stay as they are.
    int stateOf(const std::string& path) const;
    /// Whether the state is one of these two, or came between them.
    bool isBetween(int state, int first, int last) const;

    /// Goes on from the state in which the server finds its world. Throws when something confirmed is missing.
    void goOn(server::WorldFile& world);
    void goOnFrom(int state);

    int states() const { return last_; }

    static constexpr int NONE = -1;
    std::atomic<int> confirmed, attempted; // the states that the file must have reached, and may have reached
    std::atomic<int> restored;             // the state of a copy that may have taken its place, or NONE
    const char* doing;                     // what the server does at the moment

private:
    static constexpr int PLAYERS = 38, MAXIMUM = 200'000;
    struct State
    {
        int previous;
        std::array<int, PLAYERS + 1> changed; // for each player the state in which he last was; 0 when he doesn't exist
    };

    State& add();

    int last_;
    std::array<State, MAXIMUM> states_;
};

}
