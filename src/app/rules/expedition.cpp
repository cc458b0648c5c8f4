#include "app/rules/expedition.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/rules/vip.h"

/// The second number of the n-th pair of a setting, from 1.
static int64_t percentAt(const char* setting, size_t n)
{
    auto pairs = tables().getVariable(setting).pairs();
    return n >= 1 && n <= pairs.size() && pairs[n - 1].size() > 1 ? static_cast<int64_t>(pairs[n - 1][1]) : 0;
}

ExpeditionBonus::ExpeditionBonus(const std::vector<int64_t>& heroGrades, int64_t vip)
{
    if (heroGrades.empty())
        return; // while the player hasn't chosen any hero, the screen shows the base prizes
    vipBonus = vipPercent(vip);
    baseShare = percentAt("RUIN_EXPLORERS_HEROES_NUM_ADD", heroGrades.size()); // by the number of heroes
    for (int64_t grade : heroGrades) {
        gradeSum += grade;
        gradeBonus += percentAt("RUIN_EXPLORERS_HEROES_UPGRADE_ADD", static_cast<size_t>(grade)); // by a hero's grade
    }
}

int64_t ExpeditionBonus::amountOf(int64_t item, int64_t amount) const
{
    auto special = vipItems();
    bool isSpecial = std::ranges::find(special, item) != special.end();
    return amount * baseShare / 100 * (100 + gradeBonus + (isSpecial ? vipBonus : 0)) / 100;
}

std::vector<int64_t> ExpeditionBonus::vipItems()
{
    std::vector<int64_t> items;
    for (auto& pair : tables().getVariable("RUIN_EXPLORERS_VIP_ADD_ITEMID").pairs())
        if (!pair.empty())
            items.push_back(static_cast<int64_t>(pair[0]));
    return items;
}

int64_t ExpeditionBonus::vipPercent(int64_t vip)
{
    constexpr int64_t PRIVILEGE = 1430;
    return privilegeAt(PRIVILEGE, vip);
}
