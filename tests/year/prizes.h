#pragma once
#include "Records.h"
#include "server/Player.h"

namespace year {

/// Records the player's belongings and scores when he stops playing.
void updateRecord(PlayerRecord& record, server::Player& player);

/// What the player has lost since then, one description each.
std::vector<std::string> findLosses(const PlayerRecord& before, server::Player& player);

/// Prizes that were paid twice since the last check, or not at all. Counts the mails by template.
std::vector<std::string> findPrizeFaults(PlayerRecord& record, server::Player& player,
                                         std::map<std::string, int64_t>& mailsByTemplate);

}
