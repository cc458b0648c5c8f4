#pragma once
#include <string>
#include <string_view>

/// The URL of a request to the operators' web service, ending in "/": "getRecommendServer", "server", "tishenServer",
/// "getServerStatus", "getNoticeList", "getNoticeInfo" and so on.
std::string getGMURL(std::string_view key);
void setWebService(std::string address);
