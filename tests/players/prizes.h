#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace players {

/// Checks every reply of the servers in this process. Each prize that it lists must have arrived exactly once, and the
/// same prize can't be claimed twice a day.
void checkPrizes(const std::function<void(const std::string& fault)>& tell);
/// All items that a player has ever owned after a request.
std::set<int64_t>& itemsOwned();
/// The items that each type of request has brought or cost since somebody last cleared this.
std::map<std::string, std::map<int64_t, int64_t>>& changesByRequest();
/// The types of the requests that have changed somebody's items. Ten sweeps in one request count as ten.
std::vector<std::string>& effectiveRequests();

}
