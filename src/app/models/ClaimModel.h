#pragma once
#include "app/models/ModelBase.h"

/// Of a page on which the player claims or pays: until the answer to the last has come, a further tap does nothing.
/// Without one the page asks what holds now, because the line may have broken after the server had done it.
class ClaimModel : public ModelBase
{
protected:
    ClaimModel()
    {
        listen(app.sockets->events, EVENT_DATA, [this](const Reply& reply) { isAwaited(reply); });
        listen(app.sockets->events, EVENT_DATA_ERROR, [this](const Reply& reply) {
            if (isAwaited(reply))
                query();
        });
    }
    virtual void query() = 0;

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
    bool isAwaited(const Reply& reply)
    {
        bool isIt = reply.isFor(life()) && reply.body.GetDescriptor() == awaited_;
        if (isIt)
            awaited_ = nullptr;
        return isIt;
    }

    const google::protobuf::Descriptor* awaited_ = nullptr;
};
