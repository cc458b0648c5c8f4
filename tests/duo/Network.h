#pragma once
#include <cstdint>
#include <deque>
#include <list>
#include <string>

namespace duo {

/// The mobile network of one phone: all its connections go through here, get delayed, and can be cut.
class Network
{
public:
    Network();
    ~Network();
    Network(const Network&) = delete;

    /// The local port to which the phone connects instead of the server's.
    uint16_t port() const { return port_; }
    void step();
    /// Ends all connections. What is on its way gets lost.
    void cut();

    double delay = 0; // seconds, in each direction

private:
    /// What one end has sent to the other.
    struct Stream
    {
        int from, to;
        struct Part
        {
            double arrives;
            std::string bytes; // none: the end of the stream
        };
        std::deque<Part> parts = {};
        bool isRead = false, isOver = false;
    };
    struct Connection
    {
        Stream up, down;
    };
    void accept(int phone);
    void read(Stream& stream) const;
    static void deliver(Stream& stream);
    static void close(const Connection& connection);

    int listener_;
    uint16_t port_ = 0;
    std::list<Connection> connections_;
};

/// For the phone's process: connects to the network's port from now on, unless `direct` is the port asked for.
void useNetwork(uint16_t port, uint16_t direct);

}
