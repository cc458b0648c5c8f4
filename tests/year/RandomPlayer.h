#pragma once
#include "Records.h"
#include "RequestFiller.h"
#include "app/rules/Codec.h"
#include "server/Player.h"
#include "vz/TcpConnection.h"
#include <functional>
#include <optional>

namespace server {
class Server;
}

namespace year {

using google::protobuf::Message;

/// A client that mostly repeats accepted requests and sometimes tries random ones. It finishes the fights that it
/// begins. So it gets into every mode that is open to its player.
class RandomPlayer
{
public:
    struct Context
    {
        server::Server& server;
        std::function<void()> step;
        std::function<void(const std::string&)> addFault;
        Records& records;
    };
    RandomPlayer(Context& context, std::string name, uint64_t seed);

    const std::string name;
    std::shared_ptr<server::Player> role;

    void signIn();
    /// Sends one request, whether or not it is accepted.
    void sendNext();
    /// Returns the status of the reply; nothing if there is none.
    std::optional<int64_t> ask(const Message& request);

private:
    void sendRandomRequest();
    void repeatRequest();
    void finishFight(const Message& begun);
    void recordAccepted(const Message& request);

    Context& context_;
    RequestFiller filler_;
    std::unique_ptr<vz::TcpConnection> link_;
    bool hasBegunFight_ = false;
};

}
