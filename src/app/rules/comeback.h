#pragma once
#include <cstdint>
#include <optional>

/// Prizes for a player who returns, for a character on a closed server.
inline constexpr int64_t DIAMONDS_PER_MONEY = 10;

/// The drop for the return, by the old character's VIP level; 0: none.
int64_t returnedPlayersGift(int64_t formerVip);
/// Diamonds for the money that was paid there. Empty when the table has no row for it.
std::optional<int64_t> returnedPlayersRebate(int64_t formerVip, int64_t money);
