#pragma once
#include <cstdint>
#include <optional>

/// What an old role is worth to who comes back with it.
inline constexpr int64_t DIAMONDS_FOR_MONEY = 10;

/// The drop that greets him, by the old role's VIP level; 0 for none.
int64_t giftOfOldRole(int64_t vip);
/// Diamonds for the money that was paid there; nothing beyond the table.
std::optional<int64_t> rebateOfOldRole(int64_t vip, int64_t money);
