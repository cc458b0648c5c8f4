#pragma once
#include "app/manager/App.h"
#include "app/manager/Sockets.h"

/// Base of all models. What a model hears is told by the type that its method takes:
///
///     hear(&StoreModel::update);          // every StoreQueryRes, whoever asked
///     answer(&StoreModel::showGoods);     // StoreRefreshRes, only to a request of this model
///     refused(&StoreModel::explain);      // errors in reply to its requests; Stop keeps the error's text from the
///     player
///
/// Everything ends with the model.
class ModelBase : public vz::Owner
{
protected:
    using Message = google::protobuf::Message;

    /// Every such reply or notification.
    template<class Model, class Result, class Body>
    void hear(Result (Model::*method)(const Body&))
    {
        listenTo(EVENT_DATA, method, false);
    }
    /// Replies to this model's own requests.
    template<class Model, class Result, class Body>
    void answer(Result (Model::*method)(const Body&))
    {
        listenTo(EVENT_DATA, method, true);
    }

    /// Errors in reply to this model's own requests: all of them, or with `refused<msg::LoginRes>(...)` those of one
    /// kind. The method takes the `Reply`, whose head has the error's code in `status`, or nothing.
    template<class Body = Message, class Method>
    void refused(Method method)
    {
        listen(app.sockets->events, EVENT_DATA_ERROR, [this, method](const Reply& reply) {
            auto self = own(method);
            if (!reply.isFor(life()) || !is<Body>(reply.body))
                return vz::Pass::On;
            if constexpr (std::is_invocable_v<Method, decltype(self)>)
                return passed([&] { return (self->*method)(); });
            else
                return passed([&] { return (self->*method)(reply); });
        });
    }

    template<class Body>
    static bool is(const Message& body)
    {
        if constexpr (std::is_same_v<Body, Message>)
            return true;
        else
            return dynamic_cast<const Body*>(&body) != nullptr;
    }

    /// The reply has the request's name, or else is named: `send<msg::RealtimeFinishNotify>(request)`.
    void send(const Message& request) { app.sockets->send(SOCKET_GAME, request, life()); }
    template<class Body>
    void send(const Message& request)
    {
        app.sockets->send(SOCKET_GAME, request, life(), &Body::default_instance());
    }

private:
    template<class Model, class Method>
    Model* own(Method Model::*)
    {
        return static_cast<Model*>(this);
    }
    template<class Call>
    static vz::Pass passed(Call call)
    {
        if constexpr (std::is_same_v<decltype(call()), vz::Pass>)
            return call();
        else
            return call(), vz::Pass::On;
    }

    template<class Model, class Result, class Body>
    void listenTo(const vz::Event<Reply>& event, Result (Model::*method)(const Body&), bool onlyMine)
    {
        listen(app.sockets->events, event, [this, method, onlyMine](const Reply& reply) {
            auto body = dynamic_cast<const Body*>(&reply.body);
            if (!body || (onlyMine && !reply.isFor(life())))
                return vz::Pass::On;
            return passed([&] { return (own(method)->*method)(*body); });
        });
    }
};
