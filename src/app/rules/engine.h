#pragma once
#include "app/models/logic/Engine.h"
#include "message/common.pb.h"

// Connects the battle engine with the tables and the messages. Client and server use the same.

/// What the engine reads from the tables, prepared once.
const logic::Resources& fightRows();

/// One wave from its records as they are sent. None for teams that can't fight; `error` then says why.
std::unique_ptr<logic::Battle> createBattle(logic::Engine& engine, const msg::FightTeamArg& attacker,
                                            const msg::FightTeamArg& defender, const msg::Option& option,
                                            std::string& error);
/// The input that shows a fight again: every wave with the commands that were given in it.
msg::FightArg reporterArg(msg::FightArg fight, const google::protobuf::RepeatedPtrField<msg::FightResult>& results);
/// A stored fight: its attacker, defender and option as JSON. Nothing when it is none.
std::optional<msg::FightArg> readFight(const std::string& json);
msg::FightResult resultOf(const logic::Battle& battle);
