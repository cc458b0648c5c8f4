#pragma once
#include <map>
#include <string>
#include <variant>
#include <vector>

/// One line of what grew: "生命" "+200". Rates read as percentages.
struct AttrLine
{
    std::string title;
    std::string flag; // "+", "-" or nothing
    std::variant<double, std::string> value = 0.;

    std::string shown() const; // "+200"
};

/// Between two states of a hero's attributes, by their ids.
std::vector<AttrLine> getAttrList(const std::map<int, double>& before, const std::map<int, double>& now);

/// An attribute that rose, with both values as they read: "生命" "1200" "1350".
struct AttrRise
{
    std::string name, before, now;
    double gain;
    bool isPercent;
};
std::vector<AttrRise> getRises(const std::map<int, double>& before, const std::map<int, double>& now);

/// Grants name a class: the attribute's id in thousands, and a kind.
struct Grant
{
    int64_t attrClass;
    double value;
};
/// What rose between two lists of grants of the same classes, for the whole team.
std::vector<AttrLine> getTeamAttrList(const std::vector<Grant>& before, const std::vector<Grant>& now);
/// How a grant reads: name, number and "%" where it belongs.
struct GrantText
{
    std::string name;
    double number;
    std::string unit;

    std::string shown() const;
};
GrantText getShowStr(const Grant& grant);
