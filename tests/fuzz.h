/*
 * Makes random protobuf messages through reflection, without code for the single types. A Filler
 * can first learn numbers, texts and bytes from real messages; fill then walks over the fields of
 * a message and draws values that are learned, ordinary or extreme. All draws come from one seeded
 * generator, so the same seed with the same calls in the same order gives the same messages. The
 * functions at the end turn stored data back into messages and list the prototypes from which new
 * ones can be made.
 */
#pragma once
#include "message/options.pb.h"
#include "save/save.pb.h"
#include "vz/Random.h"
#include <algorithm>
#include <google/protobuf/message.h>
#include <limits>
#include <memory>
#include <set>
#include <string>
#include <vector>

/// Fills messages by reflection with what might stand there and with what never should.
class Filler
{
public:
    using Message = google::protobuf::Message;
    using Field = google::protobuf::FieldDescriptor;

    explicit Filler(uint64_t seed) : random(seed) {}

    // Callers may draw from it too, but each draw shifts all values that fill makes afterwards.
    vz::Random random;

    /// Numbers and texts of this message are plausible from now on.
    void learn(const Message& message)
    {
        std::vector<const Field*> fields;
        auto& all = *message.GetReflection();
        // ListFields gives only the fields that are set, so the defaults of absent ones aren't
        // learned.
        all.ListFields(message, &fields);
        // A single field takes one turn, a repeated one a turn for each element, and inner
        // messages are learned the same way. Bytes have to be tested before strings, because
        // protobuf reports CPPTYPE_STRING for both. Other kinds, such as int32 and double, teach
        // nothing.
        for (auto field : fields)
            for (int i = 0, count = field->is_repeated() ? all.FieldSize(message, field) : 1; i < count; i++)
                if (field->cpp_type() == Field::CPPTYPE_INT64)
                    numbers_.insert(field->is_repeated() ? all.GetRepeatedInt64(message, field, i)
                                                         : all.GetInt64(message, field));
                else if (field->type() == Field::TYPE_BYTES)
                    bytes_.insert(field->is_repeated() ? all.GetRepeatedString(message, field, i)
                                                       : all.GetString(message, field));
                else if (field->cpp_type() == Field::CPPTYPE_STRING)
                    texts_.insert(field->is_repeated() ? all.GetRepeatedString(message, field, i)
                                                       : all.GetString(message, field));
                else if (field->cpp_type() == Field::CPPTYPE_MESSAGE)
                    learn(field->is_repeated() ? all.GetRepeatedMessage(message, field, i)
                                               : all.GetMessage(message, field));
    }

    void fill(Message& message, int depth = 0)
    {
        constexpr int COUNTS[] = {0, 1, 1, 2, 6, 40};
        auto type = message.GetDescriptor();
        for (int i = 0; i < type->field_count(); i++) {
            auto field = type->field(i);
            // A single field is set in 80 of 100 cases and otherwise keeps what it had. A repeated
            // one gets up to 40 elements, added to those already there.
            int count = field->is_repeated() ? random.oneOf(COUNTS) : maybe(80);
            // Messages at depth 4 get no further messages inside. Without this limit a type that
            // contains itself might never end.
            for (; count > 0; count--)
                if (field->cpp_type() != Field::CPPTYPE_MESSAGE || depth < 4)
                    set(message, *field, depth);
        }
    }

