/*
 * Finds protobuf message types at run time through the generated descriptor pool, so tests can
 * handle saved state and messages without naming their types.
 */
#pragma once
#include "app/rules/Codec.h"
#include "message/options.pb.h"
#include "save/save.pb.h"
#include <google/protobuf/message.h>
#include <memory>
#include <vector>

/// A part of the server's saved state.
inline std::unique_ptr<google::protobuf::Message> parse(const save::Kept& kept)
{
    using namespace google::protobuf;
    // The type name ends at the first slash; a name without one is used whole.
    auto type = DescriptorPool::generated_pool()->FindMessageTypeByName(kept.type().substr(0, kept.type().find('/')));
    std::unique_ptr<Message> message(MessageFactory::generated_factory()->GetPrototype(type)->New());
    message->ParsePartialFromString(kept.value());
    return message;
}

/// An empty message of each type that client and server exchange: all requests, or all others.
inline std::vector<const google::protobuf::Message*> allMessages(bool areRequests)
{
    using namespace google::protobuf;
    // The pointers are prototypes that belong to the message factory: use `New()` for a message to
    // fill, and never delete them.
    std::vector<const Message*> found;
    // Only the direct imports of this file are searched, and only for top-level types.
    auto all = DescriptorPool::generated_pool()->FindFileByName("message/all.proto");
    for (int i = 0; i < all->dependency_count(); i++)
        for (int k = 0; k < all->dependency(i)->message_type_count(); k++) {
            auto type = all->dependency(i)->message_type(k);
            if (type->options().GetExtension(msg::address).id() && type->name().ends_with("Req") == areRequests)
                found.push_back(MessageFactory::generated_factory()->GetPrototype(type));
        }
    return found;
}
