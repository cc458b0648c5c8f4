#include "app/rules/numbering.h"

/// A request without a reply of its own is answered by an empty one of its own type, so that the client learns that it
/// was done.
const google::protobuf::Message* replyOrEcho(const google::protobuf::Message& request,
                                             const google::protobuf::Message* reply)
{
    return reply ? reply : google::protobuf::MessageFactory::generated_factory()->GetPrototype(request.GetDescriptor());
}