    bool maybe(int percent) { return random.between(1, 100) <= percent; }

private:
    int64_t number()
    {
        constexpr int64_t HOSTILE[] = {0,           -1,          INT64_MAX,     INT64_MIN,        INT32_MAX,
                                       INT32_MIN,   UINT32_MAX,  1'000'000'000, INT64_MAX - 1,    int64_t{1} << 53,
                                       999'999'999, 2147483648l, 100'000,       1'000'000'000'000};
        // 15 of 100 numbers are extreme. Of the other 85, 45 percent are small, which is about 38,
        // and some 47 are learned. With nothing learned all 85 are small, so the last line never
        // picks from an empty set.
        if (maybe(15))
            return random.oneOf(HOSTILE);
        if (maybe(45) || numbers_.empty())
            return random.between(0, 12);
        // The set keeps each number once and sorted, so frequent numbers aren't preferred and the
        // order of learning doesn't matter.
        return *std::next(numbers_.begin(), random.between(0, static_cast<int64_t>(numbers_.size()) - 1));
    }

    double real()
    {
        // NaN makes every comparison with a limit false, so it can pass checks that stop the large
        // numbers.
        constexpr double HOSTILE[] = {-1, 1e300, -1e300, std::numeric_limits<double>::quiet_NaN()};
        return maybe(10) ? random.oneOf(HOSTILE) : random.real() * 1000;
    }

    std::string text(bool isText)
    {
        // The two are kept apart because a protobuf string has to be UTF-8, while bytes may hold
        // anything.
        auto& known = isText ? texts_ : bytes_;
        if (maybe(60) && !known.empty())
            return *std::next(known.begin(), random.between(0, static_cast<int64_t>(known.size()) - 1));
        // Once something is learned, 60 of 100 values come from there, 4 are a run of up to 5000
        // letters, and 36 are made below.
        if (maybe(10))
            return std::string(static_cast<size_t>(random.between(0, 5000)), 'x');
        const char* const TEXTS[] = {
            "",    "world", "guild",       "player", "system", "%s%d%n", "<font color=\"#ff0000\">",
            "[[1", "1,2,3", "[[1,2],[3]]", "{}",     "#1#99",  "星",     "-1"};
        if (isText)
            return random.oneOf(TEXTS);
        std::string bytes;
        for (int64_t i = random.between(0, 9); i > 0; i--)
            bytes += static_cast<char>(random.between(0, 255));
        return bytes;
    }

    void set(Message& message, const Field& field, int depth)
    {
        auto& all = *message.GetReflection();
        // Takes both functions of Reflection for a type and calls the one that fits the field: add
        // appends an element, set replaces the value.
        auto put = [&](auto add, auto set, auto value) {
            field.is_repeated() ? (all.*add)(&message, &field, value) : (all.*set)(&message, &field, value);
        };
        using All = google::protobuf::Reflection;
        switch (field.cpp_type()) {
        case Field::CPPTYPE_INT64:
            return put(&All::AddInt64, &All::SetInt64, number());
        case Field::CPPTYPE_INT32:
            // Only the low 32 bits remain, so UINT32_MAX becomes -1 and 2147483648 becomes
            // INT32_MIN.
            return put(&All::AddInt32, &All::SetInt32, static_cast<int32_t>(number()));
        case Field::CPPTYPE_BOOL:
            return put(&All::AddBool, &All::SetBool, maybe(50));
        case Field::CPPTYPE_DOUBLE:
            return put(&All::AddDouble, &All::SetDouble, real());
        case Field::CPPTYPE_STRING: {
            auto value = text(field.type() == Field::TYPE_STRING);
            return field.is_repeated() ? all.AddString(&message, &field, value)
                                       : all.SetString(&message, &field, value);
        }
        case Field::CPPTYPE_MESSAGE:
            // The inner message belongs to its parent and counts as present even if fill sets
            // nothing in it.
            return fill(field.is_repeated() ? *all.AddMessage(&message, &field) : *all.MutableMessage(&message, &field),
                        depth + 1);
        // Enums, floats and unsigned numbers stay as they are.
        default:
            return;
        }
    }

    std::set<int64_t> numbers_;
    std::set<std::string> texts_, bytes_;
};

/// Part of what the server keeps.
inline std::unique_ptr<google::protobuf::Message> read(const save::Kept& kept)
{
    using namespace google::protobuf;
    // The type's name ends at the first slash: "a.B/c" gives "a.B". Without a slash find returns
    // npos, and substr takes the whole text. The type has to be linked into the program.
    auto type = DescriptorPool::generated_pool()->FindMessageTypeByName(kept.type().substr(0, kept.type().find('/')));
    std::unique_ptr<Message> message(MessageFactory::generated_factory()->GetPrototype(type)->New());
    message->ParsePartialFromString(kept.value());
    return message;
}

/// An empty one of every message that has an address and such an end of its name.
inline std::vector<const google::protobuf::Message*> allMessages(bool areRequests)
{
    using namespace google::protobuf;
    std::vector<const Message*> found;
    // Only files that all.proto imports directly are searched, and in them only messages at the
    // top level, not nested ones.
    auto all = DescriptorPool::generated_pool()->FindFileByName("message/all.proto");
    for (int i = 0; i < all->dependency_count(); i++)
        for (int k = 0; k < all->dependency(i)->message_type_count(); k++) {
            auto type = all->dependency(i)->message_type(k);
            // An id of 0 leaves a message out. Of the others, true takes the names that end in Req
            // and false takes the rest.
            if (type->options().GetExtension(msg::address).id() && type->name().ends_with("Req") == areRequests)
                found.push_back(MessageFactory::generated_factory()->GetPrototype(type));
        }
    // These prototypes belong to the factory and must be neither changed nor deleted. New() on one
    // gives a message to fill.
    return found;
}
