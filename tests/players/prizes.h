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
/// The gold that each type of request has brought or cost so far.
std::map<std::string, int64_t>& goldByRequest();
/// The types of the requests that have changed somebody's items. Ten sweeps in one request count as ten.
std::vector<std::string>& effectiveRequests();

}
