#pragma once
#include "app/config/Template.h"

/// A text by id, in the player's language. The arguments replace the placeholders %{1}, %{2} and so on: text(1001,
/// {cost}). Empty when there is no such text.
std::string text(int64_t id, const TextArguments& arguments = {});

/// 12 is "十二".
std::string chineseNumber(int64_t number);
