#pragma once
#include "vz/Label.h"

/// Words and letters for a label that is no wider than its room. Two lines part where the sentence does, if it can;
/// else all are about as long as one another.
struct Lines
{
    Lines(std::string words, vz::TextStyle letters, float room);

    std::string words;
    vz::TextStyle letters;
};
/// The same for a label that stands already.
void evenLines(vz::Label& label);
