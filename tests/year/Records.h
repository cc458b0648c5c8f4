#pragma once
#include "vz/Json.h"
#include <map>
#include <string>
#include <vector>

/// What the program knows of the world while the server is off, to compare it with the world after the next start.
namespace year {

/// A digest of each message in a saved state, by type and key.
using Digests = std::map<std::string, uint64_t>;

/// A player's score in a ranking, such as the points of this week.
struct Score
{
    int64_t period = 0, value = 0;
};

struct PlayerRecord
{
    Digests state;
    std::map<int64_t, int64_t> items;
    std::vector<int64_t> heroes;
    int64_t id = 0, level = 0, guild = 0;
    int64_t day = 0; // the last day that has begun for him
    int64_t arenaRank = 0;
    int64_t lastMail = 0;
    std::map<std::string, Score> scores;
    std::vector<std::string> paidPrizes;                              // mail template and period
    std::map<std::string, std::vector<std::string>> acceptedRequests; // by type
};

/// What the server has used over some days.
struct Cost
{
    int64_t starts = 0, requests = 0, size = 0; // `size`: bytes of the world's file at the end
    double starting = 0, working = 0;           // seconds
};

struct Records
{
    std::map<std::string, PlayerRecord> players;
    Digests world;
    std::string atBackup; // these records as of the server's last backup copy
    std::vector<std::string> faults;
    int64_t requests = 0, accepted = 0;
    int64_t faultCount = 0; // since the beginning; `faults` has those of the last run
    bool areLost = false;   // a run was broken off: nothing after it can be judged
    int64_t size = 0;       // bytes of the world's file
    Cost last;              // of the last run
    Cost month, end;        // of ten days after the first month, and of the last ten
    double longestStep = 0;
    std::map<std::string, int64_t> acceptedByFeature;
    std::map<std::string, int64_t> mailsByTemplate;
};

NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Score, period, value)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(PlayerRecord, state, items, heroes, id, level, guild, day, arenaRank, lastMail,
                                   scores, paidPrizes, acceptedRequests)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Cost, starts, requests, size, starting, working)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Records, players, world, atBackup, faults, requests, accepted, faultCount, areLost,
                                   size, last, month, end, longestStep, acceptedByFeature, mailsByTemplate)

/// As CBOR, because JSON text can't hold the bytes of the requests.
inline std::string write(const Records& records)
{
    std::string bytes;
    vz::Json::to_cbor(records, bytes);
    return bytes;
}
inline Records readRecords(const std::string& bytes)
{
    return vz::Json::from_cbor(bytes).get<Records>();
}

}
