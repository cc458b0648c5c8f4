#pragma once
#include "app/manager/events/sockets.h"
#include <array>
#include <vector>

namespace vz {
class TcpConnection;
}

/// The connections to the servers. Models send and listen through `ModelBase`; only signing in uses the sockets
/// directly. Everything happens in `step()`: a call never leads to an event before it has returned.
class Sockets
{
public:
    using Message = google::protobuf::Message;

    /// EVENT_CONNECTED, EVENT_DATA and so on.
    vz::Events events;

    Sockets();
    ~Sockets();

    void addSocket(SocketId id, std::string host = {}, std::string port = {});
    bool isConnected(SocketId id) const;
    /// Replaces the connection by a new one. Without an address it goes to the same server as before.
    void connect(SocketId id, std::string host = {}, std::string port = {});
    /// Is sent with every message on that socket.
    void setDefaultHead(SocketId id, const msg::MessageHead& head) { sockets_[id].head = head; }
    /// Sets the message that is sent regularly to keep the connection alive.
    void setHeartBeat(SocketId id, std::unique_ptr<Message> request) { sockets_[id].heartBeat = std::move(request); }

    /// Sends a request. Its reply is the message of the same name (StoreQueryReq, StoreQueryRes) unless `reply` is
    /// another. Requests to the game server that can't be sent now wait for the next `resendCache`. One that changes
    /// something, such as a purchase, isn't sent while an equal one is unanswered.
    void send(SocketId id, const Message& request, vz::OwnerRef requester = {}, const Message* reply = nullptr);
    /// Whether this requester still waits for the reply to such a request.
    bool isPending(const vz::OwnerRef& requester, const std::function<bool(const Message& request)>& matches) const;
    /// Whether the reply is missing to something that the player has done, such as a purchase, or to a question whose
    /// answer he must see first.
    bool keepsPlayerWaiting() const;
    /// Whether the reply is missing to something that the player has done, such as a purchase or a new line-up.
    bool hasUnansweredAction() const;
    /// Whether any reply of the game server has been missing for so many seconds.
    bool hasWaited(double seconds) const;
    void resendCache();
    /// Until the next `resendCache` only the messages of signing in are sent: the server ignores everybody else.
    void pauseRequests() { requestsPaused_ = true; }

    /// Ends the connection and notifies the listeners.
    void disconnect(SocketId id);
    void cleanup(); // the same for all connections
    /// Ends the connection without notifying anybody.
    void removeSocket(SocketId id);
    void removeAll();

    /// To be called in each frame.
    void step();

private:
    struct PendingRequest
    {
        std::shared_ptr<Message> request;
        vz::OwnerRef requester;
        const Message* reply = nullptr; // its type, as an empty message; null for a request without a reply
        int64_t number = 0; // by which the server recognises it when it is sent again; 0 for a read-only request
        double since = 0;
        int retries = 0;
    };
    struct Socket
    {
        bool wasOpen = false;
        std::string host;
        std::string port;
        double since = 0; // when it began to connect or sent the last heartbeat
        msg::MessageHead head;
        std::shared_ptr<vz::TcpConnection> connection;
        std::vector<PendingRequest> unanswered; // in the order of the requests, which is that of the replies
        std::unique_ptr<Message> heartBeat;
    };
    bool isAnyPending(const std::function<bool(const PendingRequest&)>& matches) const;
    void send(SocketId id, PendingRequest pending);
    void step(SocketId id);
    void receive(SocketId id, std::string_view packet);
    void closeTimedOut(Socket& socket);
    void retryUnanswered(SocketId id);

    std::array<Socket, 3> sockets_;
    std::vector<PendingRequest> cache_;
    bool requestsPaused_ = false;
};
