#pragma once
#include "app/manager/waiting.h"
#include "app/models/ModelBase.h"
#include "app/rules/Codec.h"

/// Base of models whose requests pay, claim or begin a fight. When the server refuses one, the screen has shown
/// something outdated: the model asks for the current state.
class PayingModel : public ModelBase
{
protected:
    PayingModel() { onRefusal(&PayingModel::onRefused); }
    virtual void query() = 0;

private:
    void onRefused(const Reply& reply)
    {
        // Requests that only ask, or that let the player go on meanwhile, don't pay, claim or begin a fight.
        if (!isReadOnly(*reply.request) && keepsWaiting(*reply.request))
            query();
    }
};
