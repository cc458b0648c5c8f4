#pragma once
#include "app/views/common/kit.h"

/// Announcements that run across the top of the screen, the most important first; hidden while there are none.
class Marquee : public vz::Node
{
public:
    explicit Marquee(float width);
    void build() override;

    /// Priorities go from 1 to 4; `delay` seconds pass before it starts.
    void show(const std::string& richText, int priority = 1, double delay = 0);

private:
    struct Line
    {
        std::string text;
        int priority;
        double delay;
    };
    void next();

    std::vector<Line> waiting_;
    vz::Node* window_ = nullptr;
    bool isRunning_ = false;
};
