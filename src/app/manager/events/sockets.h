#pragma once
#include "message/common.pb.h"
#include "vz/Events.h"

/// The game server, the service that tells its address, and the battlefield server.
enum SocketId : int { SOCKET_GAME, SOCKET_STATUS, SOCKET_LEGEND_OF_EMPIRE };

/// A reply or notification of a server.
struct Reply
{
    SocketId socket;
    const msg::MessageHead& head;
    const google::protobuf::Message& body;              // empty when the status is an error
    vz::OwnerRef requester;                             // the sender of the request; expired for notifications
    const google::protobuf::Message* request = nullptr; // null for notifications

    bool isFor(const vz::OwnerRef& owner) const { return isSame(requester, owner) && !owner.expired(); }
    static bool isSame(const vz::OwnerRef& one, const vz::OwnerRef& other)
    {
        return !one.owner_before(other) && !other.owner_before(one);
    }
};

inline constexpr vz::Event<SocketId> EVENT_CONNECTED{"EVENT_CONNECTED"};
inline constexpr vz::Event<SocketId> EVENT_CONNECT_FAILURE{"EVENT_CONNECT_FAILURE"};
inline constexpr vz::Event<SocketId> EVENT_CLOSED{"EVENT_CLOSED"};
inline constexpr vz::Event<Reply> EVENT_DATA{"EVENT_DATA"};
/// A reply with an error. Unless a listener stops the event, the player sees the text whose id is the status.
inline constexpr vz::Event<Reply> EVENT_DATA_ERROR{"EVENT_DATA_ERROR"};
