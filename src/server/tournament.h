#pragma once
#include "app/rules/tournament.h"
#include "message/matches.pb.h"
#include "save/tournament.pb.h"
#include "server/Server.h"
#include <array>

// The tournament of the server. It follows the calendar, with players or without. What they can do there is in
// tournament_requests.cpp.

namespace server {

/// Takes the next step that is due, or a part of it. False when none is.
bool stepTournament(Server& server);
/// Computes anew when the next tournament begins. One that has begun goes on.
void rescheduleTournament(Server& server);

/// Once the tournament is over, sends what the player has won with bets and not claimed, by mail.
void settleBets(Player& player);

tournament::Phase phaseOf(Server& server);
/// The present tournament, or the last one. Its playoff may not have been drawn yet.
const save::Tournament& tournamentOf(Server& server);
save::Tournament& changeTournament(Server& server);
/// The last one whose playoff has been drawn; empty when there was none.
const save::Tournament& playoffOf(Server& server);
save::Tournament& changePlayoff(Server& server);

/// A match in the groups of the present tournament, by its number from 0.
const save::Match& groupMatch(Server& server, int64_t number);
save::Match& changeGroupMatch(Server& server, int64_t number);

/// Null when the player doesn't take part.
const save::MatchEntrant* entrantOf(const save::Tournament& tournament, int64_t id);
save::MatchEntrant* entrantOf(save::Tournament& tournament, int64_t id);
/// Of a match that is over.
int64_t loserOf(const save::Match& match);
/// False when the player is out, or has never been in it.
bool isStillInPlayoff(const save::Tournament& tournament, int64_t id);
/// `screen` is the match's place in its round, from 0.
const save::Match* playoffMatch(const save::Tournament& tournament, int64_t round, int64_t screen);
save::Match* playoffMatch(save::Tournament& tournament, int64_t round, int64_t screen);

/// Two teams, made from the player's main line-up.
std::array<msg::LineupRecord, 2> halvesOf(Player& player);
/// Gives a bot such teams.
void formTeams(Player& bot);
/// Whether the player has two full teams, as signing up requires.
bool hasTeams(Player& player);
/// Returns 0, or the error code.
int signUpForTournament(Player& player);

/// The input of a fight. Computing it again gives the same result.
msg::FightArg inputOf(Server& server, const save::Tournament& tournament, const save::MatchFight& fight);
/// Points of both sides.
struct MatchPoints
{
    int64_t forResult = 0, forHeroes = 0;
};
std::pair<MatchPoints, MatchPoints> pointsOf(const save::MatchFight& fight);

}
