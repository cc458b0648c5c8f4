#pragma once
#include <string>
#include <string_view>

/// Address of one request to the operations service, ending in "/": "getRecommendServer", "server", "tishenServer",
/// "getServerStatus", "getNoticeList", "getNoticeInfo" ...
std::string getGMURL(std::string_view key);
void setService(std::string address);
