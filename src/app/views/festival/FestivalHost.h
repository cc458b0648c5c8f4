#pragma once
#include "app/views/festival/FestivalPanel.h"

/// What a hub says of the activity that it shows: the name, how long it lasts, and who looks after it.
struct Headline
{
    vz::Label *title = nullptr, *time = nullptr;
    Keeper* keeper = nullptr;

    /// Empty while nothing is shown.
    void show(const GMActivityDetail* detail) const;
};

/// The place in a hub where one of the operators' activities is shown. Asks the server for what the panels want, and
/// shows once what has come. The three hubs differ in their tabs alone:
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
    /// By its key; an empty one shows nothing. The panel stands there as soon as the server has told what is in it.
    void show(const std::string& keyName);
    const std::string& shown() const { return key_; }
    /// The hub is on top again.
    void onFocus();

    /// Where a hub wants the question mark that tells what the shown activity is about.
    void showRules(vz::Node& on, const vz::Place& place);

    /// Also after every change of what is shown; none while nothing is.
    std::function<void(const GMActivityDetail* detail)> onShow;

private:
    void update();

    std::shared_ptr<FestivalActivityModel> model_;
    std::string key_;
    std::string panelKey_; // of the panel that stands there
    FestivalPanel* panel_ = nullptr;
    vz::Node* rules_ = nullptr;
};
