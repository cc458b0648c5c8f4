#pragma once
#include "message/common.pb.h"
#include <memory>
#include <optional>
#include <string>
#include <string_view>

/// How messages travel on every socket, the same for client and server: the length of what follows in four bytes, the
/// address in twice two, the length of the head in two, the head and the body. Numbers are little-endian.
struct Packet
{
    static constexpr size_t LENGTH = 4;         // bytes of the length in front
    static constexpr size_t LARGEST = 16 << 20; // more is no message of ours

    msg::MessageHead head;
    std::unique_ptr<google::protobuf::Message> body; // empty when the head's status tells an error

    /// Such as "TaskGetAwardRes".
    const std::string& name() const { return body->GetDescriptor()->name(); }
};

/// The whole packet with the length in front.
std::string encode(const google::protobuf::Message& body, const msg::MessageHead& head);
/// What follows the length; the first four bytes tell how much that is.
uint32_t packetSize(std::string_view length);
/// Nothing for an unknown address or a damaged packet.
std::optional<Packet> decode(std::string_view packet);

/// An empty message by its name, or none.
std::unique_ptr<google::protobuf::Message> newMessage(std::string_view name);
