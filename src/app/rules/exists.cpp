#include "app/rules/exists.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"

bool exists(int64_t entry, int64_t category)
{
    switch (category) {
    case TYPE_ITEM:
        return entry == ITEM_EXP_FLAG || tables().getItemInfoByEntry(entry); // experience isn't in the table
    case TYPE_HERO:
        return tables().getHeroInfoByEntry(entry);
    case TYPE_ARTIFACT:
        return tables().getArtifactInfo(entry);
    case TYPE_DRAGON_CRYSTAL:
        return tables().getDragonCrystalInfoByEntry(entry);
    case TYPE_ELEMENT_JEWEL:
        return tables().getSpiritJewelInfoByEntry(entry);
    case TYPE_SPRITE:
        return tables().getSpiritInfoById(entry);
    default:
        return true; // other kinds of prizes have no table from which an update could remove them
    }
}
