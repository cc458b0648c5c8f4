/*
 * Answers questions about equipment and artifacts from the configuration tables and adds refining
 * experience to a record. Missing rows or settings give 0, false or an empty list. Refining runs
 * as a loop: refine asks refiningExpNeeded before each step and changes only the record that it is
 * given.
 */
#include "app/rules/equipment.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "table/equipment.pb.h"
#include "table/items.pb.h"

bool isMaterial(const table::ArtifactInfo& artifact)
{
    return artifact.catalog() == 0;
}

int64_t artifactTransferCost(int64_t quality)
{
    for (auto& cost : tables().getVariable("ARTIFACT_TRANSFER_COST").pairs())
        if (cost.size() >= 2 && static_cast<int64_t>(cost[0]) == quality)
            return static_cast<int64_t>(cost[1]);
    return 0;
}

// Quality 3 has the sockets 0 and 1; from quality 6 on GEM_SOCKETS keeps the number at five.
bool hasSocket(const table::ArtifactInfo& artifact, int64_t socket)
{
    // One for each quality above the first.
    return socket >= 0 && socket < std::min<int64_t>(GEM_SOCKETS, artifact.quality() - 1);
}

int64_t kindOfGem(int64_t gem)
{
    auto item = tables().getItemInfoByEntry(gem);
    bool isGem = item && !item->arg().empty();
    return isGem ? item->arg(0) : 0;
}

// Keeps the order of the setting, as nothing is sorted here.
std::vector<const table::ItemInfo*> getRefineConsume()
{
    std::vector<const table::ItemInfo*> materials;
    for (double entry : tables().getVariable("EQUIP_REFINE_ITEMS").numbers()) {
        auto item = tables().getItemInfoByEntry(entry);
        bool givesExperience = item && item->exp() > 0; // without it no amount would be enough for a level
        if (givesExperience)
            materials.push_back(item);
    }
    return materials;
}

int64_t refiningExpNeeded(const msg::HeroEquipRecord& equip)
{
    auto next = tables().getEquipNormalRefineConfig(equip.position(), equip.refine_level() + 1);
    if (!next)
        return 0;
    return std::max<int64_t>(1, next->exp() - equip.refine_exp()); // never 0, which stands for the highest level
}

// If the levels need 100 and then 200, 250 experience brings one level, and the remaining 150 are
// stored towards the second.
void refine(msg::HeroEquipRecord& equip, int64_t experience)
{
    while (int64_t needed = refiningExpNeeded(equip)) {
        if (experience < needed)
            return equip.set_refine_exp(equip.refine_exp() + experience);
        experience -= needed;
        equip.set_refine_level(equip.refine_level() + 1);
        // Must come before the loop asks again, since refiningExpNeeded subtracts the stored
        // experience from the next level's need.
        equip.set_refine_exp(0);
    }
    equip.set_refine_exp(0);
}

int64_t getDownStarCost(int64_t toStar)
{
    auto costs = tables().getVariable("EQUIP_DOWN_STAR_COST").numbers(); // for the levels 0, 1 and so on
    if (costs.empty())
        return 0;
    size_t last = costs.size() - 1; // higher levels cost as much as the last one in the list
    return static_cast<int64_t>(costs[std::min(static_cast<size_t>(toStar), last)]);
}
