#include "app/rules/displayInfo.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "table/dragonsoul.pb.h"
#include "table/equipment.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "table/spells.pb.h"
#include "table/spirit.pb.h"
#include "vz/Log.h"
#include <cmath>

namespace {

enum Text : int64_t { TEXT_MADE_OF_PIECES = 4457, TEXT_FOR_LEVELS = 996170 };

std::string itemPicture(int64_t icon)
{
    return fmt::format("image/configImage/itemIcon/{}", icon);
}

}

DisplayInfo displayInfo(int64_t entry, int64_t category)
{
    constexpr int64_t EXPERIENCE_QUALITY = 2, EXPERIENCE_ICON = 8; // it isn't in the table of items
    if (entry == ITEM_EXP_FLAG)
        return {text(WORD_EXPERIENCE), EXPERIENCE_QUALITY, itemPicture(EXPERIENCE_ICON), text(TEXT_FOR_LEVELS)};
    switch (category) {
    case TYPE_HERO:
        if (auto hero = tables().getHeroInfoByEntry(entry))
            return {text(hero->name()), hero->quality(),
                    fmt::format("image/configImage/headIcon/{}", hero->head_icon_id()), text(hero->introduction())};
        break;
    case TYPE_DRAGON_CRYSTAL:
        if (auto crystal = tables().getDragonCrystalInfoByEntry(entry))
            return {text(crystal->name()), crystal->quality(), itemPicture(crystal->icon())};
        break;
    case TYPE_ELEMENT_JEWEL:
        if (auto jewel = tables().getSpiritJewelInfoByEntry(entry))
            return {text(jewel->name()), jewel->quality(), itemPicture(jewel->icon()), text(jewel->description())};
        break;
    case TYPE_SPRITE:
        if (auto spirit = tables().getSpiritInfoById(entry))
            return {text(spirit->name()), spirit->quality(),
                    fmt::format("image/configImage/elementSprite/s_icon/{}", spirit->icon()),
                    text(spirit->sprite_des())};
        break;
    }
    // Artifacts are also in the table of items, so the category is checked first.
    auto item = category == TYPE_ARTIFACT ? nullptr : tables().getItemInfoByEntry(entry);
    if (item)
        return {text(item->name()), item->quality(), itemPicture(item->icon()),
                item->description_size() ? text(item->description(0)) : ""};
    if (auto artifact = tables().getArtifactInfo(entry)) {
        auto name = text(artifact->name());
        int64_t pieces = std::ranges::count_if(artifact->item(), [](int64_t piece) { return piece > 0; });
        return {name, artifact->quality(), itemPicture(artifact->icon()), text(TEXT_MADE_OF_PIECES, {pieces, name})};
    }
    vz::logError("Nothing {} of the kind {} in the tables", entry, category);
    return {std::to_string(entry), 1, itemPicture(0)};
}

/// Reads lists of kind, item and amount: "[[20,3,50],[20,214001,1]]" or, as table rows write them,
/// "20,3,50;20,214001,1".
static std::vector<Setting::Numbers> triplesOf(const Setting& setting)
{
    auto triples = setting.pairs(); // of any length
    if (!triples.empty())
        return triples;
    for (auto& part : setting.parts(';')) {
        auto& triple = triples.emplace_back();
        for (auto& number : Setting(part).parts(','))
            triple.push_back(Setting(number).number());
    }
    return triples;
}

Prizes prizesOf(const Setting& setting, int64_t times)
{
    Prizes prizes;
    for (auto& triple : triplesOf(setting)) {
        if (triple.size() < 3)
            continue;
        auto& prize = prizes.emplace_back();
        prize.set_category(static_cast<int64_t>(triple[0]));
        prize.set_refer(static_cast<int64_t>(triple[1]));
        prize.set_amount(static_cast<int64_t>(triple[2]) * times);
    }
    return prizes;
}

std::string spellPicture(const table::SpellInfo& spell)
{
    return fmt::format("image/configImage/spell/{}", spell.icon());
}

std::string spellText(const table::SpellInfo& spell, int64_t description, int64_t level)
{
    TextArguments numbers;
    for (int i = 0; i < spell.base_size(); i++) {
        double growth = i < spell.base_add_size() ? spell.base_add(i) * static_cast<double>(level) : 0;
        numbers.emplace_back(std::round((spell.base(i) + growth) * 10) / 10);
    }
    return text(description, numbers);
}
