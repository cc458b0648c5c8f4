#pragma once
#include "app/models/ClaimModel.h"

/// Claims and payments with fields, in one line: `claim<msg::PagodaFightRes>(&msg::PagodaFightReq::set_diff, 2)`.
class PayingModel : public ClaimModel
{
protected:
    using ClaimModel::claim;
    template<class Answer, class Request, class Value>
    bool claim(void (Request::*set)(Value), std::type_identity_t<Value> value)
    {
        Request request;
        (request.*set)(value);
        return claim<Answer>(request);
    }
    /// Of several fields, or with a text.
    template<class Answer, class Request>
    bool claim(const std::invocable<Request&> auto& fill)
    {
        Request request;
        fill(request);
        return claim<Answer>(request);
    }
};
