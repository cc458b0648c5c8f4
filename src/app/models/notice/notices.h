#pragma once
#include <cstdint>
#include <string>
#include <vector>

/// What fills the text of a notice: names in place of the numbers of heroes, items and the like, and colours in place
/// of qualities. The chat and the marquee share it. Places that it doesn't know stay as they came.
std::vector<std::string> noticeArguments(int64_t notice, std::vector<std::string> arguments);

/// A prize as notices carry it.
struct NoticePrize
{
    int64_t item = 0;
    int64_t amount = 1;
};
/// "101|2"; the amount may be missing.
NoticePrize readPrize(const std::string& argument);
/// ",name x2|colour" for each that there is.
std::string prizeText(const std::vector<NoticePrize>& prizes);
/// The colour of a prize stands behind its name; on the screen a colour counts for what follows it.
std::string readableNotice(std::string text);
