#pragma once
#include "app/views/common/kit.h"
#include "vz/Clock.h"

/// Lies over what is looked at though it has neither words nor a frame, as a wheel's pointer: no news run there.
struct KeptClear : vz::Node
{
    using Node::Node;
};

/// Announcements that run across the top of the screen, the most important first; hidden while there are none.
/// They take the part of their place where nothing stands that the player reads or taps, and wait while there is none:
/// news until it is old, the operators' words until their patience ends. No word runs over a dialog.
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
        int priority = 1;
        double delay = 0;
        bool flips = false;
        double since = vz::Clock::get().now();
        bool insists() const;
        bool isOld() const;
    };
    /// A part of the strip, in its own points.
    struct Stretch
    {
        float from = 0, to = 0;
        float width() const { return to - from; }
        bool isWithin(const Stretch& other) const { return other.from <= from && to <= other.to; }
    };
    /// What has come into the news' way, and since when it has been there.
    struct Guest
    {
        Stretch at;
        double since = 0;
    };
    void queue(const Line& line);
    void look();
    void next();
    void tell(const Line& line, const Stretch& place);
    bool isUndisturbed();
    bool hasCompany();
    void fallSilent();
    /// The parts without things of at least this width; none under a dialog.
    std::vector<Stretch> freeStretches(float narrowest = 0) const;
    /// Something has darkened the screen and wants to be read.
    bool isCovered() const;
    vz::Affine toStrip() const;
    vz::ActionPtr runThrough(vz::Node& words);
    vz::ActionPtr flip(vz::Node& words);

    std::vector<Line> waiting_;
    std::optional<Line> told_;
    Stretch place_;
    std::vector<Guest> guests_;
    std::string screen_;
    vz::Node* ribbon_ = nullptr;
    vz::Node* window_ = nullptr;
};
