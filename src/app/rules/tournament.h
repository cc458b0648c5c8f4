#pragma once
#include "app/config/Setting.h"
#include <google/protobuf/message.h>

/// Rules of the server tournament that client and server share.
namespace tournament {

/// `match_state`
enum Phase : int64_t {
    SIGN_UP,
    GROUPS_SOON,
    GROUPS,
    PLAYOFF_SOON,
    PLAYOFF,
    FINAL_SOON,
    FINAL,
    CLOSED = 99,
    WAITING = 999, // for the next one
    CHAMPION = 1000
};

/// Entries of the setting `MATCH_SCHEDULE`, from 1.
enum Time {
    SIGN_UP_OPENS = 1,
    GROUPS_ARE_DRAWN,
    GROUPS_BEGIN,
    PLAYOFF_IS_DRAWN,
    PLAYOFF_BEGINS,
    FINAL_IS_NEAR,
    FINAL_BEGINS
};

inline constexpr int64_t GROUP_COUNT = 8, GROUP_SIZE = 8, GROUP_ROUNDS = GROUP_SIZE - 1;
inline constexpr int64_t PLAYOFF_SIZE = 32, FINAL_ROUND = 4; // rounds count from 0
inline constexpr int64_t TEAM_SIZE = 3;
inline constexpr int64_t MAX_RED_PACKETS = 5; // that a player can take

/// The midnight at the start of a tournament day: today's, or that of the next one. Tournaments take place on the third
/// and the seventh day of a server, then every Wednesday and Saturday.
int64_t nextTournamentDay(int64_t serverOpened, int64_t now);

/// `day` is the midnight that begins it. Rounds count from 0.
int64_t timeOf(int64_t day, Time time);
int64_t groupRoundTime(int64_t day, int64_t round);
int64_t playoffRoundTime(int64_t day, int64_t round);
int64_t endTime(int64_t day);
Phase phaseAt(int64_t day, int64_t now);

/// By how many percent morale raises a team's hp and attack.
inline int64_t moraleBonus(int64_t morale)
{
    return morale / 5;
}

/// Cheers cost diamonds, raise a team's morale, and throw red packets with prizes to other players.
struct Cheering
{
    int64_t maxMorale, moralePerCheer;
    int64_t prizeDrop;  // what is in a red packet
    int64_t redPackets; // thrown by one cheer
    std::vector<Setting::Numbers> prices;

    /// The price of `times` more cheers.
    int64_t price(int64_t morale, int64_t times = 1) const;
};
/// The final has values of its own.
Cheering cheeringOf(bool isFinal);

/// Points for a fight in the group stage. The winner gets more for each hero who is still standing, the loser for each
/// of the winner's who has fallen.
struct GroupPoints
{
    int64_t won, lost;
    int64_t eachStanding, eachFallen;
};
GroupPoints groupPoints();

struct BetTerms
{
    int64_t mostPerRound;        // bets
    int64_t stake, right, wrong; // gold: the price of a bet, and what a right and a wrong one bring
};
BetTerms betTerms();

// The protocol leaves open what the records in the tournament's messages hold, so tournament.proto declares them
// without fields. matches.proto has a message with fields for each; on the wire both are the same.

/// Reads such a record as its message with fields.
template<class Record>
Record withFields(const google::protobuf::Message& record)
{
    Record whole;
    whole.ParseFromString(record.SerializeAsString());
    return whole;
}
/// Writes a message with fields into such a record.
inline void write(google::protobuf::Message& record, const google::protobuf::Message& whole)
{
    record.MergeFromString(whole.SerializeAsString());
}

}
