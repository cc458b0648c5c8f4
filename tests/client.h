#pragma once
#include "app/rules/Codec.h"
#include "lines.h"
#include "message/login.pb.h"
#include "message/runs.pb.h"
#include "server/Server.h"
#include <gtest/gtest.h>

/// A client without screens, which talks to the server over a real socket and keeps all messages that it receives.
struct Client
{
    server::Server& server;
    vz::TcpConnection link;
    std::vector<Packet> received;

    /// A port connects to another server than the game's, such as a fight server.
    explicit Client(server::Server& server, uint16_t port = 0)
        : server(server), link("127.0.0.1", std::to_string(port ? port : server.port()))
    {
        waitForDelivery(); // so that clients connect in the order of their creation
    }

    void step(int count = 5)
    {
        for (; count > 0; count--) {
            link.step();
            waitForDelivery();
            server.step();
            waitForDelivery();
            while (auto bytes = link.receive())
                received.push_back(std::move(*decode(*bytes)));
        }
    }
    void send(const google::protobuf::Message& request) { link.send(encode(request, {})); }
    /// Returns the first message of this type and removes it from `received`. Waits for it if necessary.
    template<class Message>
    std::optional<Message> take(int* status = nullptr)
    {
        for (int tries = 0; tries < 200; tries++) {
            for (auto packet = received.begin(); packet != received.end(); ++packet) {
                auto message = dynamic_cast<Message*>(packet->body.get());
                if (!message)
                    continue;
                if (status)
                    *status = static_cast<int>(packet->head.status());
                Message found = *message;
                received.erase(packet);
                return found;
            }
            step(1);
        }
        return {};
    }
    template<class Reply>
    Reply ask(const google::protobuf::Message& request, int* status = nullptr)
    {
        send(request);
        auto reply = take<Reply>(status);
        EXPECT_TRUE(reply) << "no reply to " << request.GetTypeName();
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
            take<msg::ServerRunsNotify>();
        return status;
    }
    int create(const std::string& name) { return signIn<msg::GameplayReq, msg::GameplayRes>(name, name + "'s token"); }
    msg::QueryMyselfRes role() { return ask<msg::QueryMyselfRes>(msg::QueryMyselfReq()); }
};
