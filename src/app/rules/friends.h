#pragma once
#include <cstdint>

// Values in the messages about friends.

/// How another player is related to this one.
enum Relation : int64_t { Stranger, Asked, HasAsked, Friend, Black };

/// The energy that a friend has sent today.
enum FriendGift : int64_t { GIFT_NONE, GIFT_WAITS, GIFT_TAKEN };

/// The answer to a request for friendship.
enum FriendAnswer : int64_t { ACCEPT_FRIEND = 1, REFUSE_FRIEND };
