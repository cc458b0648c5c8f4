#pragma once
#include <map>
#include <memory>
#include <string>

namespace server {

/// What all lines from one address share. Whoever has such a line holds it.
struct Address
{
    double minute = 0; // when it began
    int newcomers = 0; // accounts made in that minute
};

/// Sees to it that nobody takes the place of all others: each address has so many lines at once and makes so many
/// accounts a minute. Behind one address of a phone network are thousands, so the limits have to be wide.
class Addresses
{
public:
    struct Limits
    {
        long lines = 0; // 0: as many as there are
        int newcomers = 0;
    };
    explicit Addresses(Limits limits) : limits_(limits) {}

    /// None when it has all the lines that it may have.
    std::shared_ptr<Address> enter(const std::string& name);
    bool takesNewcomer(Address& address) const;

private:
    Limits limits_;
    std::map<std::string, std::shared_ptr<Address>> known_;
};

}
