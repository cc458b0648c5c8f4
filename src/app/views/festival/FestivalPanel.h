#pragma once
#include "app/models/activity/FestivalActivityModel.h"
#include "app/views/common/kit.h"

/// What a hub shows of one of the operators' activities. It claims nothing: it tells the hub, by its events, what the
/// player wants, and hears of the answer by `updateUI`.
class FestivalPanel : public vz::Node
{
public:
    /// What panels are made from, by their names.
    struct Options
    {
        GMActivityDetail detail;
        FestivalActivityModel* hub = nullptr; // lives longer
        vz::Size size = {620, 538};
    };
    explicit FestivalPanel(Options options) : Node(options.size), detail_(std::move(options.detail)), hub_(*options.hub)
    {}

    /// The same activity after something has changed.
    virtual void updateUI(const GMActivityDetail& detail) { detail_ = detail; }

protected:
    /// Says what the player wants, by the kind of the activity.
    void ask(const GMActivityTask& row, int64_t num = 1);

    GMActivityDetail detail_;

private:
    FestivalActivityModel& hub_;
};

/// The one that an activity is drawn with; nothing for kinds that have none.
vz::Ptr<FestivalPanel> makeFestivalPanel(const FestivalPanel::Options& options);

/// What can be had comes first, then what is still to be done, then what is done.
void putInOrder(std::vector<GMActivityTask>& rows);

/// A button that takes it, yellow for the first row alone; grey when there is nothing to take.
vz::Button* claimButton(vz::Node& on, const vz::Place& place, const std::string& title, const GMActivityTask& row,
                        bool isFirst, float width, std::function<void()> click);

/// Who looks after an activity, in the light of his stall, with his word over him. Feet at its position.
class Keeper : public vz::Node
{
public:
    void show(int64_t figure, const std::string& says);

private:
    int64_t figure_ = 0;
    std::string says_;
};
