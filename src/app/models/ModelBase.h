#pragma once
#include "app/manager/App.h"
#include "app/manager/Sockets.h"
#include "app/manager/areEqual.h"

/// Base of all models. It receives messages by the type that a method takes, and the method is named after the message:
///
///     onMessage(&StoreModel::onStoreQueryRes); // every StoreQueryRes, whoever sent the request
///     onReply(&StoreModel::onStoreRefreshRes); // only replies to a request of this model
///     onReply(&GuildModel::onGuildDonateRes);  // the same; it also takes the GuildDonateReq that is answered
///     onRefusal(&StoreModel::onRefused);       // errors in reply to its requests; Stop keeps the error's text
///                                              // from the player
///     forwardAs<msg::GvgScoreMemberRes>(GVG_SCORE_MEMBER_RES); // passes every such message on as an event
///     announce<msg::GuildKickRes>(GUILD_KICK_RES);             // the same without the message
///
/// Most requests need one line, in the model's header:
///
///     void queryTechs() { send(msg::GuildTechInfoReq()); }
///     void kick(int64_t owner) { ask(&msg::GuildKickReq::set_owner, owner); }
///
///     ask<msg::GuildAppointReq>([&](auto& request) { // of several fields, or with a text
///         request.set_owner(owner);
///         request.set_job(job);
///     });
///
/// No request needs a guard against a second tap: until the first one is answered, the game takes no taps (see
/// `app/manager/waiting.h`). Only questions let the player go on. If the reply opens something, send it with
/// `sendOnce`.
///
/// All of this ends when the model is destroyed.
class ModelBase : public vz::Owner
{
protected:
    using Message = google::protobuf::Message;

    /// Calls the method for every message of its type.
    template<class Model, class Result, class Body>
    void onMessage(Result (Model::*method)(const Body&))
    {
        listenTo(method, false);
    }
    /// The same with a lambda: `onMessage<msg::RuneDecomposeRes>([this](auto& reply) { setRune(reply.rune_id()); })`.
    template<class Body, std::invocable<const Body&> Call>
    void onMessage(Call call)
    {
        listen(app.sockets->events, EVENT_DATA, [call = std::move(call)](const Reply& reply) {
            if (auto body = dynamic_cast<const Body*>(&reply.body))
                call(*body);
        });
    }
    /// Calls the method only for replies to this model's own requests.
    template<class Model, class Result, class Body, class... Request>
    void onReply(Result (Model::*method)(const Body&, const Request&...))
    {
        listenTo(method, true);
    }
    /// The same with a lambda: `onReply<msg::ChampionshipReportRes>([this](auto& reply) { show(reply.reports()); })`.
    template<class Body, std::invocable<const Body&> Call>
    void onReply(Call call)
    {
        listen(app.sockets->events, EVENT_DATA, [this, call = std::move(call)](const Reply& reply) {
            auto body = dynamic_cast<const Body*>(&reply.body);
            if (body && reply.isFor(ownerRef()))
                call(*body);
        });
    }

    /// Calls the method when the server refuses a request of this model. With `onRefusal<msg::LoginRes>(...)` only if
    /// it is the request that a LoginRes would have answered. The method takes either nothing, or the `Reply`, whose
    /// head has the error code in `status`.
    template<class Body = Message, class Method>
    void onRefusal(Method method)
    {
        listen(app.sockets->events, EVENT_DATA_ERROR, [this, method](const Reply& reply) {
            if (!reply.isFor(ownerRef()) || !is<Body>(reply.body))
                return vz::Pass::On; // to the other listeners
            auto model = vz::asClassOf(method, this);
            constexpr bool takesNothing = std::is_invocable_v<Method, decltype(model)>;
            if constexpr (takesNothing)
                return callHandler([&] { return (model->*method)(); });
            else
                return callHandler([&] { return (model->*method)(reply); });
        });
    }

    /// Passes every such message on as an event, for a screen that needs nothing else. For events that only the model's
    /// own screen listens to, give the model's own `events`: `forwardAs(GOODS_LOADED, events)`.
    template<class Body>
    void forwardAs(const vz::Event<Body>& event, vz::Events& events = app.events)
    {
        onMessage<Body>([event, &events](const Body& body) { events.dispatch(event, body); });
    }
    /// The same for a message whose content nobody needs.
    template<class Body>
    void announce(const vz::Event<>& event, vz::Events& events = app.events)
    {
        onMessage<Body>([event, &events](const Body&) { events.dispatch(event); });
    }

    template<class Body>
    static bool is(const Message& body)
    {
        if constexpr (std::is_same_v<Body, Message>)
            return true;
        else
            return dynamic_cast<const Body*>(&body) != nullptr;
    }

    /// Sends a request. Name the reply when it isn't called like the request:
    /// `send<msg::RealtimeFinishNotify>(request)`.
    void send(const Message& request) { app.sockets->send(SOCKET_GAME, request, ownerRef()); }
    template<class Body>
    void send(const Message& request)
    {
        app.sockets->send(SOCKET_GAME, request, ownerRef(), &Body::default_instance());
    }
    /// Creates a request, lets `fill` set its fields, and sends it.
    template<class Request>
    void ask(const std::invocable<Request&> auto& fill)
    {
        Request request;
        fill(request);
        send(request);
    }
    /// Sends a request with one field, a number or a flag.
    template<class Request, class Value>
    void ask(void (Request::*set)(Value), std::type_identity_t<Value> value)
    {
        ask<Request>([&](auto& request) { (request.*set)(value); });
    }
    /// Sends a question unless an equal one is still unanswered.
    void sendOnce(const Message& request)
    {
        if (!app.sockets->isPending(ownerRef(), [&](auto& other) { return areEqual(other, request); }))
            send(request);
    }
    template<class Request, class Value>
    void sendOnce(void (Request::*set)(Value), std::type_identity_t<Value> value)
    {
        Request request;
        (request.*set)(value);
        sendOnce(request);
    }
    /// Whether this model still waits for the reply to such a request.
    template<class... Requests>
    bool awaits() const
    {
        return app.sockets->isPending(ownerRef(), [](auto& request) { return (is<Requests>(request) || ...); });
    }

private:
    /// Calls a handler, and returns whether the message goes on to the other listeners. A handler can decide that with
    /// a `vz::Pass`; after one that returns nothing, the message goes on.
    template<class Call>
    static vz::Pass callHandler(Call call)
    {
        if constexpr (std::is_same_v<decltype(call()), vz::Pass>)
            return call();
        else
            return call(), vz::Pass::On;
    }

    /// Calls the method for each message of the type `Body`; with `onlyMine`, only for replies to this model's
    /// requests. The method may also take the request that was answered, as a second argument: then `Request` is its
    /// type, and replies to other types of requests are left out.
    template<class Model, class Result, class Body, class... Request>
    void listenTo(Result (Model::*method)(const Body&, const Request&...), bool onlyMine)
    {
        listen(app.sockets->events, EVENT_DATA, [this, method, onlyMine](const Reply& reply) {
            auto body = dynamic_cast<const Body*>(&reply.body);
            if (!body || (onlyMine && !reply.isFor(ownerRef())) || !(is<Request>(*reply.request) && ...))
                return vz::Pass::On; // to the other listeners
            auto model = vz::asClassOf(method, this);
            return callHandler([&] { return (model->*method)(*body, static_cast<const Request&>(*reply.request)...); });
        });
    }
};
