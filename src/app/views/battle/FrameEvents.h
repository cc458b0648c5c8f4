#pragma once
#include <map>
#include <string>
#include <vector>

namespace battle {

/// "shake,12,2" or "focus,5,100,0": what happens, at which frame of the action, and how.
using FrameEvent = std::vector<std::string>;
using FrameEvents = std::map<int, std::vector<FrameEvent>>;

/// Events stand between bars. Those without a name or frame are left out.
FrameEvents frameEvents(const std::string& text);

}
