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
//     *reply.mutable_fight_result() = decide(player.server, fight)[0]; // everybody sees it by its `reporter_id`

/// The player's heroes as they go into a fight.
msg::FightTeamInfo teamOf(Player& player, int64_t lineup);
/// Those heroes as others see them.
msg::ClientSimpleLineup seenTeam(const msg::FightTeamInfo& team);
inline msg::ClientSimpleLineup seenTeam(Player& player, int64_t lineup)
{
    return seenTeam(teamOf(player, lineup));
}
/// What his line-up does to one great foe in a fight, more or less. Costs nothing, unlike the fight.
double reachOf(Player& player);
/// A fight of that line-up against one monster group after the other. The client asks for the player's team once more;
/// a mode that makes it stronger than it is marks it with TEAM_SOURCE_SPECIFY, so that it stays as it is sent.
msg::FightArg fightAgainst(Player& player, int64_t type, int64_t lineup, const std::vector<int64_t>& groups);
/// One that the server decides alone: the main line-up fights by itself.
msg::FightArg fightAlone(Player& player, int64_t type, const std::vector<int64_t>& groups);

/// One in which both sides fight by themselves.
msg::FightArg fightBetween(Player& player, int64_t type, int64_t lineup, Player& other, int64_t otherLineup);
/// The same between teams as they once were.
msg::FightArg fightBetween(int64_t type, const msg::FightTeamInfo& attacker, const msg::FightTeamInfo& defender,
                           vz::Random& random);

/// For a fight that costs something only when it ends. Its dice stay until then: nobody leaves it and begins anew with
/// better luck.
void keepDice(Player& player, msg::FightArg& fight);
void forgetDice(Player& player, int64_t type);

/// Fights it again with the commands that the client recorded. These results count, whatever the client says.
/// Empty when the fight can't be computed.
Results refight(const msg::FightArg& fight, const Results& claimed);
/// Keeps the waves under new ids, which the results then carry, so that everybody can see them again.
void keepReport(Server& server, const msg::FightArg& fight, Results& results);
/// Old ones go.
bool hasReport(Server& server, const std::string& id);
bool isWon(const msg::FightArg& fight, const Results& results);

/// Fights to the end at once. Empty when the fight can't be computed.
Results fightOut(const msg::FightArg& fight);
/// And keeps the report.
Results decide(Server& server, const msg::FightArg& fight);

/// The fight that is under way stays as the messages that began it: `player.state.change<Request>()` tells later what
/// was asked for. Clearing the reply there calls the fight off.
template<class Request, class Reply>
int begin(Player& player, const Request& request, const Reply& reply)
{
    player.state.change<Request>() = request;
    player.state.change<Reply>() = reply;
    return 0;
}

/// Fights it again, fills in the results and settles it, once: when the answer was lost, it is only told again.
/// `settle` may still refuse; then the fight stays under way.
template<class Begun, class Reply>
int finish(Player& player, const Results& claimed, Reply& reply, const std::function<int(bool isWon)>& settle)
{
    auto& begun = player.state.change<Begun>();
    auto& ended = player.state.change<Reply>();
    if (!begun.has_fight_arg()) {
        reply = ended;
        return ended.ByteSizeLong() ? 0 : proto::NOT_FOUND;
    }
    auto results = refight(begun.fight_arg(), claimed);
    if (results.empty())
        return proto::FIGHT_REFUSED;
    keepReport(player.server, begun.fight_arg(), results);
    if constexpr (requires { reply.mutable_results(); })
        *reply.mutable_results() = results;
    else
        *reply.mutable_result() = results[results.size() - 1];
    int64_t type = begun.fight_arg().fight_type();
    if (int no = settle(isWon(begun.fight_arg(), results)))
        return no;
    forgetDice(player, type);
    begun.Clear();
    ended = reply;
    return 0;
}
/// Where the request has room for the last wave alone.
template<class Begun, class Reply>
int finish(Player& player, const msg::FightResult& claimed, Reply& reply, const std::function<int(bool isWon)>& settle)
{
    Results results;
    *results.Add() = claimed;
    return finish<Begun>(player, results, reply, settle);
}

}
