#pragma once
#include "Guesser.h"
#include "Notes.h"
#include "app/rules/Codec.h"
#include "server/Player.h"
#include "vz/TcpLink.h"
#include <functional>
#include <optional>

namespace server {
class Server;
}

namespace year {

using google::protobuf::Message;

/// A player at his client. He does what has been accepted before, finishes the fights that he begins, and now and then
/// tries something new: so he finds his way into every mode that is open to him.
class Visitor
{
public:
    struct World
    {
        server::Server& server;
        std::function<void()> step;
        std::function<void(const std::string&)> complain;
        Notes& notes;
    };
    Visitor(World& world, std::string name, uint64_t seed);

    const std::string name;
    std::shared_ptr<server::Player> role;

    void signIn();
    /// One thing, whatever comes of it.
    void act();
    /// The status of the reply; nothing where there is none.
    std::optional<int64_t> ask(const Message& request);

private:
    void tryAnything();
    void repeat();
    void finish(const Message& begun);
    void remember(const Message& request);

    World& world_;
    Guesser guesser_;
    std::unique_ptr<vz::TcpLink> link_;
    bool hasBegunFight_ = false;
};

}
