#pragma once
#include "vz/Node.h"
#include <array>
#include <string>

namespace vz {

/// Finds taps that the player doesn't mean for what lies there now. Who taps on and on needs a moment to see that
/// something else has come under his finger; until then he means what was there before.
class LateTaps
{
public:
    /// Notes what has come where he has tapped. To be called after each step.
    void watch();
    bool isLate(Vec2 at, const Ptr<Node>& tapped);
    /// To be called for a tap that isn't taken, because a reply is missing.
    void noteTapInVain(Vec2 at);
    /// To be called when he drags: then he has looked.
    void forget() { last_ = {}; }

private:
    static constexpr double LONG_AGO = -1e9;
    struct Tap
    {
        Vec2 at;
        double time = LONG_AGO;
        double newest = LONG_AGO;          // of taps there, also of late ones
        std::weak_ptr<Node> node, nodeNow; // what he has tapped, and what lies there now
        std::string offer, offerNow;       // of these two
        double came = LONG_AGO;            // when `nodeNow` or its offer came
        bool hasLooked = false;            // since then, as he has chosen something elsewhere
        bool inVain = false;               // he has tapped on there, and nothing happened
    };

    Tap& lastNear(Vec2 at);
    static bool isUnseen(Node& node, const std::string& offer, const Tap& last);

    std::array<Tap, 2> last_; // one for each thumb
};

}
