#pragma once
#include <cstdint>
#include <optional>

/// What a privilege is at a VIP level: mostly how often a day. 0 without it. `RoleBase::getVipTimes` and
/// `Player::privilege` tell it for the player's own level.
int64_t privilegeAt(int64_t privilege, int64_t vip);
/// The first VIP level that has a privilege; 0 when none has it.
int64_t firstVipWith(int64_t privilege);

/// The VIP level that so much experience reaches. What a level asks for is its "privilege" `VIP_EXPERIENCE`.
int64_t vipOf(int64_t experience);

/// A present that a VIP level may buy, by `VIP_WEEK_GIFT_ENTRY` or `VIP_ONLY_ONE_GIFT_ENTRY`.
struct VipGift
{
    int64_t drop = 0;              // 0: there is none
    int64_t price = 0, before = 0; // diamonds
};
VipGift vipGiftAt(int64_t privilege, int64_t vip);

/// A higher VIP level, and how much more it allows.
struct VipRaise
{
    int64_t vip = 0;
    int64_t more = 0;
};
/// The next level at which a privilege is greater than at this one.
std::optional<VipRaise> nextVipRaise(int64_t privilege, int64_t vip);
