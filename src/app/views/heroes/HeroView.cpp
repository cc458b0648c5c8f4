#include "app/views/heroes/HeroView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/heroes.h"
#include "app/models/RoleModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/heroes/Artifact.h"
#include "app/models/home/Door.h"
#include "app/views/common/rightTab.h"
#include "app/views/common/stage.h"
#include "app/views/heroes/ExpoPanel.h"
#include "app/views/heroes/GrowthFeedback.h"
#include "app/views/heroes/HeroArtifactPanel.h"
#include "app/views/heroes/HeroDiscussPanel.h"
#include "app/views/heroes/HeroEquipPanel.h"
#include "app/views/heroes/HeroEvolutionNew.h"
#include "app/views/heroes/HeroFetterPanel.h"
#include "app/views/heroes/HeroFriendPanel.h"
#include "app/views/heroes/HeroStarUpPanel.h"
#include "app/views/heroes/HeroTalentPanel.h"
#include "app/views/heroes/HeroUpgradePanel.h"
#include "table/functions.pb.h"
#include "table/heroes.pb.h"
#include "vz/ranges.h"

static const vz::RegisterScreen<heroes::HeroView> registration{HERO_VIEW};
// Equipment and artifacts open at the first hero of the line-up.
static const Door equipment{FUNCTION_EQUIP_STRONG, HERO_VIEW, {.equip = std::pair(0, 1)}};
static const Door equipmentQuality{FUNCTION_EQUIP_QUAILITY, HERO_VIEW, {.equip = std::pair(0, 2)}};
static const Door equipmentAwakening{FUNCTION_EQUIP_AWAKEN, HERO_VIEW, {.equip = std::pair(0, 3)}};
static const Door artifacts{FUNCTION_ARTIFACT_ATTR, HERO_VIEW, {.artifact = std::pair(0, 1)}};
static const Door artifactLevels{FUNCTION_SPECIAL_EQUIP_STRONG, HERO_VIEW, {.artifact = std::pair(0, 2)}};
static const Door artifactQuality{FUNCTION_SPECIAL_EQUIP_QUAILITY, HERO_VIEW, {.artifact = std::pair(0, 3)}};
static const Door artifactRefining{FUNCTION_SPECIAL_EQUIP_AWAKEN, HERO_VIEW, {.artifact = std::pair(0, 3)}};
static const Door artifactGems{FUNCTION_SPECIAL_EQUIP_FUSHI, HERO_VIEW, {.artifact = std::pair(0, 4)}};

namespace heroes {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_EQUIPMENT = 4231,
    TEXT_MASTER = 990118,
    // titles of the pages
    TEXT_ABILITY = 4069,
    TEXT_EVOLUTION = 4001,
    TEXT_TALENT = 48494,
    TEXT_STARS = 4004,
    TEXT_BREAKTHROUGH = 4008,
    TEXT_BONDS = 3002034,
    TEXT_GUARDIANS = 4075,
    TEXT_STRENGTHENING = 9,
    TEXT_QUALITY = 990002,
    TEXT_AWAKENING = 990117,
    TEXT_REFINING = 990126,
    TEXT_ARTIFACT = 4007,
    TEXT_GEMS = 48576,
};

constexpr Size WINDOW{960, 562};
constexpr float TAB = 158;
constexpr Vec2 AREA{14, 4};    // position of the window
constexpr Vec2 PANEL{424, 24}; // within the window
constexpr float PROGRESS = 120;
constexpr std::optional<int> NO_TAB;             // nobody has asked for one
constexpr int64_t STAR_STEPS[] = {20960, 20970}; // of the tutorial

/// Adds a thin progress bar at the bottom of a tab. Returns the part that grows.
vz::Node* showProgress(vz::Node& tab)
{
    constexpr float HEIGHT = 4;
    constexpr Vec2 at{14, 10}; // over the glow at the tab's bottom
    tab.add<vz::ColorRect>({.at = at - Vec2{1, 1}, .anchor = {0, 0}, .z = 4}, Size{PROGRESS + 2, HEIGHT + 2},
                           vz::Color(0x120c2c, 200));
    return tab.add<vz::ColorRect>({.at = at, .anchor = {0, 0}, .z = 5}, Size{0, HEIGHT}, vz::Color(0xffc531));
}

}

// --- opening

