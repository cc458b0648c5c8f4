#pragma once
#include "message/common.pb.h"
#include <memory>
#include <optional>
#include <string>
#include <string_view>

/// The format of packets on every socket: the message's address in twice two bytes, the length of the head in two, then
/// head and body. Numbers are little-endian. `TcpConnection` puts the length of the whole packet in front.
struct Packet
{
    msg::MessageHead head;
    std::unique_ptr<google::protobuf::Message> body; // empty when the head's status is an error

    /// Such as "TaskGetAwardRes".
    const std::string& name() const { return body->GetDescriptor()->name(); }
};

/// Without the body if the head reports an error.
std::string encode(const google::protobuf::Message& body, const msg::MessageHead& head);
/// Empty for an unknown address or a damaged packet.
std::optional<Packet> decode(std::string_view packet);
/// False for a message of a newer version, which can be skipped.
bool knowsAddress(std::string_view packet);

/// Whether a request is read-only, by the option `read_only` of its message.
bool isReadOnly(const google::protobuf::Message& request);

/// Proves to the feedback board who writes: only the player and the server know the token behind it.
std::string feedbackTicket(std::string_view token);

/// An empty message of the type with that name, or null.
std::unique_ptr<google::protobuf::Message> newMessage(std::string_view name);
/// The type of the reply that is called like the request, as an empty message; null when there is none.
const google::protobuf::Message* replyNamedLike(const google::protobuf::Message& request);
