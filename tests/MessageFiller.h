#pragma once
#include "vz/Random.h"
#include <google/protobuf/message.h>
#include <string>
#include <vector>

/// Fills messages by reflection. Subclasses choose the values, partly from messages that they have learned from.
class MessageFiller
{
public:
    using Message = google::protobuf::Message;
    using Field = google::protobuf::FieldDescriptor;

    explicit MessageFiller(uint64_t seed) : random(seed) {}
    virtual ~MessageFiller() = default;

    vz::Random random;

    /// Hands all numbers and texts of the message to `remember`.
    void learn(const Message& message)
    {
        std::vector<const Field*> fields;
        auto& all = *message.GetReflection();
        all.ListFields(message, &fields);
        for (auto field : fields)
            for (int i = 0, count = field->is_repeated() ? all.FieldSize(message, field) : 1; i < count; i++)
                if (field->cpp_type() == Field::CPPTYPE_INT64)
                    remember(*field, field->is_repeated() ? all.GetRepeatedInt64(message, field, i)
                                                          : all.GetInt64(message, field));
                else if (field->cpp_type() == Field::CPPTYPE_STRING)
                    remember(*field, field->is_repeated() ? all.GetRepeatedString(message, field, i)
                                                          : all.GetString(message, field));
                else if (field->cpp_type() == Field::CPPTYPE_MESSAGE)
                    learn(field->is_repeated() ? all.GetRepeatedMessage(message, field, i)
                                               : all.GetMessage(message, field));
    }
    /// `depth` counts the messages around this one.
    virtual void fill(Message& message, int depth = 0)
    {
        auto type = message.GetDescriptor();
        for (int i = 0; i < type->field_count(); i++) {
            auto field = type->field(i);
            for (int count = countFor(*field); count > 0; count--)
                if (field->cpp_type() != Field::CPPTYPE_MESSAGE || depth < maxDepth())
                    set(message, *field, depth);
        }
    }

protected:
    virtual void remember(const Field& field, int64_t number) = 0;
    virtual void remember(const Field& field, const std::string& text) = 0;

    /// How many values the field gets. At most 1 if it isn't repeated.
    virtual int countFor(const Field& field) = 0;
    virtual int maxDepth() const = 0;
    virtual int64_t numberFor(const Field& field) = 0;
    virtual double realNumber() = 0;
    virtual bool yesOrNo() = 0;
    virtual std::string textFor(const Field& field) = 0;

private:
    void set(Message& message, const Field& field, int depth)
    {
        auto& all = *message.GetReflection();
        auto put = [&](auto add, auto set, auto value) {
            field.is_repeated() ? (all.*add)(&message, &field, value) : (all.*set)(&message, &field, value);
        };
        using All = google::protobuf::Reflection;
        switch (field.cpp_type()) {
        case Field::CPPTYPE_INT64:
            return put(&All::AddInt64, &All::SetInt64, numberFor(field));
        case Field::CPPTYPE_BOOL:
            return put(&All::AddBool, &All::SetBool, yesOrNo());
        case Field::CPPTYPE_DOUBLE:
            return put(&All::AddDouble, &All::SetDouble, realNumber());
        case Field::CPPTYPE_STRING: {
            auto value = textFor(field);
            return field.is_repeated() ? all.AddString(&message, &field, value)
                                       : all.SetString(&message, &field, value);
        }
        case Field::CPPTYPE_MESSAGE:
            return fill(field.is_repeated() ? *all.AddMessage(&message, &field) : *all.MutableMessage(&message, &field),
                        depth + 1);
        default:
            return;
        }
    }
};