void HeroView::build()
{
    app.roleModel->setHeroView(true); // until the screen closes, no message tells of the whole team's power
    model_ = std::make_shared<SlayersModel>();
    listHeroes();
    if (auto model = hero())
        compareFromNow(*model);

    showBg("ui/bg_roster");
    ground_ = addDesignNode(*this);
    showHeader();
    auto window = kit::panel(*ground_, {.at = AREA, .anchor = {0, 0}}, WINDOW);
    showDetail(*window);
    area_ = ground_->add<Node>({.at = AREA, .anchor = {0, 0}, .z = 2}, WINDOW);
    showTabs();
    attach(vz::make<GrowthFeedback>(
        GrowthFeedback::Screen{.model = *model_,
                               .badge = *badge_,
                               .detail = *detail_,
                               .hero = [this] { return hero(); },
                               .isCovered = [this] { return isCovered_; },
                               .shine = [this](std::function<void()> done) { shine(std::move(done)); }}));
    listenToEvents();
    open();
}

void HeroView::showDetail(Node& window)
{
    detail_ = window.add({.at = {32, 28}, .anchor = {0, 0}}, vz::make<HeroAttrDetailPanel>(/*isOwn=*/true));
    app.attrStyleType1 = std::make_shared<AttrStyleType1>(detail_); // shows over this panel what an upgrade has brought
    detail_->onOtherHero = [this](int step) { turn(step); };
    detail_->onGear = [this](Gear gear, int position) { showGear(gear, position, NO_TAB); };
    detail_->addFunction(text(TEXT_MASTER), [this] {
        if (auto model = hero(); model && app.roleModel->conditionsTest(FUNCTION_EQUIP_STRONG, RoleModel::TellIfLocked))
            app.scene->openPanel(EQUIP_MASTER_DIALOG, model->entry(), model_);
    });
    detail_->addFunction(text(WORD_HERO_CARD), [this] {
        if (auto model = hero())
            app.scene->openPanel(CARD_PANEL, {.hero = std::make_shared<HeroModel>(*model)});
    });
    detail_->addFunction(text(WORD_HERO_TALK), [this] {
        if (auto model = hero())
            vz::make<HeroDiscussPanel>(model->entry(), model_)->open(this);
    });
}

/// Only what grows from now on is announced.
void HeroView::compareFromNow(const HeroModel& hero)
{
    model_->setOldHeroData(&hero);
    model_->setHeroData(hero);
}

/// Lists the heroes that the arrows go through: the main line-up, or all heroes if the player has opened one who isn't
/// in it. A player who has chosen the hero from a list of one vocation sees only heroes of that vocation.
void HeroView::listHeroes()
{
    auto& role = *app.roleModel;
    std::vector<int64_t> all, lineUp;
    for (auto each : role.getAllHeroes()) // also those whom the player can get for soul stones
        all.push_back(each->entry());
    for (auto each : role.getOrderHeroesData()) // in the same order, but only those whom the player has
        if (vz::contains(role.getLineInfo(), each->entry()))
            lineUp.push_back(each->entry());
    bool isOutside = param_.hero_entry && !vz::contains(lineUp, param_.hero_entry);
    heroes_ = isOutside || lineUp.empty() ? all : lineUp;
    bool isOneVocation = param_.hero_entry && param_.hero_type != ALL_HERO;
    if (isOneVocation)
        std::erase_if(heroes_, [&](int64_t entry) {
            return role.getHeroModeByEntry(entry)->info().vocation_id() != param_.hero_type;
        });
    if (heroes_.empty()) // none of them has this vocation
        heroes_ = all;
    auto wanted = std::ranges::find(heroes_, param_.hero_entry);
    index_ = wanted == heroes_.end() ? 0 : static_cast<size_t>(wanted - heroes_.begin());
}

void HeroView::showHeader()
{
    header_ = attach(vz::make<PublicPanel>(PublicPanel::Options{
        .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY}, .backCall = [this] { onClose(); }, .hideBg = true}));
    header_->getResWidgetByIndex(0)->setBtnVisible(false); // the gold has no plus button here
    header_->showEnterAction();
    constexpr int64_t BACK_STEPS[] = {10014, 10290, 900030, 900070}; // of the tutorial
    for (int64_t step : BACK_STEPS)
        app.guideModel->setCheckPoint(step, header_->backBtn(), FUNCTION_HERO);
    float left = std::max(0.f, (size.w - DESIGN_SIZE.w) / 2);
    badge_ = add<AbilityBadge>({.at = {left + 20, DESIGN_SIZE.h - 33}, .anchor = {0, .5f}, .z = 3});
}

