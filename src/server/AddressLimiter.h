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
    static constexpr int NO_LIMIT = 0;
    struct Limits
    {
        long connections = NO_LIMIT; // at a time
        int newAccounts = NO_LIMIT;  // a minute
    };
    explicit AddressLimiter(Limits limits) : limits_(limits) {}

    /// The address for a new connection, which has to hold it: that is how connections are counted. Null when it has as
    /// many as it may have.
    std::shared_ptr<Address> addConnection(const std::string& name);
    bool allowNewAccount(Address& address) const;

private:
    Limits limits_;
    std::map<std::string, std::shared_ptr<Address>> addresses_;
};

}
