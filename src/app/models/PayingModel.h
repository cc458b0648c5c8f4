#pragma once
#include "app/models/ModelBase.h"

/// Base of models whose requests pay, draw, claim or begin a fight. These go out one at a time: while one has no reply
/// a further tap asks nothing, or it would pay twice and begin a second fight over the first.
class PayingModel : public ModelBase
{
protected:
    PayingModel()
    {
        // First of all that the model hears: a reply may lead to the next request.
        listen(app.sockets->events, EVENT_DATA, &PayingModel::answered);
        listen(app.sockets->events, EVENT_DATA_ERROR, &PayingModel::answered);
    }

    /// False when it has to wait.
    bool sendOnce(const Message& request)
    {
        if (!pending_.empty())
            return false;
        pending_ = kindOf(request);
        send(request);
        return true;
    }
    template<class Request>
    bool askOnce(const std::invocable<Request&> auto& fill)
    {
        Request request;
        fill(request);
        return sendOnce(request);
    }
    template<class Request, class Value>
    bool askOnce(void (Request::*set)(Value), std::type_identity_t<Value> value)
    {
        return askOnce<Request>([&](auto& request) { (request.*set)(value); });
    }

private:
    /// Without the ending that tells the request from the reply.
    static std::string kindOf(const Message& message)
    {
        std::string name(message.GetDescriptor()->name());
        return name.substr(0, name.size() - 3);
    }
    void answered(const Reply& reply)
    {
        if (reply.isFor(life()) && kindOf(reply.body) == pending_)
            pending_.clear();
    }

    std::string pending_;
};
