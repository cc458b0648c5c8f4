#pragma once
#include "app/rules/things.h"

/// A prize as some messages write it: "20:210:1" is category, thing and amount. None when a part is missing.
msg::ClientPrizeEntry prizeIn(std::string_view words, std::string_view sign = ":");
/// Several, with "|" between them.
Prizes prizesIn(std::string_view words);
