#include "app/rules/numbering.h"
#include <google/protobuf/unknown_field_set.h>

constexpr int NUMBER = 3; // the field after those of the head

const google::protobuf::Message* answerOf(const google::protobuf::Message& request,
                                          const google::protobuf::Message* reply)
{
    return reply ? reply : google::protobuf::MessageFactory::generated_factory()->GetPrototype(request.GetDescriptor());
}

void setNumber(msg::MessageHead& head, int64_t number)
{
    auto& more = *head.GetReflection()->MutableUnknownFields(&head);
    more.DeleteByNumber(NUMBER);
    if (number)
        more.AddVarint(NUMBER, static_cast<uint64_t>(number));
}

int64_t numberOf(const msg::MessageHead& head)
{
    auto& more = head.GetReflection()->GetUnknownFields(head);
    for (int i = 0; i < more.field_count(); i++)
        if (more.field(i).number() == NUMBER && more.field(i).type() == google::protobuf::UnknownField::TYPE_VARINT)
            return static_cast<int64_t>(more.field(i).varint());
    return 0;
}
