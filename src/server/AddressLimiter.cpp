#include "server/AddressLimiter.h"
#include "vz/Clock.h"

namespace server {

constexpr double MINUTE = 60;

/// Whether the minute in which the address's new accounts are counted isn't over.
static bool isInMinute(const Address& address)
{
    return vz::Clock::get().now() < address.minuteBegan + MINUTE;
}

std::shared_ptr<Address> AddressLimiter::addConnection(const std::string& name)
{
    auto countConnections = [](auto& address) { return address.use_count() - 1; }; // `addresses_` holds it, too
    // Forgets the addresses that are no longer needed.
    std::erase_if(addresses_, [&](auto& each) {
        auto& [other, address] = each;
        return other != name && countConnections(address) == 0 && !isInMinute(*address);
    });
    auto& address = addresses_[name];
    if (!address)
        address = std::make_shared<Address>();
    bool hasLimit = limits_.connections != NO_LIMIT;
    return hasLimit && countConnections(address) >= limits_.connections ? nullptr : address;
}

bool AddressLimiter::allowNewAccount(Address& address) const
{
    if (!isInMinute(address))
        address = {vz::Clock::get().now(), 0};
    return limits_.newAccounts == NO_LIMIT || address.newAccounts++ < limits_.newAccounts;
}

}
