#include "app/rules/flip.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "vz/Text.h"

/// "1:20:50" ends with the price of a ticket; "3:100" are the refreshes a day and their price. Settings of another form
/// are ignored.
FlipPrices flipPrices()
{
    FlipPrices prices;
    auto partsOf = [](const char* name, size_t count) {
        auto parts = tables().getVariable(name).parts(':');
        return parts.size() == count ? parts : Setting::Texts();
    };
    auto setFrom = [](const std::string& text, int64_t& number) { // keeps the default if the text isn't a number
        number = static_cast<int64_t>(vz::toNumber(text).value_or(static_cast<double>(number)));
    };
    if (auto ticket = partsOf("ACTIVITY_TAROT_BUY", 3); !ticket.empty())
        setFrom(ticket.back(), prices.ticket);
    if (auto refresh = partsOf("ACTIVITY_TAROT_REFRESH", 2); !refresh.empty()) {
        setFrom(refresh[0], prices.refreshesADay);
        setFrom(refresh[1], prices.refresh);
    }
    return prices;
}
