#pragma once
#include "vz/Node.h"

namespace table {
class NewPlayerGuideInfo;
}

/// A step of the tutorial that points at a node.
struct GuideStep
{
    int64_t id = 0;
    const table::NewPlayerGuideInfo* guideData = nullptr;
    vz::Vec2 at;                    // where the player tapped
    vz::Ref<vz::Node> node;         // what the step points at
    vz::Ref<vz::Node> subject = {}; // what its text is about, if that is something else
};
inline constexpr vz::Event<GuideStep> GUIDE_STEP_START{"GUIDE_STEP_START"};
/// A listener that stops this event handles the tap itself.
inline constexpr vz::Event<GuideStep> GUIDE_STEP_COMPLETE{"GUIDE_STEP_COMPLETE"};
