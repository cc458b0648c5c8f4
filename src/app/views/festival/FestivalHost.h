#pragma once
#include "app/views/festival/FestivalPanel.h"

/// The hub's title for the activity: its name, the remaining time, and the keeper's figure.
struct Headline
{
    vz::Label *title = nullptr, *time = nullptr;
    Keeper* keeper = nullptr;

    /// Null clears it.
    void show(const GMActivityDetail* detail) const;
};

/// The part of a hub that shows one of the operators' activities. It sends the panels' requests to the server and shows
/// the prizes. The three hubs differ only in their tabs:
///
///     host_ = add<FestivalHost>({.at = {498, 18}, .anchor = {0, 0}}, ACTIVITY_POS_FESTIVAL, vz::Size{620, 538});
///     listen(host_->model().events, FestivalActivityModel::FESTIVAL_UPDATE_WHOLE, &FestivalActivityView::fill);
///     host_->show("task_101");
class FestivalHost : public vz::Node
{
public:
    FestivalHost(int pos, vz::Size size) : Node(size), model_(std::make_shared<FestivalActivityModel>(pos)) {}
    void build() override;

    FestivalActivityModel& model() const { return *model_; }
    /// Shows the activity with this key; an empty key shows nothing. The panel appears when its data has arrived.
    void show(const std::string& keyName);
    const std::string& shown() const { return key_; }
    /// Called when the hub is on top again, or the operators have changed something.
    void onFocus();

    /// Adds a question mark that explains the shown activity.
    void showRules(vz::Node& on, const vz::Place& place);

    /// Called when another activity is shown and after each change; null when none is shown.
    std::function<void(const GMActivityDetail* detail)> onShow;

private:
    void update();
    void updateRules(const GMActivityDetail* detail);

    std::shared_ptr<FestivalActivityModel> model_;
    std::string key_;
    std::string panelKey_; // key of the present panel
    FestivalPanel* panel_ = nullptr;
    vz::Node* rules_ = nullptr;
};
