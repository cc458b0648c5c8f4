#pragma once
#include "app/rules/protocol.h"
#include "server/Player.h"
#include "vz/Random.h"
#include <functional>

namespace server {

using Results = google::protobuf::RepeatedPtrField<msg::FightResult>;

// A fight that the player fights and the server verifies:
//
//     int challenge(Player& player, const msg::TowerFightChallengeReq& request, msg::TowerFightChallengeRes& reply)
//     {
//         ... // who may fight, and against whom
//         *reply.mutable_fight_arg() = fightAgainst(player, FIGHT_TYPE_TOWER, LINEUP_TYPE_TOWER, groups);
//         return begin(player, request, reply);
//     }
//     int complete(Player& player, const msg::TowerFightCompleteReq& request, msg::TowerFightCompleteRes& reply)
//     {
//         return finish<msg::TowerFightChallengeRes>(player, request.result(), reply, [&](bool isWon) {
//             if (isWon)
//                 *reply.mutable_prizes() = pass(player);
//             return 0;
//         });
//     }
//
// A fight that the server decides alone, for the client to look at:
//
//     auto fight = fightBetween(player, FIGHT_TYPE_RH, LINEUP_TYPE_MAIN, other, LINEUP_TYPE_MAIN);
//     *reply.mutable_fight_result() = computeWithReport(player.server, fight)[0];
//
// Everybody can watch it by the result's `reporter_id`.

/// The player's heroes as they go into a fight.
msg::FightTeamInfo teamOf(Player& player, int64_t lineup);
/// The same team as it is shown to others.
msg::ClientSimpleLineup publicTeam(const msg::FightTeamInfo& team);
inline msg::ClientSimpleLineup publicTeam(Player& player, int64_t lineup)
{
    return publicTeam(teamOf(player, lineup));
}
/// A rough guess of the damage that the player's line-up does to a boss in one fight, without computing a fight.
double estimatedDamage(Player& player);
/// A fight of that line-up against one monster group after the other. The client asks for the player's team once more;
/// a mode that makes it stronger than it is marks it with TEAM_SOURCE_SPECIFY, so that it stays as it is sent.
msg::FightArg fightAgainst(Player& player, int64_t type, int64_t lineup, const std::vector<int64_t>& groups);
/// A fight that the server decides alone: the main line-up fights by itself.
msg::FightArg autoFight(Player& player, int64_t type, const std::vector<int64_t>& groups);

/// A fight in which both sides fight by themselves.
msg::FightArg fightBetween(Player& player, int64_t type, int64_t lineup, Player& other, int64_t otherLineup);
/// The same between saved teams.
msg::FightArg fightBetween(int64_t type, const msg::FightTeamInfo& attacker, const msg::FightTeamInfo& defender,
                           vz::Random& random);

/// For fights that are paid for at their end. Keeps the random seed until then, so that nobody quits a fight to try
/// again with better luck.
void reuseSeedIfBegunBefore(Player& player, msg::FightArg& fight);
/// The client asks for its team when the fight opens. It gets the one with which the fight has begun, even if the
/// player has changed it meanwhile: the server computes the fight with that.
void keepTeam(Player& player, const msg::FightArg& fight);
/// Whether the player has signed in since the fight of this type began. If he isn't in it any more, the game was
/// closed: perhaps by his phone, while he was called away.
bool wasInterrupted(Player& player, int64_t type);
/// Lets the heroes fight on by themselves.
void makeAutomatic(msg::FightArg& fight);
/// Forgets the kept random seed and team.
void endFight(Player& player, int64_t type);

/// Computes the fight again from the commands that the client recorded. These results count, whatever the client
/// claims. Empty when the fight can't be computed.
Results recomputeFight(const msg::FightArg& fight, const Results& claimed);
/// Stores the fight as a report, for everybody to see again. The results get the ids of their waves.
void keepReport(Server& server, const msg::FightArg& fight, Results& results);
/// Stores another result for a wave that has a report already.
void changeReport(Server& server, const msg::FightResult& result);
/// False for an old report that has been deleted.
bool hasReport(Server& server, const std::string& id);
/// Whether every wave was won.
bool isWon(const msg::FightArg& fight, const Results& results);

/// Fights to the end at once. Empty when the fight can't be computed.
Results computeFight(const msg::FightArg& fight);
/// The same, and stores the report.
Results computeWithReport(Server& server, const msg::FightArg& fight);

/// Stores the request and the reply that begin a fight as the fight under way; `player.state.get<Request>()` later
/// tells what was asked for. To call the fight off, clear the stored reply.
template<class Request, class Reply>
int begin(Player& player, const Request& request, const Reply& reply)
{
    player.state.change<Request>() = request;
    player.state.change<Reply>() = reply;
    keepTeam(player, reply.fight_arg());
    return 0;
}

/// Ends the fight under way: computes it again, fills in the results and calls `settle`, once. If the answer was lost
/// and the client asks again, it gets the same reply. When `settle` refuses, the fight stays under way. `Begun` is what
/// `begin` calls `Reply`.
template<class Begun, class Reply>
int finish(Player& player, const Results& claimed, Reply& reply, const std::function<int(bool isWon)>& settle)
{
    auto& begun = player.state.change<Begun>();
    auto& ended = player.state.change<Reply>();
    if (!begun.has_fight_arg()) {
        reply = ended;
        return ended.ByteSizeLong() ? 0 : proto::NOT_FOUND;
    }
    auto results = recomputeFight(begun.fight_arg(), claimed);
    if (results.empty())
        return proto::FIGHT_REFUSED;
    keepReport(player.server, begun.fight_arg(), results);
    if constexpr (requires { reply.mutable_results(); })
        *reply.mutable_results() = results;
    else
        *reply.mutable_result() = results[results.size() - 1];
    int64_t type = begun.fight_arg().fight_type();
    if (int error = settle(isWon(begun.fight_arg(), results)))
        return error;
    endFight(player, type);
    begun.Clear();
    ended = reply;
    return 0;
}
/// For requests that hold the last wave only.
template<class Begun, class Reply>
int finish(Player& player, const msg::FightResult& claimed, Reply& reply, const std::function<int(bool isWon)>& settle)
{
    Results results;
    *results.Add() = claimed;
    return finish<Begun>(player, results, reply, settle);
}

}
