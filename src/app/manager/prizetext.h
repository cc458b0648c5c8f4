#pragma once
#include "app/rules/displayInfo.h"

/// Reads a prize from a text of some messages: "20:210:1" is category, entry and amount. Empty when a part is missing.
msg::ClientPrizeEntry parsePrize(std::string_view words, std::string_view sign = ":");
/// Reads several prizes, separated by "|".
Prizes parsePrizes(std::string_view words);
