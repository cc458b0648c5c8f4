#pragma once
#include "app/views/common/kit.h"
#include "vz/Clock.h"

/// Marks an area that the news mustn't cover, though it has neither text nor a frame, such as a wheel's pointer.
struct NoMarqueeArea : vz::Node
{
    using Node::Node;
};

/// Announcements that run across the top of the screen, the most important first. They only use the part of the strip
/// that has nothing to read or tap, and wait while there is none: player news until it is outdated, the operators'
/// messages until a time limit. They never cover a dialog.
class Marquee : public vz::Node
{
public:
    explicit Marquee(float width);
    void build() override;

    /// Priorities go from 1 to 4; `delay` seconds pass before it starts.
    void show(const std::string& richText, int priority = 1, double delay = 0) { queue({richText, priority, delay}); }
    /// Shows the whole text at once, for a moment.
    void showFlip(const std::string& richText, int priority = 1, double delay = 0)
    {
        queue({richText, priority, delay, true});
    }

private:
    struct Line
    {
        std::string text;
        int priority = 1;
        double delay = 0;
        bool flips = false;
        double since = vz::Clock::get().now();
        bool ignoresObstacles() const;
        bool isOld() const;
    };
    /// A part of the strip, in its own coordinates.
    struct Stretch
    {
        float from = 0, to = 0;
        float width() const { return to - from; }
        bool isWithin(const Stretch& other) const { return other.from <= from && to <= other.to; }
    };
    /// Something that has come into the strip, and since when it has been there.
    struct Obstacle
    {
        Stretch at;
        double since = 0;
    };
    void queue(const Line& line);
    void updateNews();
    void next();
    void showFirstWaiting(const Stretch& place);
    bool canContinueNews();
    void updateObstacles();
    bool isObstructed() const;
    void hideNews();
    /// The parts of the strip without obstacles of at least this width; empty under a dialog.
    std::vector<Stretch> freeStretches(float narrowest = 0) const;
    /// Whether a dialog or another dark layer covers the strip.
    bool isCovered() const;
    vz::Affine toStrip() const;
    vz::ActionPtr scrollThrough(vz::Node& words);
    vz::ActionPtr flip(vz::Node& words);

    std::vector<Line> waiting_;
    std::optional<Line> shownNews_;
    Stretch place_;
    std::vector<Obstacle> obstacles_;
    std::string screen_;
    vz::Node* ribbon_ = nullptr;
    vz::Node* window_ = nullptr;
};
