/*
 * Writes the friend status into both players' saved lists, since each side keeps its own record of
 * the other.
 */
#pragma once
#include "app/rules/friends.h"
#include "save/save.pb.h"
#include "server/Player.h"

/// Makes two players friends, without an invitation.
inline void befriend(server::Player& one, server::Player& other)
{
    for (auto [who, whom] : {std::pair(&one, &other), std::pair(&other, &one)})
        (*who->state.change<save::Friends>().mutable_people())[whom->info().id()].set_status(Relation::Friend);
}
