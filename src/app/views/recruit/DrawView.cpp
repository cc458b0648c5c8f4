#include "app/views/recruit/DrawView.h"
#include "app/manager/App.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/prizes.h"
#include "app/manager/constants/sounds.h"
#include "app/models/notice/MarqueeModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/recruit/lamp.h"
#include "vz/Audio.h"
#include "vz/Button.h"

namespace recruit {

void DrawView::build()
{
    listen(app.events, RECRUIT_REWARDS_PANEL_SHAKE_VIEW, &DrawView::shakeView);
    listen(app.events, RECRUIT_REWARDS_PANEL_BACK, &DrawView::goBack);
}

void DrawView::onFocus()
{
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::RECRUIT);
    if (app.marqueeModel) // the notice of a drawn hero mustn't come before the card is turned
        app.marqueeModel->setFilter(NOTICE_ENTRY_GET_HERO);
}

/// On other screens, the notices of drawn heroes come at once again.
double DrawView::onLoseFocus()
{
    if (app.marqueeModel)
        app.marqueeModel->setFilter(/*notice=*/0);
    return BaseView::onLoseFocus();
}

void DrawView::reveal(const GachaShowData& result, std::function<RepeatDraw()> again)
{
    constexpr int64_t RED = 6, GOLD = 5;
    // The lamp shines in the colour of the best prize.
    int64_t best = result.newHeroes.empty() ? 1 : RED;
    for (auto& prize : result.prizes)
        best = std::max(best, prize.category() == TYPE_HERO ? GOLD : displayInfo(prize).quality);
    lightLamp(*this, best, [this, result, again = std::move(again)] { showRewards(result, again()); });
}

void DrawView::showRewards(const GachaShowData& result, const RepeatDraw& again)
{
    if (prizes_)
        prizes_->remove();
    app.events.dispatch(RECRUIT_REWARDS_STATUS_EVENT, true);
    vz::playButtonSound(UI_EFFECT_MUSIC::PRO_STANDBY);
    showContent(false);
    prizes_ = add<RecruitRewardsPanel>({.anchor = {0, 0}, .z = 2000}, RecruitRewardsPanel::Options{
                                                                          .showData = result,
                                                                          .costItem = again.item,
                                                                          .cost = again.cost,
                                                                          .drawAgain = again.draw,
                                                                          .hideKnownCardsKey = again.hideKnownCardsKey,
                                                                      });
    onPrizesShown(*prizes_);
}

void DrawView::goBack()
{
    if (!prizes_)
        return;
    prizes_->remove();
    showContent(true);
    app.events.dispatch(RECRUIT_REWARDS_STATUS_EVENT, false);
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::RECRUIT);
}

/// Shakes the whole screen from side to side, when a hero or a rare prize appears.
void DrawView::shakeView(const ViewShake& shake)
{
    constexpr int SHAKE = 7; // tag: a new shake replaces the last one
    constexpr vz::Vec2 HOME{0, 0};
    vz::Vec2 aside{shake.range, shake.range / 2};
    auto once = seq(vz::moveTo(HOME + aside, .03f), vz::moveTo(HOME - aside, .03f));
    run(seq(vz::repeat(shake.shakeNum, std::move(once)), vz::moveTo(HOME, .03f)), SHAKE);
}

}
