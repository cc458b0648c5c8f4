#include "server/Addresses.h"
#include "vz/Clock.h"

namespace server {

constexpr double MINUTE = 60;

static bool isCurrent(const Address& address)
{
    return vz::Clock::get().now() < address.minute + MINUTE;
}

std::shared_ptr<Address> Addresses::enter(const std::string& name)
{
    std::erase_if(known_, [&](auto& each) {
        auto& [other, address] = each;
        return other != name && address.use_count() == 1 && !isCurrent(*address);
    });
    auto& address = known_[name];
    if (!address)
        address = std::make_shared<Address>();
    long connections = address.use_count() - 1;
    return limits_.connections && connections >= limits_.connections ? nullptr : address;
}

bool Addresses::admitNewAccount(Address& address) const
{
    if (!isCurrent(address))
        address = {vz::Clock::get().now(), 0};
    return !limits_.newAccounts || address.newAccounts++ < limits_.newAccounts;
}

}
