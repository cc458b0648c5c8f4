#pragma once
#include <utility>

namespace server {

/// As long as one of these lives, who asks a state for a message only reads it: it needn't be looked through for
/// changes afterwards. Meant for what grows with the number of players.
class Reading
{
public:
    Reading() { depth_++; }
    ~Reading() { depth_--; }
    Reading(const Reading&) = delete;

    static bool isOn() { return depth_ > 0; }

    /// For what has to be changed all the same.
    class Pause
    {
    public:
        Pause() : paused_(std::exchange(depth_, 0)) {}
        ~Pause() { depth_ = paused_; }
        Pause(const Pause&) = delete;

    private:
        int paused_;
    };

private:
    static inline int depth_ = 0;
};

}
