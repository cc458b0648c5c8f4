#include "app/views/rebirth/HeroQualityPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/common.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/heads.h"
#include "app/views/growth/AttrStyleType3.h"
#include "app/views/rebirth/confirmations.h"
#include "message/login.pb.h"

namespace rebirth {

namespace {

enum Text : int64_t {
    TEXT_ASK_QUALITY = 4449,
    TEXT_NO_HERO_TO_RAISE = 4483,
    TEXT_LIFE = 1,
    TEXT_ATTACK = 5,
    TEXT_DEFENCE = 6,
};

}

HeroQualityPanel::HeroQualityPanel(Model model) : RebirthPanel(std::move(model))
{
    listen(this->model->events, RENASCENCE_QUERY_QUALITY_SUCCESS, [this] {
        knowsGains_ = true;
        refresh();
    });
    listen(this->model->events, RENASCENCE_QUALITY_SUCCESS, &HeroQualityPanel::celebrate);
    listen(app.events, ITEM_INFO_CHANGED, &HeroQualityPanel::refresh);
}

void HeroQualityPanel::choose(HeroModel& hero)
{
    hero_ = hero.entry();
    knowsGains_ = false;
    model->heroQueryQuality(hero_);
    refresh();
    hideRules();
}

/// After a reconnection, or on the way back from another screen: the hero may have changed meanwhile, so what he would
/// gain is requested again.
void HeroQualityPanel::reload()
{
    if (hero_)
        model->heroQueryQuality(hero_);
    refresh();
}

/// Lets the player choose a hero whose quality can be raised.
void HeroQualityPanel::pick()
{
    chooseHero([this] { return model->getCanQualityHero(); }, TEXT_NO_HERO_TO_RAISE,
               [this](HeroModel& chosen) { choose(chosen); });
}

void HeroQualityPanel::show()
{
    auto hero = app.roleModel->getHeroByHeroEntry(hero_);
    float y = SIZE.h / 2 + 34;
    addHelpButton({42, SIZE.h - 40}, OPEN_HERO_REBORN_HELP, {.pic = "help/quality", .isUpgrade = true});
    if (!hero)
        return showHero({SIZE.w / 2, y}, nullptr, [this] { pick(); });
    auto better = std::make_shared<HeroModel>(*hero); // the hero after the upgrade
    better->record.set_quality(hero->quality() + 1);
    showHero({170, y}, hero, [this] { pick(); });
    showArrow({SIZE.w / 2 - 130, y});
    paper->add<HeroCard>({.at = {450, y}}, *better, CARD);
    if (knowsGains_)
        showAttributeGains();
    auto [needed, owned] = model->getQualityCost();
    showAction(wordFor(Action::RaiseQuality), ITEM_HERO_QUALITY_ENTRY, needed, [this, better, needed, owned] {
        if (owned < needed) // shows where to get more
            return app.scene->openPanel(GAIN_RESOURCE_PANEL, static_cast<int64_t>(ITEM_HERO_QUALITY_ENTRY), needed);
        ask(better);
    });
}

void HeroQualityPanel::ask(const std::shared_ptr<HeroModel>& better)
{
    auto hero = app.roleModel->getHeroByHeroEntry(hero_);
    if (!hero)
        return;
    vz::make<HeroPairDialog>(
        HeroPairDialog::Options{.question = text(TEXT_ASK_QUALITY, nameAndColor(nameOf(*hero), hero->quality())),
                                .left = std::make_shared<HeroModel>(*hero),
                                .right = better,
                                .act = [model = model, hero = hero_] { model->heroQuality(hero); }})
        ->open();
}

void HeroQualityPanel::showAttributeGains()
{
    auto& gains = model->getAttrValues();
    float y = SIZE.h / 2 + 100;
    for (auto [name, value] : {std::pair(TEXT_ATTACK, gains.atk), {TEXT_DEFENCE, gains.def}, {TEXT_LIFE, gains.hp}}) {
        auto row = kit::row(*paper, {.at = {600, y}, .anchor = {0, .5f}}, {240, 50});
        kit::label(*row, {.at = {20, 25}, .anchor = {0, .5f}}, text(name), style::PAPER.colored(style::INK_LABEL));
        kit::label(*row, {.at = {220, 25}, .anchor = {1, .5f}}, fmt::format("+{}", value),
                   style::PAPER.sized(21).colored(style::GAIN));
        y -= 58;
    }
}

void HeroQualityPanel::celebrate()
{
    auto hero = app.roleModel->getHeroByHeroEntry(hero_);
    auto before = model->getOldHeroData();
    if (hero && before) // fills the screen with the hero and the attributes that rose
        app.scene->getLayerPop()->add({}, vz::make<AttrStyleType3>(*hero, *before, GROWTH::HERO_QUALITY));
    hero_ = 0;
    refresh();
    showRules();
}

}
