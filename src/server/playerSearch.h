#pragma once
#include "server/Player.h"
#include <set>

namespace server {

/// Searches all players by the indexes of the database. Ask for no more players than you need, and never loop over all
/// of them. Bots aren't found here: see `Bots`.
using Players = std::vector<std::shared_ptr<Player>>;

/// A name or word as searches compare it: in lower case, and without the blank that a phone's keyboard adds.
std::string searchKey(std::string_view name);
/// Players with the word, a `searchKey`, in their name, or with the whole of it as their number. Those come first who
/// have it as their number, then those who have it as their whole name.
Players playersNamed(Server& server, const std::string& word, size_t most);
Players randomOthers(Player& player, size_t most);
/// Random other players within eight levels of this one.
Players playersOfSimilarLevel(Player& who, size_t most);
/// Random other players whose power differs from `power`, that of the line-up with which `who` fights, by at most
/// `part` of it.
Players playersOfSimilarPower(Player& who, int64_t power, double part, size_t most);
/// 0 when nobody has signed in yet.
int64_t highestLevel(Server& server);
std::set<int64_t> levelsOfPlayers(Server& server);
}
