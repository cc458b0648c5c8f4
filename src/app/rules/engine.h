#pragma once
#include "app/models/logic/Engine.h"
#include "message/common.pb.h"

// Connects the battle engine with the tables and the messages. Client and server use the same.

/// The engine's data from the tables. Loaded once.
const logic::Resources& battleResources();

/// Creates a wave from its messages. Null for teams that can't fight; `error` then says why.
std::unique_ptr<logic::Battle> createBattle(logic::Engine& engine, const msg::FightTeamArg& attacker,
                                            const msg::FightTeamArg& defender, const msg::Option& option,
                                            std::string& error);
/// The input for a replay: every wave with its recorded commands.
msg::FightArg replayInput(msg::FightArg fight, const google::protobuf::RepeatedPtrField<msg::FightResult>& results);
/// Reads a stored fight: attacker, defender and option as JSON. Empty when it is invalid.
std::optional<msg::FightArg> readFight(const std::string& json);
msg::Op messageOf(const logic::Op& op);
msg::FightResult resultOf(const logic::Battle& battle);
