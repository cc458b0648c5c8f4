#pragma once
#include "app/rules/Codec.h"
#include "lines.h"
#include "message/login.pb.h"
#include "message/runs.pb.h"
#include "server/Server.h"
#include <gtest/gtest.h>

/// A player's program: talks to the server over a real socket and takes the answers in the order in which they come.
struct Client
{
    server::Server& server;
    vz::TcpLink link;
    std::vector<Packet> heard;

    /// With a port, of one of the servers beside the game's.
    explicit Client(server::Server& server, uint16_t port = 0)
        : server(server), link("127.0.0.1", std::to_string(port ? port : server.port()))
    {
        untilArrived(); // before whoever calls later
    }

    void steps(int count = 5)
    {
        for (; count > 0; count--) {
            link.step();
            untilArrived();
            server.step();
            untilArrived();
            while (auto bytes = link.receive())
                heard.push_back(std::move(*decode(*bytes)));
        }
    }
    void say(const google::protobuf::Message& request) { link.send(encode(request, {})); }
    /// Takes the first message of that type out of what was heard.
    template<class Message>
    std::optional<Message> next(int* status = nullptr)
    {
        for (int tries = 0; tries < 200; tries++) {
            for (auto packet = heard.begin(); packet != heard.end(); ++packet) {
                auto message = dynamic_cast<Message*>(packet->body.get());
                if (!message)
                    continue;
                if (status)
                    *status = static_cast<int>(packet->head.status());
                Message found = *message;
                heard.erase(packet);
                return found;
            }
            steps(1);
        }
        return {};
    }
    template<class Reply>
    Reply ask(const google::protobuf::Message& request, int* status = nullptr)
    {
        say(request);
        auto reply = next<Reply>(status);
        EXPECT_TRUE(reply) << "no answer to " << request.GetTypeName();
        return reply.value_or(Reply());
    }

    template<class Request = msg::LoginReq, class Reply = msg::LoginRes>
    int signIn(const std::string& name, const std::string& token)
    {
        Request request;
        request.mutable_login_info()->set_username(name);
        request.mutable_login_info()->set_token(token);
        int status = 0;
        ask<Reply>(request, &status);
        if (!status)
            next<msg::ServerRunsNotify>();
        return status;
    }
    int create(const std::string& name) { return signIn<msg::GameplayReq, msg::GameplayRes>(name, name + "'s token"); }
    msg::QueryMyselfRes role() { return ask<msg::QueryMyselfRes>(msg::QueryMyselfReq()); }
};
