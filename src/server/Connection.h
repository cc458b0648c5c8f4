#pragma once
#include "app/rules/Codec.h"
#include "server/AddressLimiter.h"
#include "vz/TcpConnection.h"
#include <list>

namespace server {

class Player;
using Message = google::protobuf::Message;

/// The connection to one client. Once it has ended, nothing more is sent or received.
class Connection : public std::enable_shared_from_this<Connection>
{
public:
    Connection(std::unique_ptr<vz::TcpConnection> socket, std::shared_ptr<Address> address);

    std::shared_ptr<Player> player; // once somebody has signed in to the game
    int refusals = 0;               // of attempts to sign in
    size_t received = 0;            // bytes of all packets so far
    const std::shared_ptr<Address> address;

    /// The client has signed in: larger packets are accepted, and the time limit for signing in ends.
    void markSignedIn(std::shared_ptr<Player> player = nullptr);
    bool isAnonymous() const { return isAnonymous_; }

    /// Replies carry a status, 0 for success; an error has no body.
    void send(const Message& message, int status = 0);
    void send(std::string packet);
    /// The next request, or none.
    std::optional<Packet> receive();
    std::optional<std::string> receiveBytes();
    void readSocket();
    /// Writes out what was sent. To be called after saving, so that nothing is confirmed that could still be lost.
    void writeSocket();

    /// For tests: everything that is sent from now on arrives late, as on a slow line.
    void simulateDelay(double seconds) { simulatedDelay_ = seconds; }
    /// Ends the connection once the client has read everything that was sent before. A client that doesn't read is cut
    /// off after a while.
    void close();
    /// Ends it at once, like a connection that breaks.
    void cut() { socket_.reset(); }
    bool isOpen() const { return socket_ && !closing_ && socket_->state() != vz::TcpConnection::State::Closed; }
    bool isOver() const { return !socket_ || socket_->state() == vz::TcpConnection::State::Closed; }

private:
    struct DelayedPacket
    {
        double due;
        std::string packet;
    };

    std::unique_ptr<vz::TcpConnection> socket_;
    std::list<DelayedPacket> outgoing_;
    double simulatedDelay_ = 0;
    bool isAnonymous_ = true;
    bool closing_ = false;
    double deadline_; // when it is cut: for signing in, and for reading the last packets
};

}
