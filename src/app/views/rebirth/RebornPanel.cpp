#include "app/views/rebirth/RebornPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/purchases.h"
#include "app/views/rebirth/ChangeSuccesPanel.h"
#include "app/views/rebirth/confirmations.h"
#include "message/login.pb.h"

namespace rebirth {

namespace {

enum Text : int64_t {
    TEXT_ASK_REBIRTH = 4362,
    TEXT_REBIRTH_COST = 3007185,
    TEXT_NO_HERO_TO_REBEAR = 4481,
    TEXT_KEEP_QUALITY = 990504,
    TEXT_REBORN = 990505,
    TEXT_HERO_IS_NEW = 990609,
};

}

RebornPanel::RebornPanel(Model model) : RebirthPanel(std::move(model))
{
    listen(this->model->events, RENASCENCE_QUERY_SUCCESS, [this](const Prizes& prizes) {
        prizes_ = prizes;
        refresh();
    });
    listen(this->model->events, RENASCENCE_REBORN_SUCCESS, &RebornPanel::celebrate);
}

void RebornPanel::choose(HeroModel& hero)
{
    hero_ = hero.entry();
    prizes_.reset();
    keepsQuality_ = false;
    model->sendGetAwardInfo(hero_, /*withQuality=*/true);
    refresh();
    hideRules();
}

/// After a reconnection, or on the way back from another screen: the hero may have changed meanwhile, so what comes
/// back is requested again.
void RebornPanel::reload()
{
    if (hero_)
        model->sendGetAwardInfo(hero_, /*withQuality=*/true);
    refresh();
}

/// Lets the player choose a hero who has upgrades.
void RebornPanel::pick()
{
    chooseHero([this] { return model->getHeroList(); }, TEXT_NO_HERO_TO_REBEAR,
               [this](HeroModel& chosen) { choose(chosen); });
}

/// What comes back. If the hero keeps the quality, the part for it is missing; that stands at the end of the list.
Prizes RebornPanel::shownPrizes() const
{
    auto shown = prizes_.value_or(Prizes());
    size_t forQuality = model->getSpecialPrize().size();
    if (keepsQuality_ && shown.size() >= forQuality)
        shown.resize(shown.size() - forQuality);
    return shown;
}

void RebornPanel::show()
{
    auto hero = app.roleModel->getHeroByHeroEntry(hero_);
    addHelpButton({42, SIZE.h - 40}, OPEN_HERO_REBORN_HELP, {"help/rebirth"});
    showHero({140, SIZE.h / 2 + 20}, hero, [this] { pick(); });
    auto shown = shownPrizes();
    showPrizes(text(WORD_COMES_BACK), shown);
    if (!hero)
        return;
    bool hasRaisedQuality = !model->getSpecialPrize().empty();
    bool hasOtherUpgrades = !model->canOnlyResetQuality(hero_); // else nothing would be left to reset
    if (hasRaisedQuality && hasOtherUpgrades)
        kit::check(*paper, {.at = {276, 56}}, text(TEXT_KEEP_QUALITY), keepsQuality_, [this](bool keeps) {
            keepsQuality_ = keeps;
            refresh();
        });
    showAction(wordFor(Action::Rebirth), ITEM_DIAMOND_ENTRY, model->getCost(), [this, shown] { ask(shown); });
}

/// Asks for confirmation, if there is anything to get back and the player can pay.
void RebornPanel::ask(const Prizes& shown)
{
    auto hero = app.roleModel->getHeroByHeroEntry(hero_);
    if (!hero || !prizes_)
        return;
    if (shown.empty())
        return toast(TEXT_HERO_IS_NEW);
    if (!diamondEnoughJudge(model->getCost()))
        return;
    before_ = std::make_shared<HeroModel>(*hero);
    auto arguments = nameAndColor(nameOf(*hero), hero->quality());
    arguments.emplace_back(model->getCost());
    vz::make<RebornDialog>(RebornDialog::Options{.question = text(TEXT_ASK_REBIRTH, arguments),
                                                 .caption = text(TEXT_REBIRTH_COST),
                                                 .cost = model->getCost(),
                                                 .title = text(WORD_COMES_BACK),
                                                 .prizes = shown,
                                                 .act = [model = model, hero = hero_,
                                                         keeps = keepsQuality_] { model->sendReborn(hero, !keeps); }})
        ->open();
}

void RebornPanel::celebrate(const HeroReborn& reborn)
{
    auto prizes = [list = reborn.prizes] { RewardsPanel::show(list); };
    auto hero = app.roleModel->getHeroByHeroEntry(reborn.heroEntry);
    if (hero && before_ && before_->entry() == hero->entry())
        ChangeSuccesPanel::show(
            {.title = text(TEXT_REBORN), .left = cardOf(*before_), .right = cardOf(*hero), .closed = prizes});
    else
        prizes();
    hero_ = 0;
    prizes_.reset();
    refresh();
    showRules();
}

}
