#include "app/models/logic/Formula.h"
#include <charconv>

namespace logic {

/// Each function reads one kind of part, adds its steps in postfix order, and returns false if the text is wrong.
/// `depth` says how deeply the part lies in parentheses and behind minuses.
class FormulaReader
{
public:
    explicit FormulaReader(std::string_view text) : text_(text) {}

    std::optional<Formula> read()
    {
        const bool isWhole = sum(/*depth=*/0) && next() == '\0'; // nothing follows the formula
        if (!isWhole)
            return {};
        return std::move(formula_);
    }

private:
    static constexpr int MAX_DEPTH = 64;

    /// The next character that isn't a space; 0 at the end.
    char next()
    {
        while (at_ < text_.size() && text_[at_] == ' ')
            at_++;
        return at_ < text_.size() ? text_[at_] : '\0';
    }
    bool take(char expected)
    {
        if (next() != expected)
            return false;
        at_++;
        return true;
    }
    void add(char what, double number = 0) { formula_.steps_.push_back({what, number}); }

    /// Reads parts that are joined by either of two operators.
    bool chain(int depth, char one, char other, bool (FormulaReader::*part)(int))
    {
        if (!(this->*part)(depth))
            return false;
        for (char c = next(); c == one || c == other; c = next()) {
            at_++;
            if (!(this->*part)(depth))
                return false;
            add(c);
        }
        return true;
    }
    bool sum(int depth) { return depth < MAX_DEPTH && chain(depth, '+', '-', &FormulaReader::product); }
    bool product(int depth) { return chain(depth, '*', '/', &FormulaReader::factor); }

    bool number(double& out)
    {
        auto [end, error] = std::from_chars(text_.data() + at_, text_.data() + text_.size(), out);
        if (error != std::errc())
            return false;
        at_ = static_cast<size_t>(end - text_.data());
        return true;
    }
    /// Reads a number, a term such as "$[1]", a formula in parentheses, or a minus and one of these.
    bool factor(int depth)
    {
        double value = 0;
        switch (next()) {
        case '(':
            at_++;
            return sum(depth + 1) && take(')');
        case '-':
            at_++;
            add('#', 0); // 0 - factor
            if (depth >= MAX_DEPTH || !factor(depth + 1))
                return false;
            add('-');
            return true;
        case '$':
            if (text_.substr(at_, 2) != "$[")
                return false;
            at_ += 2;
            if (!number(value) || !take(']'))
                return false;
            add('$', value);
            return true;
        default:
            if (!number(value))
                return false;
            add('#', value);
            return true;
        }
    }

    std::string_view text_;
    size_t at_ = 0;
    Formula formula_;
};

std::optional<Formula> Formula::read(std::string_view text)
{
    return FormulaReader(text).read();
}

double Formula::operator()(std::span<const double> terms) const
{
    std::vector<double> stack;
    for (auto& step : steps_) {
        if (step.what == '#') {
            stack.push_back(step.number);
            continue;
        }
        if (step.what == '$') {
            bool isGiven = step.number >= 0 && step.number < static_cast<double>(terms.size());
            stack.push_back(isGiven ? terms[static_cast<size_t>(step.number)] : 0);
            continue;
        }
        double right = stack.back();
        stack.pop_back();
        double& left = stack.back();
        left = step.what == '+'   ? left + right
               : step.what == '-' ? left - right
               : step.what == '*' ? left * right
                                  : left / right;
    }
    return stack.empty() ? 0 : stack.back();
}

}
