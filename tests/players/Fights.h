#pragma once
#include "vz/Json.h"
#include <string>

namespace google::protobuf {
class Message;
}
namespace server {
class Player;
}

namespace players {

/// What came of each fight against monsters that hadn't been won before, in the order in which they were fought:
///     {"place": "road 3", "fight": "3-4", "isLast", "isWon", "stars", "try", "day", "level", "power", "asked"}
/// The first try also tells the team as the battle engine reads it, so that it can be fought again (`data/balance`).
vz::Json& firstWins();
/// Looks at each request that was granted: some begin a fight, others end it.
void watchFights(server::Player& player, const google::protobuf::Message& request,
                 const google::protobuf::Message& reply);
/// What these fights say about each place, of players whose description begins so.
std::string tellFights(const std::vector<vz::Json>& stories, std::string_view who);

}
