#include "app/views/common/lines.h"
#include "vz/Text.h"
#include <cmath>

static float widthOf(std::string_view words, const vz::TextStyle& letters)
{
    return vz::make<vz::Label>(std::string(words), letters.wrapped(0))->size.w;
}

/// Where to break a text into two lines: after the comma or full stop that leaves the longer line shortest. 0 if one of
/// the lines is too long wherever the text is broken.
static size_t findBreak(std::string_view words, const vz::TextStyle& letters, float room)
{
    size_t best = 0;
    float shortest = room;
    for (size_t at = 0; at < words.size();) {
        auto letter = vz::cutLetters(words.substr(at), 0, 1);
        at += letter.size();
        bool isPause = letter == "，" || letter == "。" || letter == "！" || letter == "？";
        if (!isPause || at == words.size())
            continue;
        float longerLine = std::max(widthOf(words.substr(0, at), letters), widthOf(words.substr(at), letters));
        if (longerLine <= shortest) {
            shortest = longerLine;
            best = at;
        }
    }
    return best;
}

BalancedLines::BalancedLines(std::string said, vz::TextStyle look, float room)
    : words(std::move(said)), letters(look.wrapped(room))
{
    constexpr float LETTERS_MORE = 3; // extra width in letters, since lines don't break exactly at the end
    float whole = widthOf(words, letters), lines = std::ceil(whole / room);
    if (lines <= 1 || words.find('\n') != std::string::npos)
        return;
    if (size_t end = lines == 2 ? findBreak(words, letters, room) : 0)
        words.insert(end, 1, '\n');
    else
        letters = letters.wrapped(std::min(room, whole / lines + LETTERS_MORE * letters.size));
}

void balanceLines(vz::Label& label)
{
    BalancedLines lines(label.text(), label.style(), label.style().width);
    label.setStyle(lines.letters);
    label.setText(lines.words);
}

void cutTo(vz::Label& label, float width)
{
    auto whole = label.text();
    for (size_t letters = vz::countLetters(whole); label.size.w > width && letters > 1;) {
        // The width so far tells how many letters will probably fit. At least one is taken away each time, so that the
        // loop ends.
        letters = std::min(letters - 1, static_cast<size_t>(static_cast<float>(letters) * width / label.size.w));
        label.setText(std::string(vz::cutLetters(whole, 0, letters)) + "…");
    }
}

void fitName(vz::Label& label, float width, float smallest)
{
    label.shrinkTo(width, smallest);
    cutTo(label, width);
}
