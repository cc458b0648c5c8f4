#pragma once
#include "../MessageFiller.h"
#include "message/common.pb.h"
#include <algorithm>
#include <fmt/format.h>
#include <map>

namespace year {

/// Fills requests like an honest client that doesn't know the rules: mostly with values that the server has sent in
/// fields of the same name, sometimes with numbers from other fields, or with small ones.
class RequestFiller : public MessageFiller
{
public:
    using MessageFiller::MessageFiller;

    void fill(Message& message, int depth = 0) override
    {
        if (message.GetDescriptor() != msg::FightResult::descriptor()) // the server computes fights itself
            MessageFiller::fill(message, depth);
    }

protected:
    void remember(const Field& field, int64_t number) override { add(numbers_[lastWord(field)], number); }
    void remember(const Field& field, const std::string& text) override { add(texts_[field.name()], text); }

    int countFor(const Field& field) override
    {
        constexpr int COUNTS[] = {1, 1, 1, 2, 6};
        return field.is_repeated() ? random.oneOf(COUNTS) : random.between(1, 10) > 1;
    }
    int maxDepth() const override { return 3; }
    int64_t numberFor(const Field& field) override
    {
        constexpr int SAME_NAME = 60, ANY_NAME = 75; // percent
        auto percent = random.between(1, 100);
        auto same = numbers_.find(lastWord(field));
        if (percent <= SAME_NAME && same != numbers_.end())
            return random.oneOf(same->second);
        if (percent <= ANY_NAME && !numbers_.empty())
            return random.oneOf(
                std::next(numbers_.begin(), random.between(0, static_cast<int64_t>(numbers_.size()) - 1))->second);
        return random.between(0, 12);
    }
    double realNumber() override { return 0; }
    bool yesOrNo() override { return random.between(0, 1) == 1; }
    std::string textFor(const Field& field) override
    {
        auto same = texts_.find(field.name());
        return same != texts_.end() && random.between(1, 10) > 2 ? random.oneOf(same->second)
                                                                 : fmt::format("燈{}", random.between(1, 99));
    }

private:
    /// An entry of the carnival is a `carnival_entry` in one message and an `entry` in another.
    static std::string lastWord(const Field& field)
    {
        std::string name(field.name());
        return name.substr(name.rfind('_') + 1);
    }
    template<class Value>
    void add(std::vector<Value>& known, const Value& value)
    {
        constexpr size_t MAXIMUM = 60;
        if (std::ranges::find(known, value) != known.end())
            return;
        if (known.size() < MAXIMUM)
            known.push_back(value);
        else
            known[static_cast<size_t>(random.between(0, MAXIMUM - 1))] = value;
    }

    std::map<std::string, std::vector<int64_t>> numbers_;
    std::map<std::string, std::vector<std::string>> texts_;
};

}
