#include "app/views/festival/FestivalHost.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/festival.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/countDown.h"

void Headline::show(const GMActivityDetail* detail) const
{
    title->setText(detail ? detail->title : "");
    countDown(*time, detail ? detail->end_time : 0, text(WORD_TIME_LEFT));
    keeper->show(detail ? detail->keeper : 0, detail ? detail->says : "");
}

/// The panels say by events what the player wants to claim, exchange or buy. This passes it on to the server, shows the
/// prizes, and updates the panel.
void FestivalHost::build()
{
    using Model = FestivalActivityModel;
    auto& events = model_->events;
    listen(events, Model::FESTIVAL_GET_PRIZE_TASK,
           [this](const Model::TaskAction& action) { model_->finishTask(action); });
    listen(events, Model::FESTIVAL_GET_PRIZE_EXCHANGE,
           [this](const Model::TaskAction& action) { model_->exchange(action); });
    listen(events, Model::FESTIVAL_GET_PRIZE_DISCOUNT,
           [this](const Model::TaskAction& action) { model_->buy(action); });
    listen(events, Model::FESTIVAL_SHOW_GET_PRIZE_ITEM_1, [](const Prizes& prizes) {
        if (!prizes.empty())
            RewardsPanel::show(prizes);
    });
    listen(events, Model::FESTIVAL_UPDATE_CUR_PANEL, [this] {
        update();
        model_->reqRedPointInfo();
    });
    auto requestActivityList = [this] { model_->reqActivityDynamic(); };
    requestActivityList();
    // The operators have changed something: perhaps the list, perhaps the shown activity.
    listen(app.events, UPDATE_FESTIVAL_DATA_CHANGE_EVENT, [this, requestActivityList] {
        requestActivityList();
        onFocus();
    });
}

void FestivalHost::show(const std::string& keyName)
{
    key_ = keyName;
    update();
}

void FestivalHost::onFocus()
{
    // Any activity may have changed meanwhile. The shown one is loaded again now, each other one when it is shown.
    model_->forgetAllBut(key_);
    if (!key_.empty())
        model_->reReqDataByKey(key_);
    model_->reqRedPointInfo();
}

void FestivalHost::showRules(vz::Node& on, const vz::Place& place)
{
    rules_ = on.add<vz::Node>(place);
}

/// Updates the panel if it shows this activity already, else replaces it.
void FestivalHost::update()
{
    auto detail = key_.empty() ? nullptr : model_->getItemDataByKeyName(key_);
    if (detail && panel_ && panelKey_ == key_) {
        panel_->updateUI(*detail);
    } else {
        removeChildren();
        panel_ = nullptr;
        panelKey_ = key_;
        if (auto panel = detail ? makeFestivalPanel({*detail, model_.get(), size}) : nullptr)
            panel_ = add({.anchor = {0, 0}}, panel);
    }
    if (rules_)
        updateRules(detail);
    if (onShow)
        onShow(detail);
}

/// Shows the question mark, which opens the activity's description and the rules of its type. A notice needs none: its
/// panel is the description.
void FestivalHost::updateRules(const GMActivityDetail* detail)
{
    constexpr int64_t TEXT_RULES = 9110;
    constexpr std::pair<int64_t, int64_t> RULES[] = {{FestivalDefine::TYPE_TASK, 990244},
                                                     {FestivalDefine::TYPE_EXCHANGE, 990245},
                                                     {FestivalDefine::TYPE_DISCOUNT, 990246}};
    rules_->removeChildren();
    if (!detail || detail->desc.empty() || detail->funId == FestivalDefine::MARK_NOTICE)
        return;
    std::string about = detail->desc;
    std::ranges::replace(about, '|', '\n');
    for (auto& [type, rules] : RULES)
        if (type == detail->ac_type)
            about += "\n\n" + text(rules);
    constexpr vz::Size WINDOW{480, 300};
    rulesButton(*rules_, {}, TEXT_RULES, about, WINDOW);
}
