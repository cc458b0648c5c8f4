#include "app/rules/numbering.h"

/// A request without a reply of its own is answered with a message of the same type.
const google::protobuf::Message* numberedReplyOf(const google::protobuf::Message& request,
                                                 const google::protobuf::Message* reply)
{
    return reply ? reply : google::protobuf::MessageFactory::generated_factory()->GetPrototype(request.GetDescriptor());
}
