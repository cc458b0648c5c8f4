#pragma once
#include "app/models/ModelBase.h"

/// Base of models whose requests pay, claim or begin a fight. They are sent one at a time: until the last one is
/// answered, a further tap does nothing. Otherwise it could pay twice, or begin a second fight. After a refusal the
/// model asks for the current state, to show it.
class PayingModel : public ModelBase
{
public:
    bool isClaiming() const
    {
        return app.sockets->isPending(ownerRef(),
                                      [this](auto& request) { return request.GetDescriptor() == claimed_; });
    }

protected:
    PayingModel() { onRefusal(&PayingModel::onRefused); }
    virtual void query() = 0;

    /// False, without sending it, while another one is unanswered.
    bool claim(const Message& request)
    {
        if (isClaiming())
            return false;
        claimed_ = request.GetDescriptor();
        send(request);
        return true;
    }
    /// With a field: `claim(&msg::PagodaFightReq::set_diff, 2)`.
    template<class Request, class Value>
    bool claim(void (Request::*set)(Value), std::type_identity_t<Value> value)
    {
        return claim<Request>([&](auto& request) { (request.*set)(value); });
    }
    /// With several fields, or with a text.
    template<class Request>
    bool claim(const std::invocable<Request&> auto& fill)
    {
        Request request;
        fill(request);
        return claim(request);
    }

private:
    void onRefused(const Reply& reply)
    {
        if (reply.request->GetDescriptor() == claimed_)
            query();
    }

    const google::protobuf::Descriptor* claimed_ = nullptr; // the last one
};
