/*
 * Builds protobuf requests by reflection from int64 numbers and strings gathered out of other
 * messages. Learning walks a message and files its values under their bare field names, whichever
 * message type holds them; filling walks a type's fields and draws from those lists. Both recurse
 * into nested messages. Every choice comes from one seeded generator, so the order of calls shapes
 * what is drawn later.
 */
#pragma once
#include "message/common.pb.h"
#include "vz/Random.h"
#include <algorithm>
#include <fmt/format.h>
#include <google/protobuf/message.h>
#include <map>

namespace year {

/// Fills requests as an honest client would that knows nothing of the rules: with numbers that it has heard under the
/// same name, with others that it has heard, or with small ones.
class Guesser
{
public:
    using Message = google::protobuf::Message;
    using Field = google::protobuf::FieldDescriptor;

    explicit Guesser(uint64_t seed) : random(seed) {}

    // The owner may draw from it too, and each such draw shifts what later fills produce.
    vz::Random random;

    void learn(const Message& message)
    {
        std::vector<const Field*> fields;
        auto& all = *message.GetReflection();
        // Lists only fields that are set, so a zero in a proto3 field without presence goes
        // unheard.
        all.ListFields(message, &fields);
        for (auto field : fields)
            for (int i = 0, count = field->is_repeated() ? all.FieldSize(message, field) : 1; i < count; i++)
                if (field->cpp_type() == Field::CPPTYPE_INT64)
                    hear(numbers_[field->name()],
                         field->is_repeated() ? all.GetRepeatedInt64(message, field, i) : all.GetInt64(message, field));
                else if (field->cpp_type() == Field::CPPTYPE_STRING)
                    hear(texts_[field->name()], field->is_repeated() ? all.GetRepeatedString(message, field, i)
                                                                     : all.GetString(message, field));
                else if (field->cpp_type() == Field::CPPTYPE_MESSAGE)
                    learn(field->is_repeated() ? all.GetRepeatedMessage(message, field, i)
                                               : all.GetMessage(message, field));
    }

    void fill(Message& message, int depth = 0)
    {
        // For repeated fields: one element three times in five, otherwise two or six.
        constexpr int COUNTS[] = {1, 1, 1, 2, 6};
        auto type = message.GetDescriptor();
        // A parent has already made this part present before calling, so it is sent empty rather
        // than left out.
        if (type == msg::FightResult::descriptor())
            return; // the server fights it again anyway
        for (int i = 0; i < type->field_count(); i++) {
            auto field = type->field(i);
            int count = field->is_repeated() ? random.oneOf(COUNTS) : random.between(1, 10) > 1;
            // The depth ends the recursion for types that contain themselves: messages are added
            // at depths 0 to 2, so one at depth 3 gets only its plain fields.
            for (; count > 0; count--)
                if (field->cpp_type() != Field::CPPTYPE_MESSAGE || depth < 3)
                    set(message, *field, depth);
        }
    }

private:
    // A first value is always stored, so no list that learn creates is empty when oneOf draws from
    // it. Once full, a new value replaces a random old one.
    template<class Value>
    void hear(std::vector<Value>& known, const Value& value)
    {
        constexpr size_t MAXIMUM = 60;
        if (std::ranges::find(known, value) != known.end())
            return;
        if (known.size() < MAXIMUM)
            known.push_back(value);
        else
            known[static_cast<size_t>(random.between(0, MAXIMUM - 1))] = value;
    }

    int64_t number(const std::string& name)
    {
        // Cumulative percentages: a roll of 50 takes a number of the same name, 70 one of any
        // name, 90 a small one. If the name is unknown, 50 falls through to any name.
        constexpr int SAME_NAME = 60, ANY_NAME = 75;
        auto how = random.between(1, 100);
        auto same = numbers_.find(name);
        if (how <= SAME_NAME && same != numbers_.end())
            return random.oneOf(same->second);
        // The name is drawn before the number, so a name with one number weighs as much as one
        // with sixty.
        if (how <= ANY_NAME && !numbers_.empty())
            return random.oneOf(
                std::next(numbers_.begin(), random.between(0, static_cast<int64_t>(numbers_.size()) - 1))->second);
        return random.between(0, 12);
    }

    std::string text(const std::string& name)
    {
        auto same = texts_.find(name);
        return same != texts_.end() && random.between(1, 10) > 2 ? random.oneOf(same->second)
                                                                 : fmt::format("燈{}", random.between(1, 99));
    }

    void set(Message& message, const Field& field, int depth)
    {
        auto& all = *message.GetReflection();
        auto put = [&](auto add, auto set, auto value) {
            field.is_repeated() ? (all.*add)(&message, &field, value) : (all.*set)(&message, &field, value);
        };
        using All = google::protobuf::Reflection;
        switch (field.cpp_type()) {
        case Field::CPPTYPE_INT64:
            return put(&All::AddInt64, &All::SetInt64, number(field.name()));
        case Field::CPPTYPE_BOOL:
            return put(&All::AddBool, &All::SetBool, random.between(0, 1) == 1);
        case Field::CPPTYPE_STRING:
            return field.is_repeated() ? all.AddString(&message, &field, text(field.name()))
                                       : all.SetString(&message, &field, text(field.name()));
        case Field::CPPTYPE_MESSAGE:
            return fill(field.is_repeated() ? *all.AddMessage(&message, &field) : *all.MutableMessage(&message, &field),
                        depth + 1);
        // Other kinds, such as int32 and enums, keep their defaults.
        default:
            return;
        }
    }

    std::map<std::string, std::vector<int64_t>> numbers_;
    std::map<std::string, std::vector<std::string>> texts_;
};

}
