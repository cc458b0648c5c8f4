#include "app/views/heroes/HeroView.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/manager/colors.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/texts.h"
#include "app/models/RoleModel.h"
#include "app/views/growth/AttrStyleType2.h"
#include "app/views/heroes/panels.h"
#include "table/functions.pb.h"
#include "vz/ranges.h"

static const vz::Shows<heroes::HeroView> shows{HERO_VIEW};

namespace heroes {

using vz::Size;
using vz::Vec2;

namespace {

constexpr Size WINDOW{1020, 584}, STAGE{380, 500};

struct TabInfo
{
    int64_t title;
    int64_t function; // whose lock counts
    int dot;
};
constexpr TabInfo TABS[] = {{4199, FUNCTION_HERO_LV_UP, HERO_LV_UP_RED_POT},
                            {4001, FUNCTION_HERO_EVOLUTION, HERO_EVO_RED_POT},
                            {4004, FUNCTION_HERO_STAR_UP, HERO_STAR_UP_RED_POT},
                            {4231, FUNCTION_EQUIP_STRONG, HERO_EQUIP_STRONG_RED_POT}};

}

void HeroView::build()
{
    showBg("ui/backdrop");
    window_ = kit::panel(*this, {.at = {size.w / 2, WINDOW.h / 2 + 16}}, WINDOW);
    kit::title(*window_, {.at = {WINDOW.w / 2, WINDOW.h - 10}},
               text(app.configUtils->getFunctionByEntry(FUNCTION_HERO)->name()));
    auto close = window_->add<vz::Button>({.at = {WINDOW.w - 8, WINDOW.h - 14}, .z = 9},
                                          vz::Button::Options{.picture = "ui/close", .sound = "CLOSE"});
    close->onClick = [] { app.scene->popView(); };
    onBackKey(*close, [close] { close->click(); });
    for (int by : {-1, 1}) {
        auto arrow = add<vz::Button>({.at = {by < 0 ? size.w / 2 - 540 : size.w / 2 + 540, size.h / 2}, .z = 9},
                                     vz::Button::Options{.picture = "", .size = {60, 80}, .coolDown = .1});
        arrow->face()->add<vz::Sprite>({.at = arrow->size.center()}, "ui/arrow")->scale = {by < 0 ? -.9f : .9f, .9f};
        arrow->onClick = [this, by] { turn(by); };
    }

    // The line-up first, then everybody else.
    for (int64_t entry : app.roleModel->getLineInfo())
        if (entry && app.roleModel->getHeroByHeroEntry(entry))
            heroes_.push_back(entry);
    for (auto hero : app.roleModel->getOrderHeroList())
        if (!vz::contains(heroes_, hero->entry()))
            heroes_.push_back(hero->entry());
    if (param_.hero_entry) {
        auto wanted = std::ranges::find(heroes_, param_.hero_entry);
        index_ = wanted == heroes_.end() ? 0 : static_cast<size_t>(wanted - heroes_.begin());
    }
    tab_ = param_.equip ? Equipment : std::clamp(param_.tab, 0, static_cast<int>(Equipment));

    showStage();
    for (int i = 0; i < static_cast<int>(std::size(TABS)); i++) {
        auto tab = window_->add<vz::Button>({.at = {438 + 136 * static_cast<float>(i) + 65, WINDOW.h - 75}},
                                            vz::Button::Options{.picture = "ui/tab_off",
                                                                .size = {130, 46},
                                                                .title = text(TABS[i].title),
                                                                .style = style::TAB_OFF,
                                                                .sound = "UI_TAB_A",
                                                                .zooms = false});
        tab->onClick = [this, i] {
            if (app.roleModel->conditionsTest(TABS[i].function))
                showPanel(i);
        };
        tabs_.push_back(tab);
        dots_.push_back(kit::dot(*tab));
    }
    showHero();
    listen(app.events, HEROES_CHANGED, &HeroView::tellGrowth);
    listen(app.events, HERO_EQUIP_CHANGED, &HeroView::showHero);
    listen(app.events, HERO_VIEW_RED_POT_REFRESH, &HeroView::refreshDots);
    listen(app.events, ITEM_INFO_CHANGED, &HeroView::refreshDots);
}

HeroModel* HeroView::hero() const
{
    return index_ < heroes_.size() ? app.roleModel->getHeroByHeroEntry(heroes_[index_]) : nullptr;
}

void HeroView::onFocus()
{
    showPanel(tab_);
}

void HeroView::turn(int by)
{
    if (heroes_.empty())
        return;
    index_ = (index_ + heroes_.size() + static_cast<size_t>(by)) % heroes_.size();
    showHero();
    showPanel(tab_);
}

// --- the hero on his stage

void HeroView::showStage()
{
    auto frame = window_->add<vz::NinePatch>({.at = {32, 26}, .anchor = {0, 0}}, "ui/inset", STAGE);
    stage_ = frame->add<Node>({.at = {4, 4}, .anchor = {0, 0}}, Size{STAGE.w - 8, STAGE.h - 8});
    stage_->clips = true;
    stage_->add<vz::Sprite>({.at = {stage_->size.w / 2, stage_->size.h / 2 + 36}, .scale = .8f}, "ui/home_dawn");
    facts_ = frame->add<Node>({.anchor = {0, 0}, .z = 3}, STAGE);
}

void HeroView::showHero()
{
    auto model = hero();
    if (!model)
        return;
    constexpr float LARGE = 2;
    before_ = std::make_shared<HeroModel>(*model);
    if (figure_)
        figure_->remove();
    figure_ = stage_->add<vz::Figure>({.at = {stage_->size.w / 2, 92}, .z = 2, .scale = LARGE},
                                      std::to_string(model->info().image_id()));
    figure_->play("idle");
    facts_->removeChildren();
    facts_->add<vz::Sprite>({.at = {STAGE.w / 2, 96}, .z = -1, .scale = LARGE}, "ui/shadow");
    auto name = text(model->info().name());
    if (model->grade() > 0)
        name += fmt::format("+{}", model->grade());
    kit::label(*facts_, {.at = {STAGE.w / 2, STAGE.h - 40}}, name,
               style::TITLE.colored(style::quality(static_cast<int>(model->quality()))));
    kit::stars(*facts_, {.at = {STAGE.w / 2, 48}}, static_cast<int>(model->star()), 6, 34);
    kit::price(*facts_, {.at = {STAGE.w / 2, 20}, .anchor = {.5f, .5f}}, "image/common/fightValue/icon.png",
               std::to_string(model->ability()), style::LABEL.sized(20).colored(vz::Color(0xffe98a)));
    if (auto job = model->info().vocation_id(); job >= 1 && job <= 5)
        facts_->add<vz::Sprite>({.at = {38, STAGE.h - 40}}, fmt::format("ui/card_job_{}", job))->size = {48, 48};
    refreshDots();
}

/// New levels and grades please him; a new star is celebrated.
void HeroView::tellGrowth()
{
    auto model = hero();
    if (!model || !before_ || before_->entry() != model->entry())
        return showHero();
    auto before = before_;
    showHero();
    if (model->star() > before->star() || model->starLevel() > before->starLevel())
        AttrStyleType2::show(AttrStyleTYPE::HERO_STAR_UP, {*before, *model});
    else if (model->level() > before->level() || model->grade() > before->grade())
        figure_->play("style", false, [figure = figure_] {
            if (figure)
                figure->play("idle");
        });
}

// --- the ways to grow

void HeroView::refreshDots()
{
    auto model = hero();
    if (!model)
        return;
    model->calRedPot();
    for (size_t i = 0; i < std::size(TABS); i++)
        dots_[i]->visible = i == Equipment ? model->canEquipArtifactUpdate() : model->getHeroRedPot(TABS[i].dot);
}

void HeroView::showPanel(int tab)
{
    auto model = hero();
    if (!model)
        return;
    tab_ = tab;
    for (int i = 0; i < static_cast<int>(tabs_.size()); i++) {
        tabs_[i]->setPicture(i == tab ? "ui/tab_on" : "ui/tab_off");
        tabs_[i]->label()->setStyle(i == tab ? style::TAB_ON : style::TAB_OFF);
    }
    if (panel_)
        panel_->remove();
    vz::Place place{.at = {430, 24}, .anchor = {0, 0}};
    if (tab == Attributes)
        panel_ = window_->add<HeroUpgradePanel>(place, *model);
    else if (tab == Evolution)
        panel_ = window_->add<HeroEvolutionNew>(place, *model);
    else if (tab == Stars)
        panel_ = window_->add<HeroStarUpPanel>(place, *model);
    else
        panel_ = window_->add<HeroEquipPanel>(place, *model, param_.equip ? param_.equip->first : 0);
}

}
