#pragma once
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace logic {

/// An arithmetic formula of the data tables, such as "$[1]*(1+$[2]/10000)+$[3]".
class Formula
{
public:
    static std::optional<Formula> read(std::string_view text);

    /// A term beyond the list counts as 0.
    double operator()(std::span<const double> terms) const;

private:
    struct Step
    {
        char what; // '#' a number, '$' a term, or an operator
        double number = 0;
    };
    std::vector<Step> steps_; // in postfix order: operands before their operator
    friend class FormulaReader;
};

}
