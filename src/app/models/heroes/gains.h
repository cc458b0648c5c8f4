#pragma once
#include <map>
#include <string>
#include <variant>
#include <vector>

namespace table {
class AttributeInfo;
class HeroUpgrade;
class SpellInfo;
}

/// Whether the attribute's values are fractions, which are shown as percentages.
bool isFraction(const table::AttributeInfo& attribute);

/// An attribute that has changed, as text: "生命" "+200". Rates are shown as percentages.
struct AttrLine
{
    std::string title;
    std::string flag; // "+", "-" or nothing
    std::variant<double, std::string> value = 0.;

    std::string valueText() const; // "+200"
};

/// The differences between two states of a hero's attributes, which are given by id.
std::vector<AttrLine> getAttrList(const std::map<int, double>& before, const std::map<int, double>& now);

/// An attribute that has risen, with both values as text: "生命" "1200" "1350".
struct AttrRise
{
    std::string name, before, now;
    double gain;
    bool isPercent;
};
std::vector<AttrRise> getRises(const std::map<int, double>& before, const std::map<int, double>& now);

/// A bonus to an attribute. The class is the attribute's id times 1000, plus the kind of bonus.
struct AttributeBonus
{
    int64_t attrClass;
    double value;
};
bool isInHundredthsOfPercent(int64_t bonusClass);
/// What has risen for the whole team, from two lists of bonuses with the same classes.
std::vector<AttrLine> getTeamAttrList(const std::vector<AttributeBonus>& before,
                                      const std::vector<AttributeBonus>& now);
/// A bonus as text: name, number, and "%" for rates.
struct AttributeBonusText
{
    std::string name;
    double number;
    std::string unit;

    std::string valueText() const;
};
AttributeBonusText getShowStr(const AttributeBonus& bonus);

/// The spell that a grade brings or improves.
struct GradeSpell
{
    int64_t kind = 0;                        // the class of spells that it counts as
    const table::SpellInfo* spell = nullptr; // null for grades without one
};
GradeSpell spellOf(const table::HeroUpgrade& grade);
