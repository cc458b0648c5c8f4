#pragma once
#include "RandomPlayer.h"
#include "server/Server.h"

namespace year {

/// One run of the server, from its start to its end.
struct Plan
{
    std::string save;
    int64_t day = 0;                  // since the beginning
    int64_t start = 0;                // by the machine's clock
    int64_t seconds = 0;              // its shortest duration
    int64_t requestsEach = 0;         // for each player
    std::vector<std::string> players; // they play one after the other
    std::string newTimeZone;          // set by the operators; empty: unchanged
    bool isClockAhead = false;
    bool isKilled = false; // ends without saving
    uint64_t seed = 0;
};

class ServerRun
{
public:
    ServerRun(const Plan& plan, Records& records);

    void run();

private:
    void step();
    void advance(double seconds);
    void addFault(const std::string& what);
    void compareWithRecords();
    void play(const std::string& name);
    void startDay(RandomPlayer& player);
    void addScores(server::Player& player);
    void setUpNewPlayer(RandomPlayer& player);
    void recordAll();
    void recordAtBackup();

    const Plan& plan_;
    Records& records_;
    std::unique_ptr<server::Server> server_;
    RandomPlayer* current_ = nullptr; // who plays now, after his prizes have been checked
    uint64_t backupInode_ = 0;        // tells whether the server has made a new copy
};

}
