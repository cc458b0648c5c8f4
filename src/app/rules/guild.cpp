/*
 * Looks up guild permissions, research money and tech levels, in the tables or in an inventory
 * that the caller passes.
 */
#include "app/rules/guild.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "table/guild.pb.h"
#include <algorithm>

// The first pair for the right decides, and only the value 1 grants it. An unknown job has no
// rights.
bool hasGuildRight(int64_t job, int right)
{
    auto row = tables().getGuildJobConfig(job);
    if (!row)
        return false;
    for (auto& pair : Setting(row->power()).pairs())
        if (pair.size() == 2 && static_cast<int>(pair[0]) == right)
            return pair[1] == 1;
    return false;
}

int64_t guildMoneyAmount(const google::protobuf::RepeatedPtrField<msg::GuildItem>& inventory)
{
    auto money = std::ranges::find(inventory, ITEM_GUILD_MONEY, &msg::GuildItem::entry);
    return money == inventory.end() ? 0 : money->amount();
}

// Adds an entry for the money if there is none, so the inventory may grow; guildMoneyAmount reads
// the amount without that.
msg::GuildItem& guildMoneyOf(google::protobuf::RepeatedPtrField<msg::GuildItem>& inventory)
{
    auto money = std::ranges::find(inventory, ITEM_GUILD_MONEY, &msg::GuildItem::entry);
    if (money != inventory.end())
        return *money;
    inventory.Add()->set_entry(ITEM_GUILD_MONEY);
    // Add appends, so the last element is the new one.
    return *inventory.rbegin();
}

const table::GuildTechLevelup* guildTechRow(int64_t tech, int64_t level)
{
    for (auto& row : tables().getGuildTechLevelInfoByEntry(tech))
        if (row.level() == level)
            return &row;
    return nullptr;
}
