#include "app/models/bag/recipes.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/rules/composing.h"
#include "table/dragonsoul.pb.h"
#include "table/items.pb.h"

/// What can be made of an item. Pieces of dragon crystals are listed with the crystals, all other materials in the
/// table of recipes.
Recipe recipeFor(int64_t material)
{
    auto info = app.configUtils->getItemInfoByEntry(material);
    if (!info)
        return {};
    if (info->class_() == ITEM_CLASS_DRAGON_CRYSTAL) {
        auto crystal = app.configUtils->getDragonCrystalInfoByComposeId(material);
        return crystal ? Recipe{.target = crystal->entry(), .cost = crystal->compose_item_num(), .isCrystal = true}
                       : Recipe{};
    }
    for (auto& recipe : app.configUtils->getTable<table::ItemCompose>())
        if (auto [item, amount] = materialOf(recipe); item == material)
            return {.target = recipe.item_id(), .cost = amount};
    return {};
}
