#include "app/rules/flip.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "vz/Text.h"

static int64_t numberOr(const std::string& text, int64_t byDefault)
{
    return static_cast<int64_t>(vz::toNumber(text).value_or(static_cast<double>(byDefault)));
}

FlipPrices flipPrices()
{
    FlipPrices prices; // the defaults, which stay if a setting has another form
    auto ticket = tables().getVariable("ACTIVITY_TAROT_BUY").parts(':'); // "1:20:50": only the price, the last, is used
    if (ticket.size() == 3)
        prices.ticket = numberOr(ticket[2], prices.ticket);
    auto refresh = tables().getVariable("ACTIVITY_TAROT_REFRESH").parts(':'); // "3:100": how many a day, and the price
    if (refresh.size() == 2) {
        prices.refreshesADay = numberOr(refresh[0], prices.refreshesADay);
        prices.refresh = numberOr(refresh[1], prices.refresh);
    }
    return prices;
}