void HeroView::showTabs()
{
    for (int64_t title : {WORD_HEROES, int64_t{TEXT_EQUIPMENT}}) {
        auto top = static_cast<TopTab>(topTabs_.size());
        auto tab = kit::topTab(text(title), 148);
        area_->add({.at = {PANEL.x + 90 + 154 * static_cast<float>(top), WINDOW.h - 54}}, tab);
        tab->onClick = [this, top] { chooseTopTab(top); };
        topTabs_.push_back(tab.get());
    }
    topDot_ = kit::dot(*topTabs_[Hero]);
    column_ = area_->add<vz::TabGroup<Page>>({.at = {WINDOW.w - 6, WINDOW.h - 20}},
                                             vz::TabGroup<Page>::Options{.column = true, .gap = 10},
                                             [](const Page& page, int) { return rightTab(text(page.title), TAB); });
    column_->onLook = kit::styleTab;
    column_->beforeChange = [](const Page& page) {
        return !page.function || app.roleModel->conditionsTest(page.function, RoleModel::TellIfLocked);
    };
    column_->onChange = [this](const Page& page) { showPage(page); };
}

void HeroView::listenToEvents()
{
    auto& events = app.events;
    listen(events, HEROES_CHANGED, &HeroView::refresh);
    listen(events, NEW_HERO, [this] { // perhaps the one shown
        if (!isCovered_)
            onFocus();
    });
    listen(events, HERO_EQUIP_CHANGED, &HeroView::refresh);
    listen(events, ARTIFACT_CHANGED, &HeroView::refresh);
    listen(events, HERO_RED_POT_REFRESH, [this](int64_t entry) {
        if (auto model = hero(); model && model->entry() == entry)
            refreshDots();
    });
    for (auto event : {HERO_VIEW_RED_POT_REFRESH, FETTER_CHANGED})
        listen(events, event, [this] {
            if (auto model = hero())
                model->calRedPot();
        });
    listen(events, ITEM_INFO_CHANGED, [this] {
        if (auto model = hero())
            model->calRedPot();
    });
    listen(events, EQUIP_ITEM_CLICK,
           [this](const SlotClick& click) { showGear(Gear::Equip, click.position, click.tab_index); });
    listen(events, ARTIFACT_ITEM_CLICK,
           [this](const SlotClick& click) { showGear(Gear::Artifact, click.position, click.tab_index); });
    listenToTouchLocks();
}

/// An upgrade whose result covers the screen locks it, until its reply has come or the server has refused something.
void HeroView::listenToTouchLocks()
{
    listen(app.events, HERO_VIEW_SHOW_TOUCH_LAYER, [this](bool locks) { enableTouch(!locks); });
    constexpr vz::Event<> REPLIES[] = {HERO_EVOLUTION, HERO_UPSTAR, HERO_EQUIP_UPGRADE, HERO_EQUIP_AWAKEN};
    for (auto reply : REPLIES)
        listen(app.events, reply, [this] { enableTouch(true); });
    listen(app.events, HERO_VIEW_SOCKECT_ERROR, [this] { enableTouch(true); });
}

/// Shows what was asked for, then slides everything in.
void HeroView::open()
{
    if (auto model = hero()) {
        detail_->updatePanelData(*model);
        badge_->setAbility(model->ability());
    }
    if (param_.equip)
        showGear(Gear::Equip, param_.equip->first, param_.equip->second);
    else if (param_.artifact)
        showGear(Gear::Artifact, param_.artifact->first, param_.artifact->second);
    if (!column_->count()) // nothing else was asked for, or it is still locked
        showFunctions(std::max(0, param_.tab - 1));

    // Touches are ignored until the animation is over.
    constexpr float ENTERS = .2f;
    detail_->scale = {.9f, .9f};
    detail_->opacity = 0;
    detail_->run(vz::spawn(vz::fadeIn(ENTERS), vz::scaleTo(1, ENTERS, vz::Ease::BackOut)));
    float home = badge_->position.x;
    badge_->position.x = -badge_->size.w - size.w / 2;
    badge_->run(seq(vz::wait(ENTERS), vz::moveTo({home, badge_->position.y}, .2f, vz::Ease::BounceOut)));
    enableTouch(false);
    area_->position.x = DESIGN_SIZE.w;
    area_->visible = false;
    showRightAction(ENTERS);
}

