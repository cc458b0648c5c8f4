#pragma once
#include "app/models/activity/FestivalActivityModel.h"
#include "app/views/common/kit.h"

/// Base of the panels for the operators' activities. A panel sends nothing itself: it tells the hub by events what the
/// player wants, and gets the result by `updateUI`.
class FestivalPanel : public vz::Node
{
public:
    /// The arguments for creating a panel by its name.
    struct Options
    {
        GMActivityDetail detail;
        FestivalActivityModel* hub = nullptr; // outlives the panel
        vz::Size size = {620, 538};
    };
    explicit FestivalPanel(Options options) : Node(options.size), detail_(std::move(options.detail)), hub_(*options.hub)
    {}

    /// The same activity after something has changed.
    virtual void updateUI(const GMActivityDetail& detail) { detail_ = detail; }

protected:
    /// Asks the hub to claim, exchange or buy this row, depending on the kind of activity.
    void claimOrBuy(const GMActivityTask& row, int64_t times = 1);

    GMActivityDetail detail_;

private:
    FestivalActivityModel& hub_;
};

/// Creates the panel for an activity; null for kinds without one.
vz::Ptr<FestivalPanel> makeFestivalPanel(const FestivalPanel::Options& options);

/// Sorts the rows: claimable ones first, then unfinished ones, then those that are done.
void sortByState(std::vector<GMActivityTask>& rows);

/// A button that claims the row's prize; grey when there is nothing to claim. Lists highlight only their first row's
/// button, in yellow: it leads the eye there.
vz::Button* claimButton(vz::Node& on, const vz::Place& place, const std::string& title, const GMActivityTask& row,
                        bool isHighlighted, float width, std::function<void()> click);

/// The figure of an activity's keeper, with a glow and a speech bubble. Its position is at the feet.
class Keeper : public vz::Node
{
public:
    void show(int64_t figure, const std::string& says);

private:
    int64_t figure_ = 0;
    std::string says_;
};
