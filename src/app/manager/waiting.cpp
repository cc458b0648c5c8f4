#include "app/manager/waiting.h"
#include "message/options.pb.h"

using msg::Address;

static const Address& addressOf(const google::protobuf::Message& request)
{
    return request.GetDescriptor()->options().GetExtension(msg::address);
}

/// By default the player waits for changes, and goes on after questions.
bool keepsWaiting(const google::protobuf::Message& request)
{
    auto& address = addressOf(request);
    return address.meanwhile() == Address::WAIT || (address.meanwhile() == Address::DEFAULT && !address.read_only());
}

bool mayRepeat(const google::protobuf::Message& request)
{
    return addressOf(request).meanwhile() == Address::REPEAT;
}

bool replacesEarlier(const google::protobuf::Message& request)
{
    return addressOf(request).meanwhile() == Address::CHANGE_MIND;
}