/// Slides tabs and panel in from the right after a delay. Then the player can tap, and the tutorial goes on.
void HeroView::showRightAction(float delay)
{
    constexpr int MOVING = 1; // a tag, shared with the movement in `onClose`, which replaces this one
    area_->run(seq(vz::wait(delay), vz::show(), vz::moveTo(AREA, .38f, vz::Ease::BounceOut), vz::call([this] {
                       enableTouch(true);
                       guideCheck();
                   })),
               MOVING);
}

/// Lets the tutorial point at the tabs, and at the button that raises the level.
void HeroView::guideCheck()
{
    constexpr std::pair<int64_t, int64_t> STEPS[] = {
        {FUNCTION_HERO_EVOLUTION, 10012}, {FUNCTION_HERO_BREAK, 20710}, {FUNCTION_HERO_STAR_UP, 20940}};
    auto point = [](int64_t step, Node* node) {
        app.guideModel->setCheckPoint(step, node, FUNCTION_HERO);
        app.guideModel->check(step);
    };
    for (auto& [function, step] : STEPS)
        if (auto page = std::ranges::find(pages_, function, &Page::function); page != pages_.end())
            point(step, column_->tab(static_cast<int>(page - pages_.begin())));

    auto levelPanel = dynamic_cast<HeroUpgradePanel*>(panel_.get());
    if (!levelPanel)
        return;
    constexpr int64_t LEVEL_UP = 10190;
    auto button = levelPanel->levelUpButton();
    // Only worth a lesson if the hero is behind and the player has potions for several levels.
    if (button && hero()->calLevelUp())
        point(LEVEL_UP, button);
    else
        app.guideModel->skipStep(LEVEL_UP);
}

// --- leaving

void HeroView::onFocus()
{
    isCovered_ = false;
    refresh();
    if (auto model = hero()) {
        badge_->setAbility(model->ability());
        compareFromNow(*model); // changes made on other screens aren't announced here
        model->calRedPot();
    }
}

double HeroView::onLoseFocus()
{
    isCovered_ = true;
    app.guideModel->unsetCheckPoint(FUNCTION_HERO); // the tutorial can't point at this screen any more
    return BaseView::onLoseFocus();
}

/// With these the screen opens again at the same hero and tab.
std::any HeroView::arguments() const
{
    auto now = param_;
    if (index_ < heroes_.size())
        now.hero_entry = heroes_[index_];
    now.equip = now.artifact = {};
    now.tab = (top_ == Hero ? column_->chosen() : functionTab_) + 1;
    if (top_ == Equipment)
        (gear_ == Gear::Equip ? now.equip : now.artifact) = std::pair(position_, column_->chosen() + 1);
    return HERO_VIEW.with(now);
}

void HeroView::left()
{
    badge_->removeGain();
    app.roleModel->setHeroView(false);
}

void HeroView::onClose()
{
    constexpr int LEAVING = 1; // a tag, so that it runs only once
    area_->run(vz::moveTo({DESIGN_SIZE.w, AREA.y}, .2f, vz::Ease::BounceIn), LEAVING);
    badge_->run(vz::fadeOut(.2f), LEAVING);
    detail_->run(vz::fadeOut(.2f), LEAVING);
    delay(
        .3, [this] { pop(); }, LEAVING);
}

// --- the hero

/// Touches are ignored until the animation of the new star is over.
void HeroView::shine(std::function<void()> done)
{
    auto stars = dynamic_cast<HeroStarUpPanel*>(panel_.get());
    if (!stars)
        return done();
    enableTouch(false);
    stars->playEffects([this, done = std::move(done)] {
        enableTouch(true);
        done();
    });
}

HeroModel* HeroView::hero() const
{
    return index_ < heroes_.size() ? app.roleModel->getHeroModeByEntry(heroes_[index_]) : nullptr;
}

void HeroView::turn(int by)
{
    if (heroes_.size() < 2)
        return;
    index_ = (index_ + heroes_.size() + static_cast<size_t>(by)) % heroes_.size();
    auto model = hero();
    badge_->removeGain();
    badge_->setAbility(model->ability());
    compareFromNow(*model);
    detail_->updatePanelData(*model);
    showPage(column_->value());
    model->calRedPot();
}

