#include "app/manager/waiting.h"
#include "message/options.pb.h"

using msg::Address;

static const Address& addressOf(const google::protobuf::Message& request)
{
    return request.GetDescriptor()->options().GetExtension(msg::address);
}

bool keepsWaiting(const google::protobuf::Message& request)
{
    auto& address = addressOf(request);
    if (address.meanwhile() == Address::DEFAULT)
        return !address.read_only();
    return address.meanwhile() == Address::WAIT;
}

bool mayRepeat(const google::protobuf::Message& request)
{
    return addressOf(request).meanwhile() == Address::REPEAT;
}

bool onlyLastCounts(const google::protobuf::Message& request)
{
    return addressOf(request).meanwhile() == Address::CHANGE_MIND;
}
