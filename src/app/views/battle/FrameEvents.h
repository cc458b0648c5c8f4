#pragma once
#include <map>
#include <string>
#include <vector>

namespace battle {

/// "shake,12,2" or "focus,5,100,0": the event, the frame of the action, and arguments.
using FrameEvent = std::vector<std::string>;
using FrameEvents = std::map<int, std::vector<FrameEvent>>;

/// Reads events that are separated by "|". Those without a name or frame are ignored.
FrameEvents frameEvents(const std::string& text);

}
