#include "app/models/notice/notices.h"
#include "app/config/ConfigUtils.h"
#include "app/config/localized.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/prizes.h"
#include "table/equipment.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "table/spirit.pb.h"
#include "vz/Text.h"

namespace {

int64_t number(const std::string& argument)
{
    return static_cast<int64_t>(vz::toNumber(argument).value_or(0));
}

std::string color(const std::string& quality)
{
    return colors::toText(colors::QUALITY_COLOR[number(quality)]);
}

template<class Row>
std::string nameOr(const Row* row, const std::string& argument)
{
    return row ? text(row->name()) : argument;
}

/// The word for a quality of equipment, from 1. The best three share a word.
std::string equipQuality(int64_t quality)
{
    constexpr int64_t WORDS[] = {2359, 2360, 2361, 2362, 2363, 2363, 2363};
    return quality >= 1 && quality <= std::ssize(WORDS) ? text(WORDS[quality - 1]) : "";
}

/// The name of a prize in astrology. Its type tells to which table its id belongs.
std::string astrologyPrize(int64_t type, const std::string& id)
{
    auto& tables = *app.configUtils;
    if (type == TYPE_ITEM)
        return nameOr(tables.getItemInfoByEntry(number(id)), "");
    if (type == TYPE_ELEMENT_JEWEL)
        return nameOr(tables.getSpiritJewelInfoByEntry(number(id)), "");
    if (type == TYPE_SPRITE)
        return nameOr(tables.getSpiritInfoById(number(id)), "");
    return "";
}

}

std::vector<std::string> noticeArguments(int64_t notice, std::vector<std::string> arguments)
{
    auto& tables = *app.configUtils;
    // Counts from 1, like the places in a notice's text. Argument 1 is mostly a player's name, which stays.
    auto argument = [&](size_t place) -> std::string& {
        if (arguments.size() < place)
            arguments.resize(place);
        return arguments[place - 1];
    };
    auto idToText = [&](size_t place) { argument(place) = text(number(argument(place))); };
    auto qualityToColor = [&](size_t place) { argument(place) = color(argument(place)); };
    auto heroToName = [&](size_t place) {
        argument(place) = nameOr(tables.getHeroInfoByEntry(number(argument(place))), argument(place));
    };
    if (arguments.empty())
        return arguments;
    switch (notice) {
    case NOTICE_ENTRY_GM:
    case NOTICE_ENTRY_SYSTEM:
        argument(1) = localized(argument(1));
        break;
    case NOTICE_ENTRY_BUY_MONTH_CARD:
    case NOTICE_PAGODA_FIGHT:
        idToText(2);
        break;
    case NOTICE_ENTRY_GET_HERO:
        qualityToColor(2);
        idToText(3);
        break;
    case NOTICE_UPDATE_HERO:
        heroToName(2);
        qualityToColor(3);
        break;
    case NOTICE_HERO_EQUIP_UP: {
        int64_t quality = number(argument(4)) / 10; // "32" is quality 3 and two steps more
        heroToName(2);
        argument(3) = nameOr(tables.getEquipInfoByEntry(number(argument(3))), argument(3));
        argument(4) = equipQuality(quality);
        argument(5) = colors::toText(colors::QUALITY_COLOR[quality]);
        break;
    }
    case NOTICE_ARTIFACT_COMPOSE:
        idToText(2);
        qualityToColor(3);
        break;
    case NOTICE_XIANSHI_CALL: { // a prize of the timed recruitment; argument 5 tells which of its two draws gave it
        enum Text { TEXT_TIMED_HERO = 48870, TEXT_TIMED_CRYSTAL = 9504474 };
        argument(2) = nameOr(tables.getItemInfoByEntry(number(argument(2))), argument(2));
        if (argument(5) == "0")
            argument(4) = text(TEXT_TIMED_HERO);
        else if (argument(5) == "1")
            argument(4) = text(TEXT_TIMED_CRYSTAL);
        break;
    }
    case NOTICE_ENTRY_ASTROLOGY: {
        int64_t type = number(argument(2));
        arguments = {argument(1), astrologyPrize(type, argument(3))};
        break;
    }
    }
    return arguments;
}

/// Reads "101|2"; the amount may be missing.
NoticePrize readPrize(const std::string& argument)
{
    auto parts = vz::split(argument, "|");
    return {number(parts[0]), parts.size() > 1 ? number(parts[1]) : 1};
}

std::string prizeText(const std::vector<NoticePrize>& prizes)
{
    std::string words;
    for (auto& prize : prizes)
        if (auto item = app.configUtils->getItemInfoByEntry(prize.item))
            words += fmt::format(",{}×{}|{}", text(item->name()), prize.amount,
                                 colors::toText(colors::QUALITY_COLOR[item->quality()]));
    return words;
}

std::string readableNotice(std::string text)
{
    constexpr size_t COLOR = 7; // length of "#ffe27a"
    constexpr const char* PLAIN = "#ffffff";
    for (size_t from = text.find(','); from != std::string::npos; from = text.find(',', from)) {
        size_t bar = text.find('|', from);
        if (bar == std::string::npos || bar + 1 + COLOR > text.size() || text[bar + 1] != '#')
            break;
        auto name = text.substr(from + 1, bar - from - 1), color = text.substr(bar + 1, COLOR);
        auto shown = (from > 0 && text[from - 1] == ' ' ? "" : " ") + color + name + PLAIN;
        text.replace(from, bar + 1 + COLOR - from, shown);
        from += shown.size();
    }
    return text;
}
