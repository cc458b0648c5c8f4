#pragma once
#include <google/protobuf/message.h>

/// Whatever comes over a line passes here before any feature sees it.

/// Whole numbers as far from 0 as this mean nothing in the game. Below it sums, products with small numbers and doubles
/// are exact.
inline constexpr int64_t FARTHEST = int64_t{1} << 53;

/// Moves every number that is farther to the limit, and what isn't a number to 0. False when there was any.
bool tame(google::protobuf::Message& message);

/// False when a request holds what no client of ours would ask: an amount below 0 or past counting, endless lists, or a
/// text that nobody writes.
bool isFair(const google::protobuf::Message& request);
