#pragma once

/// The places of a month card's numbers in "MONTHLY_VIP_INFO": what it costs and gives each day, how long it runs, from
/// how many days left the player is reminded, and the text with its name.
enum MonthCard : int { CARD_PRICE, CARD_DIAMONDS, CARD_DAYS, CARD_REMINDER, CARD_NAME };
