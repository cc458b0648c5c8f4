#pragma once
#include "vz/Json.h"
#include <string>
#include <vector>

namespace google::protobuf {
class Message;
}
namespace server {
class Player;
}

/// Is everything that opens worth its first evening? On how many evenings does a player use a function or visit a store
/// in vain, before his first prize, step or purchase there? And for how many couldn't he win a trial that is open?
namespace players {

/// To be called first: listens to which functions the player goes.
void watchVisits();
/// To be called when a tap had no effect but this message.
void recordRefusal(const std::string& message);
/// To be called for each accepted request, and whether it has changed what the player owns.
void recordStep(server::Player& player, const google::protobuf::Message& request,
                const google::protobuf::Message& reply, bool hasChangedItems);
/// To be called at the end of each day on which the player has played.
void endEvening(server::Player& player);
/// What the player has found, for the report.
vz::Json firstEvenings();
/// Prints the table. Returns what most players used in vain on more than two evenings, and the trials that they
/// couldn't win on the first one.
std::vector<std::string> reportFirstEvenings(const std::vector<vz::Json>& results);

}
