#include "app/config/localized.h"
#include "app/config/tables.h"
#include "table/texts.pb.h"
#include "vz/Text.h"
#include "vz/ranges.h"

using namespace google::protobuf;

std::string simplified(std::string_view text)
{
    constexpr size_t LONGEST = 3; // letters of a word in the table
    auto words = tableFiles().table(*table::SimplifiedWord::descriptor());
    if (!words)
        return std::string(text);
    std::string written;
    for (std::string_view next; !text.empty(); text.remove_prefix(next.size())) {
        const Message* known = nullptr;
        for (size_t length = LONGEST; !known && length > 0; length--) {
            next = vz::cutLetters(text, 0, length);
            known = words->findText(next);
        }
        written += known ? static_cast<const table::SimplifiedWord*>(known)->simplified() : next;
    }
    return written;
}

std::string localized(std::string_view text)
{
    return readsSimplified ? simplified(text) : std::string(text);
}

/// Whether the field has this meaning in all messages, and never holds what a player has written.
static bool isWrittenByGame(const FieldDescriptor& field)
{
    constexpr std::string_view NAMES[] = {"title", "short_title", "desc",        "des",
                                          "memo",  "says",        "server_name", "district_name"};
    return field.cpp_type() == FieldDescriptor::CPPTYPE_STRING && vz::contains(NAMES, field.name());
}

void localize(Message& message)
{
    if (!readsSimplified)
        return;
    std::vector<const FieldDescriptor*> fields;
    auto& all = *message.GetReflection();
    all.ListFields(message, &fields);
    for (auto field : fields)
        if (isWrittenByGame(*field))
            all.SetString(&message, field, simplified(all.GetString(message, field)));
        else if (field->cpp_type() == FieldDescriptor::CPPTYPE_MESSAGE)
            for (int place = 0; place < (field->is_repeated() ? all.FieldSize(message, field) : 1); place++)
                localize(field->is_repeated() ? *all.MutableRepeatedMessage(&message, field, place)
                                              : *all.MutableMessage(&message, field));
}
