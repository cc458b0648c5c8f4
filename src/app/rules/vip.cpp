#include "app/rules/vip.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/stores.h"
#include "table/player.pb.h"

/// The value of a privilege as it is written in the table.
static Setting settingAt(int64_t privilege, int64_t vip)
{
    auto row = tables().getVipInfo(privilege);
    return row && vip >= 0 && vip < row->vip_size() ? Setting(row->vip(static_cast<int>(vip))) : Setting();
}

int64_t privilegeAt(int64_t privilege, int64_t vip)
{
    return static_cast<int64_t>(settingAt(privilege, vip).number());
}

int64_t vipOf(int64_t experience)
{
    auto levels = tables().getVipInfo(VIP_EXPERIENCE); // how much each one needs
    int64_t highest = levels ? levels->vip_size() - 1 : 0;
    int64_t vip = 0;
    while (vip < highest && experience >= privilegeAt(VIP_EXPERIENCE, vip + 1))
        vip++;
    return vip;
}

VipGift vipGiftAt(int64_t privilege, int64_t vip)
{
    auto numbers = settingAt(privilege, vip).numbers();
    numbers.resize(3);
    auto whole = [&](size_t place) { return static_cast<int64_t>(numbers[place]); };
    return {.drop = whole(0), .price = whole(1), .formerPrice = whole(2)};
}

int64_t firstVipWith(int64_t privilege)
{
    if (privilegeAt(privilege, 0) > 0)
        return 0;
    auto raise = nextVipRaise(privilege, 0);
    return raise ? raise->vip : 0; // null only if the table lacks the privilege
}

std::optional<VipRaise> nextVipRaise(int64_t privilege, int64_t vip)
{
    auto row = tables().getVipInfo(privilege);
    if (!row)
        return {};
    int64_t now = privilegeAt(privilege, vip);
    int64_t next = std::max<int64_t>(0, vip + 1); // a hostile message may claim a level far below 0
    for (int64_t level = next; level < row->vip_size(); level++)
        if (int64_t more = privilegeAt(privilege, level) - now; more > 0)
            return VipRaise{level, more};
    return {};
}
