#pragma once
#include <google/protobuf/message.h>

// Checks of everything that arrives over the network, before any feature sees it.

/// All whole numbers in the game are closer to 0 than this. Below it, sums, products with small numbers and doubles are
/// exact.
inline constexpr int64_t MAX_NUMBER = int64_t{1} << 53;

/// Clamps every number in the message to the limit, and sets infinity and NaN to 0. Returns whether all were in range.
bool clampNumbers(google::protobuf::Message& message);

/// False for a request that no honest client sends: with numbers out of range, amounts below 0, endless lists or texts.
bool isPlausible(const google::protobuf::Message& request);
