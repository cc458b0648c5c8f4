#pragma once
#include "vz/Random.h"
#include <string_view>

namespace server {

/// What the residents talk about, so that streets and guilds aren't silent.
struct Remark
{
    const char* words;
    const char* answer = nullptr; // what somebody else says to it
    int from = 0, until = 24;     // o'clock
};

/// Each comes once before one comes again; `turn` counts them.
const Remark& remarkOf(bool isForGuild, int64_t turn, int hour);
/// To a line that a player has said to everybody.
const char* answerTo(std::string_view words, vz::Random& random);

}
