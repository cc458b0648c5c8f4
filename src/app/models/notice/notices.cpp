#include "app/models/notice/notices.h"
#include "app/config/ConfigUtils.h"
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

/// The name in a row, or the argument itself when there is no such row.
template<class Row>
std::string nameOr(const Row* row, const std::string& argument)
{
    return row ? text(row->name()) : argument;
}

/// The word for a quality of equipment; there is one for every ten steps.
std::string equipQuality(int64_t tens)
{
    constexpr int64_t WORDS[] = {2359, 2360, 2361, 2362, 2363, 2363, 2363};
    return tens >= 1 && tens <= 7 ? text(WORDS[tens - 1]) : "";
}

}

/// Replaces the ids among a notice's arguments by names and colors. Which ones are ids depends on the notice.
std::vector<std::string> noticeArguments(int64_t notice, std::vector<std::string> arguments)
{
    auto& tables = *app.configUtils;
    auto argument = [&](size_t place) -> std::string& {
        if (arguments.size() < place)
            arguments.resize(place);
        return arguments[place - 1];
    };
    if (arguments.empty())
        return arguments;
    switch (notice) {
    case NOTICE_ENTRY_BUY_MONTH_CARD:
    case NOTICE_PAGODA_FIGHT:
        argument(2) = text(number(argument(2)));
        break;
    case NOTICE_ENTRY_GET_HERO:
        argument(2) = color(argument(2));
        argument(3) = text(number(argument(3)));
        break;
    case NOTICE_UPDATE_HERO:
        argument(2) = nameOr(tables.getHeroInfoByEntry(number(argument(2))), argument(2));
        argument(3) = color(argument(3));
        break;
    case NOTICE_HERO_EQUIP_UP: {
        int64_t tens = number(argument(4)) / 10;
        argument(2) = nameOr(tables.getHeroInfoByEntry(number(argument(2))), argument(2));
        argument(3) = nameOr(tables.getEquipInfoByEntry(number(argument(3))), argument(3));
        argument(4) = equipQuality(tens);
        argument(5) = colors::toText(colors::QUALITY_COLOR[tens]);
        break;
    }
    case NOTICE_ARTIFACT_COMPOSE:
        argument(2) = text(number(argument(2)));
        argument(3) = color(argument(3));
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
        std::string prize;
        if (number(argument(2)) == TYPE_ITEM)
            prize = nameOr(tables.getItemInfoByEntry(number(argument(3))), "");
        else if (number(argument(2)) == TYPE_ELEMENT_JEWEL)
            prize = nameOr(tables.getSpiritJewelInfoByEntry(number(argument(3))), "");
        else if (number(argument(2)) == TYPE_SPRITE)
            prize = nameOr(tables.getSpiritInfoById(number(argument(3))), "");
        arguments = {argument(1), prize};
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

/// Writes each prize as ",NAME×2|#ffe27a", which `readableNotice` turns into coloured text.
std::string prizeText(const std::vector<NoticePrize>& prizes)
{
    std::string words;
    for (auto& prize : prizes)
        if (auto item = app.configUtils->getItemInfoByEntry(prize.item))
            words += fmt::format(",{}×{}|{}", text(item->name()), prize.amount,
                                 colors::toText(colors::QUALITY_COLOR[item->quality()]));
    return words;
}

/// Turns ",NAME|#ffe27a" into " #ffe27aNAME#ffffff".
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
