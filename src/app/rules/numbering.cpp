/*
 * Falls back to the shared default instance of the request's type, which the factory owns: callers
 * must not delete it.
 */
#include "app/rules/numbering.h"

const google::protobuf::Message* replyOrEcho(const google::protobuf::Message& request,
                                             const google::protobuf::Message* reply)
{
    return reply ? reply : google::protobuf::MessageFactory::generated_factory()->GetPrototype(request.GetDescriptor());
}
