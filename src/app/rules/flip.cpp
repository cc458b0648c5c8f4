#include "app/rules/flip.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "vz/Text.h"

/// "1:20:50" ends with the price of a ticket; "3:100" are the refreshes a day and their price. Settings of another form
/// are ignored.
FlipPrices flipPrices()
{
    FlipPrices prices;
    auto read = [](const char* name, size_t count) {
        auto parts = tables().getVariable(name).parts(':');
        return parts.size() == count ? parts : Setting::Texts();
    };
    auto take = [](int64_t& number, const std::string& text) {
        number = static_cast<int64_t>(vz::toNumber(text).value_or(static_cast<double>(number)));
    };
    if (auto ticket = read("ACTIVITY_TAROT_BUY", 3); !ticket.empty())
        take(prices.ticket, ticket.back());
    if (auto refresh = read("ACTIVITY_TAROT_REFRESH", 2); !refresh.empty()) {
        take(prices.refreshesADay, refresh[0]);
        take(prices.refresh, refresh[1]);
    }
    return prices;
}
