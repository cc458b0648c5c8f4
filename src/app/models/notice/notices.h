#pragma once
#include <cstdint>
#include <string>
#include <vector>

/// Replaces ids in the arguments of a notice's text by names, and qualities by colours. All other arguments stay as
/// they are.
std::vector<std::string> noticeArguments(int64_t notice, std::vector<std::string> arguments);

/// A prize in the arguments of a notice.
struct NoticePrize
{
    int64_t item = 0;
    int64_t amount = 1;
};
NoticePrize readPrize(const std::string& argument);
/// Lists prizes in the form that the server uses, too: ",NAME×2|#ffe27a" for each.
std::string prizeText(const std::vector<NoticePrize>& prizes);
/// Makes coloured text of such a list: " #ffe27aNAME×2#ffffff" for each prize.
std::string readableNotice(std::string text);
