#include "app/rules/limits.h"
#include <cmath>
#include <set>

using namespace google::protobuf;

namespace {

int countOf(const Message& message, const FieldDescriptor& field)
{
    return field.is_repeated() ? message.GetReflection()->FieldSize(message, &field) : 1;
}

int64_t integerAt(const Message& message, const FieldDescriptor& field, int place)
{
    auto& all = *message.GetReflection();
    return field.is_repeated() ? all.GetRepeatedInt64(message, &field, place) : all.GetInt64(message, &field);
}

double doubleAt(const Message& message, const FieldDescriptor& field, int place)
{
    auto& all = *message.GetReflection();
    return field.is_repeated() ? all.GetRepeatedDouble(message, &field, place) : all.GetDouble(message, &field);
}

int64_t toRange(int64_t number)
{
    return std::clamp(number, -MAX_NUMBER, MAX_NUMBER);
}

/// Replaces a number that is too large or too small by the nearest one allowed. Returns whether it was in range.
/// `place` is the number's position if the field is a list.
bool clampInteger(Message& message, const FieldDescriptor& field, int place)
{
    int64_t number = integerAt(message, field, place);
    int64_t clamped = toRange(number);
    if (number == clamped)
        return true;
    auto& all = *message.GetReflection();
    field.is_repeated() ? all.SetRepeatedInt64(&message, &field, place, clamped)
                        : all.SetInt64(&message, &field, clamped);
    return false;
}

/// Replaces infinity and NaN by 0. Returns whether the number was finite.
bool clearIfNotFinite(Message& message, const FieldDescriptor& field, int place)
{
    if (std::isfinite(doubleAt(message, field, place)))
        return true;
    auto& all = *message.GetReflection();
    field.is_repeated() ? all.SetRepeatedDouble(&message, &field, place, 0) : all.SetDouble(&message, &field, 0);
    return false;
}

bool isAmount(const FieldDescriptor& field)
{
    constexpr std::string_view NAMES[] = {"amount", "amounts", "num", "cnt", "count", "times", "quantity"};
    std::string_view name = field.name();
    name.remove_prefix(name.rfind('_') + 1); // npos + 1 is 0
    return field.cpp_type() == FieldDescriptor::CPPTYPE_INT64 && std::ranges::find(NAMES, name) != std::end(NAMES);
}

/// Whether the field, if it is for an amount, holds one that a player can ask for.
bool hasValidAmounts(const Message& message, const FieldDescriptor& field)
{
    constexpr int64_t MAX_AMOUNT = 1'000'000'000;
    if (!isAmount(field))
        return true;
    for (int place = 0; place < countOf(message, field); place++)
        if (int64_t amount = integerAt(message, field, place); amount < 0 || amount > MAX_AMOUNT)
            return false;
    return true;
}

size_t lengthAt(const Message& message, const FieldDescriptor& field, int place)
{
    std::string scratch;
    auto& all = *message.GetReflection();
    return (field.is_repeated() ? all.GetRepeatedStringReference(message, &field, place, &scratch)
                                : all.GetStringReference(message, &field, &scratch))
        .size();
}

const Message& messageAt(const Message& message, const FieldDescriptor& field, int place)
{
    auto& all = *message.GetReflection();
    return field.is_repeated() ? all.GetRepeatedMessage(message, &field, place) : all.GetMessage(message, &field);
}

/// How many bytes a text in this field can have. Most texts are written by players; a few fields hold longer data.
size_t maxLengthOf(const FieldDescriptor& field)
{
    static const std::set<std::string_view> DATA{"msg.SetPlayGuideReq.guides", "msg.LoginInfo.token",
                                                 "msg.LoginInfo.device_info"};
    constexpr size_t OF_TEXT = 1000, OF_DATA = 8000;
    return DATA.contains(field.full_name()) ? OF_DATA : OF_TEXT;
}

bool hasOnlyValidValues(const Message& message);

/// Whether a number is in range, a text short enough, or a message made of such values.
bool isValidValue(const Message& message, const FieldDescriptor& field, int place)
{
    switch (field.cpp_type()) {
    case FieldDescriptor::CPPTYPE_INT64: {
        int64_t number = integerAt(message, field, place);
        return number == toRange(number);
    }
    case FieldDescriptor::CPPTYPE_DOUBLE:
        return std::isfinite(doubleAt(message, field, place));
    case FieldDescriptor::CPPTYPE_STRING:
        return lengthAt(message, field, place) <= maxLengthOf(field);
    case FieldDescriptor::CPPTYPE_MESSAGE:
        return hasOnlyValidValues(messageAt(message, field, place));
    default:
        return true;
    }
}

bool hasOnlyValidValues(const Message& message)
{
    std::vector<const FieldDescriptor*> fields;
    message.GetReflection()->ListFields(message, &fields);
    for (auto field : fields)
        for (int place = 0; place < countOf(message, *field); place++)
            if (!isValidValue(message, *field, place))
                return false;
    return true;
}

}

bool clampNumbers(Message& message)
{
    std::vector<const FieldDescriptor*> fields;
    auto& all = *message.GetReflection();
    all.ListFields(message, &fields);
    bool wasInRange = true;
    for (auto field : fields)
        for (int place = 0; place < countOf(message, *field); place++)
            switch (field->cpp_type()) {
            case FieldDescriptor::CPPTYPE_INT64:
                wasInRange &= clampInteger(message, *field, place);
                break;
            case FieldDescriptor::CPPTYPE_DOUBLE:
                wasInRange &= clearIfNotFinite(message, *field, place);
                break;
            case FieldDescriptor::CPPTYPE_MESSAGE:
                wasInRange &= clampNumbers(field->is_repeated() ? *all.MutableRepeatedMessage(&message, field, place)
                                                                : *all.MutableMessage(&message, field));
                break;
            default:
                break;
            }
    return wasInRange;
}

bool isPlausible(const Message& request)
{
    constexpr int MAX_COUNT = 1000; // of values in a list
    std::vector<const FieldDescriptor*> fields;
    request.GetReflection()->ListFields(request, &fields);
    // Only the request's own fields: the messages inside have no amounts, and a long fight has many commands.
    for (auto field : fields)
        if (countOf(request, *field) > MAX_COUNT || !hasValidAmounts(request, *field))
            return false;
    return hasOnlyValidValues(request);
}
