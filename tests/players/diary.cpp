/*
 * Turns a player's state into JSON that can be compared from day to day. Owned amounts come
 * straight from the inventory, while the progress is gathered by reflection: addNumbers() walks
 * down each saved message and hands every 64-bit number to addNumber(), which folds it into one
 * entry per field path.
 */
#include "diary.h"
#include "message/player.pb.h"
#include "server/Server.h"
#include <google/protobuf/reflection.h>

namespace players {

namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

void addNumber(int64_t number, vz::Json& field)
{
    // The first number is also the first maximum, so a field with nothing but -5 keeps -5 rather
    // than 0.
    if (field.is_null())
        field = {0, 0, number};
    field[0] = field[0].get<int64_t>() + 1;
    field[1] = field[1].get<int64_t>() + number;
    field[2] = std::max(field[2].get<int64_t>(), number);
}

void addNumbers(const Message& message, const std::string& path, vz::Json& all)
{
    auto& reflection = *message.GetReflection();
    std::vector<const FieldDescriptor*> fields;
    // Lists what is set; a number without presence that is 0 is left out of the count too.
    reflection.ListFields(message, &fields);
    for (auto field : fields) {
        auto name = path + "." + std::string(field->name());
        int size = field->is_repeated() ? reflection.FieldSize(message, field) : 1;
        // All elements of a list share one path: levels 3 and 5 become [2, 8, 5].
        for (int i = 0; i < size; i++)
            if (field->cpp_type() == FieldDescriptor::CPPTYPE_MESSAGE)
                addNumbers(field->is_repeated() ? reflection.GetRepeatedMessage(message, field, i)
                                                : reflection.GetMessage(message, field),
                           name, all);
            else if (field->cpp_type() == FieldDescriptor::CPPTYPE_INT64)
                addNumber(field->is_repeated() ? reflection.GetRepeatedInt64(message, field, i)
                                               : reflection.GetInt64(message, field),
                          all[name]);
    }
}

}

vz::Json describeState(server::Player& player)
{
    vz::Json state;
    for (auto& item : player.state.get<msg::QueryMyselfRes>().inventory())
        if (item.amount() > 0)
            state["owned"][std::to_string(item.entry())] = item.amount();
    google::protobuf::RepeatedPtrField<save::Kept> all;
    player.state.write(&all);
    auto pool = google::protobuf::DescriptorPool::generated_pool();
    // Saved types that aren't compiled in have no descriptor and are skipped.
    for (auto& each : all)
        if (auto type = pool->FindMessageTypeByName(each.type())) {
            std::unique_ptr<Message> message(
                google::protobuf::MessageFactory::generated_factory()->GetPrototype(type)->New());
            message->ParsePartialFromString(each.value());
            addNumbers(*message, std::string(type->name()), state["progress"]);
        }
    return state;
}

}
