#pragma once
#include "message/common.pb.h"
#include <memory>
#include <optional>
#include <string>
#include <string_view>

/// How messages travel on every socket, the same for client and server: the address in twice two bytes, the length of
/// the head in two, the head and the body. Numbers are little-endian. The link puts the length of the whole in front.
struct Packet
{
    msg::MessageHead head;
    std::unique_ptr<google::protobuf::Message> body; // empty when the head's status tells an error

    /// Such as "TaskGetAwardRes".
    const std::string& name() const { return body->GetDescriptor()->name(); }
};

std::string encode(const google::protobuf::Message& body, const msg::MessageHead& head);
/// Nothing for an unknown address or a damaged packet.
std::optional<Packet> decode(std::string_view packet);
/// False for a message of a newer version, which an older one can skip.
bool knowsAddress(std::string_view packet);

/// The request changes nothing on the server: its address says so, beside the message.
bool onlyLooks(const google::protobuf::Message& request);

/// What tells the feedback board who writes: only he and the server know the token that he signed in with.
std::string ticketOf(std::string_view token);

/// An empty message by its name, or none.
std::unique_ptr<google::protobuf::Message> newMessage(std::string_view name);
/// An example of the reply that has the request's name, or none.
const google::protobuf::Message* replyOf(const google::protobuf::Message& request);
