#include "app/rules/soulstones.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "table/heroes.pb.h"

int64_t universalStoneFor(int64_t soulStone)
{
    constexpr int64_t COMMON = 3, GREAT = 4;
    auto hero = tables().getHeroInfoByItem(soulStone);
    if (!hero)
        return 0;
    int64_t highest = hero->quality();
    while (tables().getHeroQualityInfo(hero->entry(), highest + 1))
        highest++;
    return highest <= COMMON  ? OMNIPOTENT_SOUL_STONE_ENTRY
           : highest == GREAT ? SSR_SOUL_STONE_ENTRY
                              : UR_SOUL_STONE_ENTRY;
}
