#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace players {

/// Looks over the shoulder of every server in this process: each prize that a reply tells is there afterwards, once,
/// and nothing that names what it claims is paid a second time on one day.
void keepLedger(const std::function<void(const std::string& fault)>& tell);
/// Everything that somebody owned after a request, if only for a moment.
std::set<int64_t>& itemsSeen();
/// What each kind of request has brought so far, or cost.
std::map<std::string, int64_t>& goldMoved();
/// Requests that changed what somebody owned, by their names; ten sweeps in one go are ten.
std::vector<std::string>& deedsDone();

}
