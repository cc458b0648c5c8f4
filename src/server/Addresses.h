#pragma once
#include <map>
#include <memory>
#include <string>

namespace server {

/// What all connections from one IP address share. Each of them holds it.
struct Address
{
    double minute = 0;   // when it began
    int newAccounts = 0; // accounts created in that minute
};

/// Limits how many connections one IP address has at a time and how many accounts it creates a minute. The limits have
/// to be wide: thousands of players can share one address of a phone network.
class Addresses
{
public:
    struct Limits
    {
        long connections = 0; // connections; 0: no limit
        int newAccounts = 0;
    };
    explicit Addresses(Limits limits) : limits_(limits) {}

    /// Null when the address has as many connections as it may have.
    std::shared_ptr<Address> enter(const std::string& name);
    bool admitNewAccount(Address& address) const;

private:
    Limits limits_;
    std::map<std::string, std::shared_ptr<Address>> known_;
};

}
