#pragma once
#include "vz/Json.h"
#include <string>

namespace google::protobuf {
class Message;
}
namespace msg {
class FightResult;
}
namespace server {
class Player;
}

namespace players {

/// All fights against monsters until each is won for the first time, in order:
///     {"place": "road 3", "fight": "3-4", "isLast", "isWon", "stars", "try", "day", "level", "power", "recommended"}
/// The first try also has the team in the format of the battle engine, so that `data/balance` can repeat the fight.
vz::Json& recordedFights();
/// To be called for each accepted request. Some begin a fight, others end it.
void recordFight(server::Player& player, const google::protobuf::Message& request,
                 const google::protobuf::Message& reply);
/// Whether the reply begins a fight. It lists the prizes, and the reply that ends the fight pays them.
bool beginsFight(const google::protobuf::Message& reply);
/// The result of the last wave; null if the reply has none.
const msg::FightResult* resultIn(const google::protobuf::Message& reply);
/// A summary of the fights by place, for players whose description begins with `who`.
std::string summarizeFights(const std::vector<vz::Json>& results, std::string_view who);

}
