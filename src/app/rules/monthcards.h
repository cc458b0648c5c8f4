#pragma once

/// Positions of a month card's numbers in "MONTHLY_VIP_INFO": its price, the diamonds for each day, its duration in
/// days, how many days before the end the player is reminded, and the text with its name.
enum MonthCard : int { CARD_PRICE, CARD_DIAMONDS, CARD_DAYS, CARD_REMINDER, CARD_NAME };
