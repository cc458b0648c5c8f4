#pragma once
#include "message/common.pb.h"
#include "vz/Events.h"

/// The game itself, the question where it runs, and the battlefield.
enum SocketId : int { SOCKET_GAME, SOCKET_STATUS, SOCKET_LEGEND_OF_EMPIRE };

/// A reply, or what the server tells unasked.
struct Reply
{
    SocketId socket;
    const msg::MessageHead& head;
    const google::protobuf::Message& body;              // empty with an error
    vz::Life requester;                                 // who asked for it, if somebody did
    const google::protobuf::Message* request = nullptr; // and for what

    bool isFor(const vz::Life& owner) const { return isSame(requester, owner) && !owner.expired(); }
    static bool isSame(const vz::Life& one, const vz::Life& other)
    {
        return !one.owner_before(other) && !other.owner_before(one);
    }
};

inline constexpr vz::Event<SocketId> EVENT_CONNECTED{"EVENT_CONNECTED"};
inline constexpr vz::Event<SocketId> EVENT_CONNECT_FAILURE{"EVENT_CONNECT_FAILURE"};
inline constexpr vz::Event<SocketId> EVENT_CLOSED{"EVENT_CLOSED"};
inline constexpr vz::Event<Reply> EVENT_DATA{"EVENT_DATA"};
/// A reply with an error. When nobody stops it, the player reads the text whose id is its status.
inline constexpr vz::Event<Reply> EVENT_DATA_ERROR{"EVENT_DATA_ERROR"};
