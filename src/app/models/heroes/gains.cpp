#include "app/models/heroes/gains.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/heroes.h"
#include "app/rules/attributes.h"
#include "table/growth.pb.h"
#include "vz/Text.h"
#include <cmath>
#include <fmt/format.h>

namespace {

constexpr double PLAIN = 1, PERCENT = 100; // the `show_value_ratio` of plain numbers and of fractions

std::string percent(double value)
{
    return fmt::format("{:.1f}%", value);
}

}

bool isFraction(const table::AttributeInfo& attribute)
{
    return attribute.show_value_ratio() == PERCENT;
}

std::string AttrLine::valueText() const
{
    auto number = std::get_if<double>(&value);
    return flag + (number ? vz::numberText(*number) : std::get<std::string>(value));
}

std::vector<AttrLine> getAttrList(const std::map<int, double>& before, const std::map<int, double>& now)
{
    std::vector<AttrLine> lines;
    for (auto& [id, old] : before) {
        auto found = now.find(id);
        auto attribute = app.configUtils->getAttributeInfoById(id);
        if (found == now.end() || found->second == old || !attribute)
            continue;
        double value = found->second;
        AttrLine line{text(attribute->total_lang()), value < old ? "-" : "+"};
        if (isFraction(*attribute))
            line.value = percent(std::abs(value - old) * 100);
        else // plain numbers are shown rounded up
            line.value = std::abs(std::ceil(value) - std::ceil(old));
        lines.push_back(line);
    }
    return lines;
}

/// The attributes that have risen. Plain numbers are shown rounded up, so the gain is that of the rounded values.
std::vector<AttrRise> getRises(const std::map<int, double>& before, const std::map<int, double>& now)
{
    std::vector<AttrRise> rises;
    for (auto& [id, value] : now) {
        auto found = before.find(id);
        double old = found == before.end() ? 0 : found->second;
        auto attribute = app.configUtils->getAttributeInfoById(id);
        if (value <= old || !attribute)
            continue;
        auto name = text(attribute->total_lang());
        if (attribute->show_value_ratio() == PLAIN)
            rises.push_back({.name = name,
                             .before = vz::numberText(std::ceil(old)),
                             .now = vz::numberText(std::ceil(value)),
                             .gain = std::ceil(value) - std::ceil(old),
                             .isPercent = false});
        else
            rises.push_back({.name = name,
                             .before = percent(old * 100),
                             .now = percent(value * 100),
                             .gain = (value - old) * 100,
                             .isPercent = true});
    }
    return rises;
}

bool isInHundredthsOfPercent(int64_t bonusClass)
{
    int64_t kindOfBonus = bonusClass % 10; // the last digit
    return kindOfBonus == SPECIAL_ATTR_CLASS;
}

/// A bonus as the screens show it: the attribute's name, a number, and "%" for percentages.
AttributeBonusText getShowStr(const AttributeBonus& bonus)
{
    auto attribute = app.configUtils->getAttributeInfoById(attributeOfClass(bonus.attrClass));
    if (!attribute)
        return {"", bonus.value, ""};
    // `lang` has a name for each kind of bonus. The first one is enough, as the "%" tells the kind.
    auto name = attribute->lang_size() ? text(attribute->lang(0)) : "";
    if (isInHundredthsOfPercent(bonus.attrClass))
        return {name, std::ceil(bonus.value) / 100, "%"};
    if (attribute->show_value_ratio() == PLAIN)
        return {name, std::ceil(bonus.value), ""};
    return {name, std::round(bonus.value * 1000) / 10, "%"}; // stored as a fraction, shown with one decimal
}

std::string AttributeBonusText::valueText() const
{
    return "+" + vz::numberText(number) + unit;
}

std::vector<AttrLine> getTeamAttrList(const std::vector<AttributeBonus>& before, const std::vector<AttributeBonus>& now)
{
    constexpr int TEXT_TOTAL = 500001013;
    std::vector<AttrLine> lines;
    for (size_t i = 0; i < std::min(before.size(), now.size()); i++) {
        if (before[i].attrClass != now[i].attrClass || before[i].value >= now[i].value)
            continue;
        auto old = getShowStr(before[i]), shown = getShowStr(now[i]);
        lines.push_back({text(TEXT_TOTAL) + shown.name, "+", vz::numberText(shown.number - old.number) + shown.unit});
    }
    return lines;
}

GradeSpell spellOf(const table::HeroUpgrade& grade)
{
    auto named = Setting(grade.spell()).numbers(); // kind and spell
    if (named.size() < 2)
        return {};
    return {static_cast<int64_t>(named[0]), app.configUtils->getSpellInfoByEntry(static_cast<int64_t>(named[1]))};
}
