#pragma once
#include "app/views/common/kit.h"

/// Announcements that run across the top of the screen, the most important first; hidden while there are none. They
/// wait while a dialog is open.
class Marquee : public vz::Node
{
public:
    explicit Marquee(float width);
    void build() override;

    /// Priorities go from 1 to 4; `delay` seconds pass before it starts.
    void show(const std::string& richText, int priority = 1, double delay = 0) { queue({richText, priority, delay}); }
    /// Comes in at once and stays for a moment.
    void showFlip(const std::string& richText, int priority = 1, double delay = 0)
    {
        queue({richText, priority, delay, true});
    }

private:
    struct Line
    {
        std::string text;
        int priority;
        double delay;
        bool flips = false;
    };
    void queue(const Line& line);
    void next();
    /// Something has darkened the screen and wants to be read.
    bool isCovered();
    vz::ActionPtr runThrough(vz::Node& words);
    vz::ActionPtr flip(vz::Node& words);

    std::vector<Line> waiting_;
    vz::Node* window_ = nullptr;
    bool isRunning_ = false;
};
