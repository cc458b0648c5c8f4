#pragma once
#include "app/config/Template.h"

/// The text of an id in the player's language, with the arguments in its places %{1}, %{2} ...: text(1001, {cost}).
/// Empty when there is none.
std::string text(int64_t id, const TextArguments& arguments = {});

/// 12 is "十二".
std::string chineseNumber(int64_t number);
