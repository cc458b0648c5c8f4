#pragma once
#include <cstdint>
#include <optional>

/// The value of a privilege at a VIP level, mostly a number of times a day; 0 without it. For the player's own level
/// use `RoleBase::getVipTimes` and `Player::privilege`.
int64_t privilegeAt(int64_t privilege, int64_t vip);
/// The first VIP level that has a privilege. Only for those that some level has.
int64_t firstVipWith(int64_t privilege);

/// The VIP level for an amount of experience. What each level requires is the "privilege" `VIP_EXPERIENCE`.
int64_t vipOf(int64_t experience);
/// Diamonds for each point of VIP experience that a player gained while the game was tested. Both are given back.
inline constexpr int64_t PAY_BACK_DIAMONDS = 2;
/// The `pay_back_status` of a player who has got that back.
inline constexpr int64_t PAY_BACK_DONE = 1;

/// A gift that players of a VIP level can buy, by `VIP_WEEK_GIFT_ENTRY` or `VIP_ONLY_ONE_GIFT_ENTRY`.
struct VipGift
{
    int64_t drop = 0;                   // 0: there is none
    int64_t price = 0, formerPrice = 0; // diamonds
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
