#include "app/views/festival/FestivalHost.h"
#include "app/manager/events/festival.h"
#include "app/views/common/RewardsPanel.h"

void FestivalHost::build()
{
    using Model = FestivalActivityModel;
    auto& events = model_->events;
    listen(events, Model::FESTIVAL_GET_PRIZE_TASK, [this](const Model::Wish& wish) { model_->finishTask(wish); });
    listen(events, Model::FESTIVAL_GET_PRIZE_EXCHANGE, [this](const Model::Wish& wish) { model_->exchange(wish); });
    listen(events, Model::FESTIVAL_GET_PRIZE_DISCOUNT, [this](const Model::Wish& wish) { model_->buy(wish); });
    listen(events, Model::FESTIVAL_SHOW_GET_PRIZE_ITEM_1, [](const Prizes& prizes) {
        if (!prizes.empty())
            RewardsPanel::show(prizes);
    });
    listen(events, Model::FESTIVAL_UPDATE_CUR_PANEL, &FestivalHost::update);
    listen(app.events, UPDATE_FESTIVAL_DATA_CHANGE_EVENT, [this] {
        model_->reqActivityDynamic();
        onFocus();
    });
    model_->reqActivityDynamic();
}

void FestivalHost::show(const std::string& keyName)
{
    key_ = keyName;
    update();
}

void FestivalHost::onFocus()
{
    if (!key_.empty())
        model_->reReqDataByKey(key_);
    model_->reqRedPointInfo();
}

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
    if (onShow)
        onShow(detail);
}
