#pragma once
#include <cstdint>
#include <string>
#include <vector>

/// Prepares the arguments for a notice's text: it replaces ids of heroes, items and the like by names, and qualities by
/// colours. The chat and the marquee share it. Other arguments stay as they are.
std::vector<std::string> noticeArguments(int64_t notice, std::vector<std::string> arguments);

/// A prize in the arguments of a notice.
struct NoticePrize
{
    int64_t item = 0;
    int64_t amount = 1;
};
NoticePrize readPrize(const std::string& argument);
/// ",name x2|colour" for each known item.
std::string prizeText(const std::vector<NoticePrize>& prizes);
/// Moves the colour of each prize in front of its name, where the rich text needs it.
std::string readableNotice(std::string text);
