#pragma once
#include "vz/Random.h"
#include <string_view>

namespace server {

/// What bots say in the chat, so that it is never silent.
struct Remark
{
    const char* words;
    const char* answer = nullptr; // what another one answers
    int from = 0, until = 24;     // o'clock
};

/// The remark for a turn: each comes once before one is repeated.
const Remark& remarkOf(bool isForGuild, int64_t turn, int hour);
/// An answer to a line that a player has written to everybody.
const char* answerTo(std::string_view words, vz::Random& random);

}