void HeroView::refresh()
{
    if (auto model = hero())
        detail_->updatePanelData(*model);
}

void HeroView::refreshDots()
{
    auto model = hero();
    if (!model)
        return;
    topDot_->visible = model->isHeroOwned() && model->canHeroUpdate();
    for (size_t i = 0; i < dots_.size(); i++)
        dots_[i]->visible = model->isHeroOwned() && pages_[i].hasDot(*model);
    for (auto& [bar, progress] : progress_) {
        auto [now, full] = (model->*progress)();
        bar->size.w =
            PROGRESS * std::clamp(static_cast<float>(now) / static_cast<float>(std::max<int64_t>(1, full)), 0.f, 1.f);
    }
}

// --- the ways to grow

std::vector<HeroView::Page> HeroView::functionPages()
{
    auto dot = [](int kind) { return [kind](HeroModel& hero) { return hero.getHeroRedPot(kind); }; };
    // The names of the last two panels are crossed: HeroFriendPanel has the bonds, HeroFetterPanel the friendships.
    return {
        {TEXT_ABILITY, 0, dot(HERO_LV_UP_RED_POT), panel<HeroUpgradePanel>(), &HeroModel::getLevelProgressValue},
        {TEXT_EVOLUTION, FUNCTION_HERO_EVOLUTION, dot(HERO_EVO_RED_POT), panel<HeroEvolutionNew>(),
         &HeroModel::getUpgradeProgressValue},
        {TEXT_TALENT, FUNCTION_NEW_TAlENT, dot(HERO_TALENT_RED_POT), panel<HeroTalentPanel>(),
         &HeroModel::getTalentProgressValue},
        {TEXT_STARS, FUNCTION_HERO_STAR_UP, dot(HERO_STAR_UP_RED_POT), panel<HeroStarUpPanel>(),
         &HeroModel::getStarProgressValue},
        {TEXT_BREAKTHROUGH, FUNCTION_HERO_BREAK, dot(HERO_ADVANCE_RED_POT), panel<ExpoPanel>(),
         &HeroModel::getAdvanceProgressValue},
        {TEXT_BONDS, FUNCTION_HERO_FETTER, dot(HERO_FETTER_RED_POT), panel<HeroFriendPanel>()},
        {TEXT_GUARDIANS, FUNCTION_HERO_FRIENDSHIP, dot(HERO_FRIEND_SHIP_RED_POT), panel<HeroFetterPanel>()},
    };
}

template<class Panel>
HeroView::Page HeroView::gearPage(int64_t title, int64_t function, int dot, typename Panel::Tab tab,
                                  HeroModel::Progress (HeroModel::*progress)() const)
{
    // Dots count slots from 1.
    return {title, function, [this, dot](HeroModel& hero) { return hero.getHeroEquipRedPot(dot, position_ + 1); },
            [this, tab] { return vz::make<Panel>(hero()->entry(), *model_, position_, tab); }, progress};
}

/// The tabs for a piece of equipment. Refining is unlocked together with awakening.
std::vector<HeroView::Page> HeroView::equipPages()
{
    using Panel = HeroEquipPanel;
    constexpr int NO_DOT = 0; // refining has no red dot
    return {gearPage<Panel>(TEXT_STRENGTHENING, FUNCTION_EQUIP_STRONG, HERO_EQUIP_STRONG_LV_UP, Panel::Strengthen,
                            &HeroModel::getEquipIntensifyProgressValue),
            gearPage<Panel>(TEXT_QUALITY, FUNCTION_EQUIP_QUAILITY, HERO_EQUIP_QUALITY_RED_POT, Panel::Quality,
                            &HeroModel::getEquipUpgradeProgressValue),
            gearPage<Panel>(TEXT_AWAKENING, FUNCTION_EQUIP_AWAKEN, HERO_EQUIP_AWAKEN_RED_POT, Panel::Awaken),
            gearPage<Panel>(TEXT_REFINING, FUNCTION_EQUIP_AWAKEN, NO_DOT, Panel::Refine)};
}

