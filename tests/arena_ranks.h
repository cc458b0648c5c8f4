#pragma once
#include "message/arena.pb.h"
#include "server/Server.h"
#include "server/arena.h"

/// Swaps the player's arena rank with whoever holds this one. There must be somebody.
inline void swapRanks(server::Player& player, int64_t rank)
{
    auto standing = [](server::Player& who) { return who.state.change<msg::ArenaEnterRes>().mutable_player(); };
    auto other = player.server.player(server::idAtRank(player.server, rank));
    server::setIdAtRank(player.server, rank, player.info().id());
    server::setIdAtRank(player.server, standing(player)->rank(), other->info().id());
    standing(*other)->set_rank(standing(player)->rank());
    standing(player)->set_rank(rank);
}
