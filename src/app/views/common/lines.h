#pragma once
#include "vz/Label.h"

/// A text and its style for a label of limited width. Two lines are split at a punctuation mark if possible; otherwise
/// all lines are about equally long.
struct BalancedLines
{
    BalancedLines(std::string words, vz::TextStyle letters, float room);

    std::string words;
    vz::TextStyle letters;
};
/// The same for an existing label.
void balanceLines(vz::Label& label);

/// Cuts off the end of a line that is wider than this, and puts "…" in its place.
void cutTo(vz::Label& label, float width);
/// For a player's name: shrinks it, and cuts off what is still too wide at the smallest size.
void fitName(vz::Label& label, float width, float smallest);
