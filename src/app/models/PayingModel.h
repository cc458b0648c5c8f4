#pragma once
#include "app/models/ModelBase.h"
#include "message/login.pb.h"

/// Base of a screen's model whose requests pay, claim or begin a fight. These go out one at a time: until the answer to
/// the last has come a further tap does nothing, or it would pay twice and begin a second fight over the first. Where
/// none comes, the line may have broken after the server had done it, so the model asks how things stand.
class PayingModel : public ModelBase
{
protected:
    PayingModel()
    {
        // First of all that the model hears: an answer may lead to the next request.
        listen(app.sockets->events, EVENT_DATA, [this](const Reply& reply) { isAwaited(reply); });
        listen(app.sockets->events, EVENT_DATA_ERROR, [this](const Reply& reply) {
            if (isAwaited(reply))
                query();
        });
        hear<msg::LoginRes>([this](auto&) { query(); });
    }
    virtual void query() = 0;

    /// `claim<msg::TowerRefreshRes>(msg::TowerRefreshReq())`. False while another one is on its way.
    template<class Answer>
    bool claim(const Message& request)
    {
        if (awaited_)
            return false;
        awaited_ = Answer::descriptor();
        send(request);
        return true;
    }
    /// With a field: `claim<msg::PagodaFightRes>(&msg::PagodaFightReq::set_diff, 2)`.
    template<class Answer, class Request, class Value>
    bool claim(void (Request::*set)(Value), std::type_identity_t<Value> value)
    {
        return claim<Answer, Request>([&](auto& request) { (request.*set)(value); });
    }
    /// Of several fields, or with a text.
    template<class Answer, class Request>
    bool claim(const std::invocable<Request&> auto& fill)
    {
        Request request;
        fill(request);
        return claim<Answer>(request);
    }

private:
    bool isAwaited(const Reply& reply)
    {
        bool isIt = reply.isFor(life()) && reply.body.GetDescriptor() == awaited_;
        if (isIt)
            awaited_ = nullptr;
        return isIt;
    }

    const google::protobuf::Descriptor* awaited_ = nullptr;
};