std::vector<HeroView::Page> HeroView::artifactPages()
{
    using Panel = HeroArtifactPanel;
    return {gearPage<Panel>(TEXT_ARTIFACT, FUNCTION_ARTIFACT_ATTR, HERO_ARTIFACT_ATTR_RED_POT, Panel::Wear),
            gearPage<Panel>(TEXT_STRENGTHENING, FUNCTION_SPECIAL_EQUIP_STRONG, HERO_ARTIFACT_STRONG_RED_POT,
                            Panel::Strengthen, &HeroModel::getArtifactStrongProgressValue),
            gearPage<Panel>(TEXT_REFINING, FUNCTION_SPECIAL_EQUIP_AWAKEN, HERO_ARTIFACT_REFINE_RED_POT, Panel::Refine,
                            &HeroModel::getArtifactRefineProgressValue),
            gearPage<Panel>(TEXT_GEMS, FUNCTION_SPECIAL_EQUIP_FUSHI, HERO_ARTIFACT_FUSHI_RED_POT, Panel::Gems,
                            &HeroModel::getEquipFushiProgressValue)};
}

void HeroView::chooseTopTab(TopTab top)
{
    if (top == top_)
        return;
    if (top == Hero)
        showFunctions(functionTab_);
    else if (app.roleModel->conditionsTest(FUNCTION_EQUIP_STRONG, RoleModel::TellIfLocked))
        showGear(Gear::Equip, 0, NO_TAB);
}

void HeroView::showFunctions(int tab)
{
    top_ = Hero;
    gear_ = Gear::None;
    detail_->setSelected(Gear::None);
    showPages(functionPages(), tab);
}

/// Shows a slot of equipment or artifacts. `tab` counts from 1. Without `tab`, the one that is open stays open if the
/// slot before was of the same kind; else the first one opens.
void HeroView::showGear(Gear gear, int position, std::optional<int> tab)
{
    if (!app.roleModel->conditionsTest(gear == Gear::Equip ? FUNCTION_EQUIP_STRONG : FUNCTION_ARTIFACT_ATTR,
                                       RoleModel::TellIfLocked))
        return;
    if (top_ == Hero)
        functionTab_ = std::max(0, column_->chosen()); // `chooseTopTab` comes back to it
    bool isSameKind = top_ == Equipment && gear == gear_;
    int index = tab ? *tab - 1 : isSameKind ? column_->chosen() : 0;
    top_ = Equipment;
    gear_ = gear;
    position_ = position;
    detail_->setSelected(gear, position);
    showPages(gear == Gear::Equip ? equipPages() : artifactPages(), index);
}

/// Fills the column with these pages. If the tab is still locked, the first one opens.
void HeroView::showPages(std::vector<Page> pages, int tab)
{
    for (int i = 0; i < static_cast<int>(topTabs_.size()); i++)
        kit::styleTab(*topTabs_[static_cast<size_t>(i)], i == top_);
    tab = std::clamp(tab, 0, static_cast<int>(pages.size()) - 1);
    auto function = pages[static_cast<size_t>(tab)].function;
    if (function && !app.roleModel->conditionsTest(function, RoleModel::TellIfLocked))
        tab = 0;
    dots_.clear();
    progress_.clear();
    pages_ = std::move(pages);
    column_->fill(pages_, tab);
    for (int i = 0; i < column_->count(); i++) {
        auto& page = pages_[static_cast<size_t>(i)];
        auto& button = *column_->tab(i);
        auto dot = kit::dot(button);
        dot->position.x -= 14;
        dots_.push_back(dot);
        bool isLocked = page.function && !app.roleModel->isOpen(page.function);
        if (isLocked)
            button.add<vz::Sprite>({.at = {22, button.size.h / 2}, .z = 4}, "ui/func_lock")->size = {28, 28};
        else if (page.progress)
            progress_.emplace_back(showProgress(button), page.progress);
    }
    refreshDots();
}

/// Shows the page's panel. The tutorial can point at its button for a new star.
void HeroView::showPage(const Page& page)
{
    badge_->removeGain();
    if (panel_)
        panel_->remove();
    if (!hero())
        return;
    auto made = page.make();
    panel_ = made;
    area_->add({.at = PANEL, .anchor = {0, 0}, .z = 1}, made);
    auto stars = dynamic_cast<HeroStarUpPanel*>(made.get());
    if (stars && stars->starBtn())
        for (int64_t step : STAR_STEPS) {
            app.guideModel->setCheckPoint(step, stars->starBtn(), FUNCTION_HERO);
            app.guideModel->check(step);
        }
}

}
