#pragma once
#include "app/rules/tournament.h"
#include "message/matches.pb.h"
#include "save/tournament.pb.h"
#include "server/Server.h"
#include <array>

// The tournament of the server. Its course follows the calendar, with players or without; what they ask for and do
// there stands in tournament_visitors.cpp.

namespace server {

/// Takes the next step that is due, or a part of it. False when none is.
bool stepTournament(Server& server);

/// What he has won with his bets and left there comes by letter once the tournament is over.
void settleBets(Player& player);

tournament::Phase phaseOf(Server& server);
/// The one that is on, or was last. Its playoff may still have to come.
const save::Tournament& tournamentOf(Server& server);
save::Tournament& changeTournament(Server& server);
/// The last one whose playoff has been drawn; empty when there was none.
const save::Tournament& playoffOf(Server& server);
save::Tournament& changePlayoff(Server& server);

/// A match in the groups of the present tournament, by its number from 0.
const save::Match& groupMatch(Server& server, int64_t number);
save::Match& changeGroupMatch(Server& server, int64_t number);

/// None who doesn't take part.
const save::MatchEntrant* entrantOf(const save::Tournament& tournament, int64_t id);
save::MatchEntrant* entrantOf(save::Tournament& tournament, int64_t id);
/// Not who is out, or never was in it.
bool isInPlayoff(const save::Tournament& tournament, int64_t id);
const save::Match* playoffMatch(const save::Tournament& tournament, int64_t round, int64_t screen);
save::Match* playoffMatch(save::Tournament& tournament, int64_t round, int64_t screen);

/// Two whole teams, as it takes to sign up. Residents put theirs together here.
bool hasTeams(Player& player);
/// Two teams out of those with whom he travels.
std::array<msg::LineupRecord, 2> halvesOf(Player& player);
/// 0, or why not.
int enterTournament(Player& player);

/// What the fight was fought from: the same input gives the same fight.
msg::FightArg inputOf(Server& server, const save::Tournament& tournament, const save::MatchFight& fight);
/// Points of both sides.
struct MatchPoints
{
    int64_t base = 0, more = 0;
};
std::pair<MatchPoints, MatchPoints> pointsOf(const save::MatchFight& fight);

}
