#pragma once
#include <map>
#include <memory>
#include <string>

namespace server {

/// An IP address. All its connections share one object.
struct Address
{
    double minuteBegan = 0;
    int newAccounts = 0; // created in that minute
};

/// Limits how many connections one IP address has at a time and how many accounts it creates a minute. The limits have
/// to be wide: thousands of players can share one address of a phone network.
class AddressLimiter
{
public:
    struct Limits
    {
        long connections = 0; // at a time; 0: no limit
        int newAccounts = 0;  // a minute; 0: no limit
    };
    explicit AddressLimiter(Limits limits) : limits_(limits) {}

    /// Null when the address has as many connections as it may have.
    std::shared_ptr<Address> addConnection(const std::string& name);
    bool allowNewAccount(Address& address) const;

private:
    Limits limits_;
    std::map<std::string, std::shared_ptr<Address>> addresses_;
};

}
