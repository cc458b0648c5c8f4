#pragma once
#include "app/manager/events/sockets.h"
#include <array>
#include <vector>

namespace vz {
class TcpLink;
}

/// The connections to the servers. Models send and hear through their base; only signing in handles sockets themselves.
/// Everything happens in `step()`, so a call never comes back as an event before it has returned.
class Sockets
{
public:
    using Message = google::protobuf::Message;

    /// What the sockets have to tell: EVENT_CONNECTED, EVENT_DATA ...
    vz::Events events;

    Sockets();
    ~Sockets();

    void addSocket(SocketId id, std::string host = {}, std::string port = {});
    bool isConnected(SocketId id) const;
    /// Takes the address given here, or else that of `addSocket`.
    void connect(SocketId id, std::string host = {}, std::string port = {});
    /// Goes out with every message on that socket.
    void setDefaultHead(SocketId id, const msg::MessageHead& head) { sockets_[id].head = head; }
    /// Keeps a connection alive that would otherwise fall silent.
    void setHeartBeat(SocketId id, std::unique_ptr<Message> request) { sockets_[id].heartBeat = std::move(request); }

    /// The reply is that of the same name unless the request has another. What the game server can't hear now waits for
    /// the next `resendCache`.
    void send(SocketId id, const Message& request, vz::Life requester = {}, const Message* reply = nullptr);
    /// The game server's answer to such a request of theirs is still to come.
    bool isAwaited(const vz::Life& requester, const std::function<bool(const Message& request)>& isIt) const;
    void resendCache();
    /// Until then only signing in is let through: the server hears nobody whom it doesn't know.
    void holdBack() { holdsBack_ = true; }

    /// Ends the connection; listeners hear of it.
    void disconnect(SocketId id);
    void cleanup();
    /// Ends and forgets; nobody hears of it.
    void removeSocket(SocketId id);
    void removeAll();

    void step();

private:
    struct Asked
    {
        std::shared_ptr<Message> request;
        vz::Life requester;
        const Message* reply = nullptr; // an example, or none
        int64_t number = 0;             // under which the server knows it, however often it is sent; 0 for a question
        double since = 0;
        int timesLost = 0;
    };
    struct Socket
    {
        bool wasOpen = false;
        std::string host;
        std::string port;
        double since = 0; // when it began to connect, or the last heart-beat went out
        msg::MessageHead head;
        std::shared_ptr<vz::TcpLink> link;
        std::vector<Asked> awaited; // in the order of the requests, which is that of the replies
        std::unique_ptr<Message> heartBeat;
    };
    void send(SocketId id, Asked asked);
    void step(SocketId id);
    void receive(SocketId id, std::string_view packet);
    void giveUpLate(Socket& socket);
    void giveUpAwaited(SocketId id);

    std::array<Socket, 3> sockets_;
    std::vector<Asked> cache_;
    bool holdsBack_ = false;
};
