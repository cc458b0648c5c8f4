#include "server/AddressLimiter.h"
#include "vz/Clock.h"

namespace server {

constexpr double MINUTE = 60;

/// Whether the minute in which the address's new accounts are counted isn't over.
static bool isInMinute(const Address& address)
{
    return vz::Clock::get().now() < address.minuteBegan + MINUTE;
}

/// Null when the address has as many connections as it may have. A limit of 0 stands for none.
std::shared_ptr<Address> AddressLimiter::addConnection(const std::string& name)
{
    auto connections = [](auto& address) { return address.use_count() - 1; }; // this map holds it, too
    // Forgets the addresses that are no longer needed.
    std::erase_if(addresses_, [&](auto& each) {
        auto& [other, address] = each;
        return other != name && connections(address) == 0 && !isInMinute(*address);
    });
    auto& address = addresses_[name];
    if (!address)
        address = std::make_shared<Address>();
    return limits_.connections && connections(address) >= limits_.connections ? nullptr : address;
}

bool AddressLimiter::allowNewAccount(Address& address) const
{
    if (!isInMinute(address))
        address = {vz::Clock::get().now(), 0};
    return !limits_.newAccounts || address.newAccounts++ < limits_.newAccounts;
}

}
