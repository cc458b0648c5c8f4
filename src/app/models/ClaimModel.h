#pragma once
#include "app/models/ModelBase.h"

/// Of a page on which the player claims or pays: until the answer to the last has come, a further tap does nothing.
class ClaimModel : public ModelBase
{
protected:
    ClaimModel()
    {
        auto answered = [this](const Reply& reply) {
            if (reply.isFor(life()) && reply.body.GetDescriptor() == awaited_)
                awaited_ = nullptr;
        };
        listen(app.sockets->events, EVENT_DATA, answered);
        listen(app.sockets->events, EVENT_DATA_ERROR, answered);
    }

    /// `claim<msg::FundBuyRes>(request)`. False when something else is still on its way.
    template<class Answer>
    bool claim(const Message& request)
    {
        if (awaited_)
            return false;
        awaited_ = Answer::descriptor();
        send(request);
        return true;
    }

private:
    const google::protobuf::Descriptor* awaited_ = nullptr;
};
