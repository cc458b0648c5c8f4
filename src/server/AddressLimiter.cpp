#include "server/AddressLimiter.h"
#include "vz/Clock.h"

namespace server {

constexpr double MINUTE = 60;

static bool isCurrent(const Address& address)
{
    return vz::Clock::get().now() < address.minuteBegan + MINUTE;
}

std::shared_ptr<Address> AddressLimiter::addConnection(const std::string& name)
{
    std::erase_if(addresses_, [&](auto& each) {
        auto& [other, address] = each;
        return other != name && address.use_count() == 1 && !isCurrent(*address);
    });
    auto& address = addresses_[name];
    if (!address)
        address = std::make_shared<Address>();
    long connections = address.use_count() - 1;
    return limits_.connections && connections >= limits_.connections ? nullptr : address;
}

bool AddressLimiter::allowNewAccount(Address& address) const
{
    if (!isCurrent(address))
        address = {vz::Clock::get().now(), 0};
    return !limits_.newAccounts || address.newAccounts++ < limits_.newAccounts;
}

}
