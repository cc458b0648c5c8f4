#pragma once
#include "vz/Json.h"
#include <map>
#include <string>
#include <vector>

/// What is remembered of the world while its server is off, to be compared with what it then says.
namespace year {

/// A digest of each message that the server keeps, by its type and key.
using Digests = std::map<std::string, uint64_t>;

/// What somebody has by which he is ranked, when he was last seen.
struct Standing
{
    int64_t period = 0, value = 0;
};

struct Life
{
    Digests state;
    std::map<int64_t, int64_t> items;
    std::vector<int64_t> heroes;
    int64_t id = 0, level = 0, guild = 0;
    int64_t day = 0; // the last that he has lived
    int64_t arenaRank = 0;
    int64_t lastLetter = 0;
    std::map<std::string, Standing> standings;
    std::vector<std::string> paid;                         // places of rankings: letter and period
    std::map<std::string, std::vector<std::string>> deeds; // requests that were accepted, to be asked again
};

/// What the server takes for some days.
struct Cost
{
    int64_t starts = 0, requests = 0, size = 0; // the last in bytes, at their end
    double starting = 0, working = 0;           // seconds
};

struct Notes
{
    std::map<std::string, Life> lives;
    Digests world;
    std::string copied; // these notes, as they were when the server had made its copy
    std::vector<std::string> faults;
    int64_t requests = 0, accepted = 0;
    int64_t told = 0; // faults so far
    int64_t size = 0; // bytes of the world's file
    Cost last;        // of the last time that the server ran
    Cost month, end;  // of ten days after a month, and of the last ones
    double longest = 0;
    std::map<std::string, int64_t> modes;   // requests that were accepted, by the file of their messages
    std::map<std::string, int64_t> letters; // by their template
};

NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Standing, period, value)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Life, state, items, heroes, id, level, guild, day, arenaRank, lastLetter, standings,
                                   paid, deeds)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Cost, starts, requests, size, starting, working)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Notes, lives, world, copied, faults, requests, accepted, told, size, last, month,
                                   end, longest, modes, letters)

/// Requests are bytes, which a written Json couldn't hold.
inline std::string write(const Notes& notes)
{
    std::string bytes;
    vz::Json::to_cbor(notes, bytes);
    return bytes;
}
inline Notes readNotes(const std::string& bytes)
{
    return vz::Json::from_cbor(bytes).get<Notes>();
}

}
