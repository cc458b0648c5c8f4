#pragma once
#include "MessageFiller.h"
#include <limits>
#include <set>

/// Fills messages with a mixture of plausible values and of those that a careless receiver can't handle: extreme
/// numbers, broken texts, long lists. Numbers and texts that it has learned are plausible.
class HostileFiller : public MessageFiller
{
public:
    using MessageFiller::MessageFiller;

    bool chance(int percent) { return random.between(1, 100) <= percent; }

protected:
    void remember(const Field&, int64_t number) override { numbers_.insert(number); }
    void remember(const Field& field, const std::string& text) override { knownFor(field).insert(text); }

    int countFor(const Field& field) override
    {
        constexpr int COUNTS[] = {0, 1, 1, 2, 6, 40};
        return field.is_repeated() ? random.oneOf(COUNTS) : chance(80);
    }
    int maxDepth() const override { return 4; }
    int64_t numberFor(const Field&) override
    {
        constexpr int64_t HOSTILE[] = {0,           -1,          INT64_MAX,     INT64_MIN,        INT32_MAX,
                                       INT32_MIN,   UINT32_MAX,  1'000'000'000, INT64_MAX - 1,    int64_t{1} << 53,
                                       999'999'999, 2147483648l, 100'000,       1'000'000'000'000};
        if (chance(15))
            return random.oneOf(HOSTILE);
        if (chance(45) || numbers_.empty())
            return random.between(0, 12);
        return *std::next(numbers_.begin(), random.between(0, static_cast<int64_t>(numbers_.size()) - 1));
    }
    double realNumber() override
    {
        constexpr double HOSTILE[] = {-1, 1e300, -1e300, std::numeric_limits<double>::quiet_NaN()};
        return chance(10) ? random.oneOf(HOSTILE) : random.real() * 1000;
    }
    bool yesOrNo() override { return chance(50); }
    std::string textFor(const Field& field) override
    {
        auto& known = knownFor(field);
        if (chance(60) && !known.empty())
            return *std::next(known.begin(), random.between(0, static_cast<int64_t>(known.size()) - 1));
        if (chance(10))
            return std::string(static_cast<size_t>(random.between(0, 5000)), 'x');
        const char* const TEXTS[] = {
            "",    "world", "guild",       "player", "system", "%s%d%n", "<font color=\"#ff0000\">",
            "[[1", "1,2,3", "[[1,2],[3]]", "{}",     "#1#99",  "星",     "-1"};
        if (field.type() != Field::TYPE_BYTES)
            return random.oneOf(TEXTS);
        std::string bytes;
        for (int64_t i = random.between(0, 9); i > 0; i--)
            bytes += static_cast<char>(random.between(0, 255));
        return bytes;
    }

private:
    std::set<std::string>& knownFor(const Field& field) { return field.type() == Field::TYPE_BYTES ? bytes_ : texts_; }

    std::set<int64_t> numbers_;
    std::set<std::string> texts_, bytes_;
};
