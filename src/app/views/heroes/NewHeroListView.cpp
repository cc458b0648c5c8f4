#include "app/views/heroes/NewHeroListView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/heroes.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/lineup.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/home/Door.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/entrance.h"
#include "app/views/common/rightTab.h"
#include "app/views/common/stage.h"
#include "table/growth.pb.h"
#include "vz/runInstead.h"

static const vz::RegisterScreen<heroes::NewHeroListView> registration{NEW_HERO_LIST_VIEW};
static const Door door{FUNCTION_HERO, NEW_HERO_LIST_VIEW};
// Ways of upgrading a hero: the player first chooses one.
static const Door levels{FUNCTION_HERO_LV_UP, NEW_HERO_LIST_VIEW};
static const Door grades{FUNCTION_HERO_EVOLUTION, NEW_HERO_LIST_VIEW};
static const Door talents{FUNCTION_NEW_TAlENT, NEW_HERO_LIST_VIEW};
static const Door stars{FUNCTION_HERO_STAR_UP, NEW_HERO_LIST_VIEW};
static const Door breakthroughs{FUNCTION_HERO_BREAK, NEW_HERO_LIST_VIEW};
static const Door bonds{FUNCTION_HERO_FETTER, NEW_HERO_LIST_VIEW};
static const Door friendships{FUNCTION_HERO_FRIENDSHIP, NEW_HERO_LIST_VIEW};

namespace heroes {

using vz::Size;

namespace {

constexpr float FOOTER = 80, HEADER = 62, TABS_WIDTH = 186;
// Two rows; each card is half a card further right than the one before, which is in the other row
constexpr float COLUMN = 115, ROW = 230;
constexpr float MOVING = .3f;
constexpr int64_t ALL_TAB = 0; // the tab for all heroes; the others have the number of a vocation

enum Text : int64_t { TEXT_PAGE = 4000, TEXT_POWER = 990007, TEXT_HOLD = 990610 };

int64_t titleOf(int64_t vocation)
{
    constexpr int64_t TITLES[] = {2737, 2738, 2739, 2740, 2741};
    return TITLES[vocation];
}

// Steps of the tutorial that begin on this screen.
constexpr int64_t FIRST_HERO_STEPS[] = {10011, 10180, 10220, 10260, 900020, 900140};
constexpr int64_t STRONGEST_STEPS[] = {20410, 20650, 20700, 20810, 20930, 30010};
constexpr int64_t LINE_UP_STEPS[] = {10140, 10158, 20010};
constexpr int64_t CALL_STEP = 20001, AFTER_CALL_STEP = 20010;

int64_t strongestOfLineUp()
{
    const HeroModel* strongest = nullptr;
    for (int64_t entry : app.roleModel->getLineInfo())
        if (auto hero = app.roleModel->getHeroByHeroEntry(entry); hero)
            if (!strongest || hero->ability() >= strongest->ability())
                strongest = hero;
    return strongest ? strongest->entry() : 0;
}

}

void NewHeroListView::build()
{
    showBg("ui/bg_roster");
    fetters_ = app.roleModel->getLineHeroFetterInfo();
    strongest_ = strongestOfLineUp();
    attach(
        vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(TEXT_PAGE),
                                                   .resType = {ITEM_DIAMOND_ENTRY, ITEM_GOLD_ENTRY, ITEM_ENERGY_ENTRY},
                                                   .backCall = [this] { leave(); }}))
        ->setBackAction(false); // the header stays while `leave` slides the cards out
    add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 2}, "ui/bottom", Size{size.w, FOOTER});
    footer_ = add<Node>({.anchor = {0, 0}, .z = 3}, Size{size.w, FOOTER});
    // No button is drawn: only the tutorial leads to the line-up from here.
    lineUpGuide_ = add<Node>({.at = {58, 140}, .anchor = {.5f, .5f}}, Size{80, 80});

    list_ = add<vz::ScrollView>({.at = {0, FOOTER}, .anchor = {0, 0}, .z = 1},
                                Size{size.w - TABS_WIDTH, size.h - FOOTER - HEADER}, vz::ScrollView::Way::Sideways);
    kit::edge(*this, size.w - TABS_WIDTH, FOOTER, size.h - FOOTER - HEADER)->z = 2;
    showTabs();
    listenToEvents();
    after(MOVING, [this] { setLineUpGuidePoint(); });
}

void NewHeroListView::showTabs()
{
    tabs_ = add<vz::TabGroup<int64_t>>(
        {.at = {size.w - TABS_WIDTH + 10, size.h - HEADER - 30}, .z = 2},
        vz::TabGroup<int64_t>::Options{.column = true, .gap = 18}, [](int64_t vocation, int) {
            return rightTab(text(titleOf(vocation)), TABS_WIDTH - 24, fmt::format("ui/card_job_{}", vocation));
        });
    tabs_->onLook = kit::styleTab;
    tabs_->onChange = [this](int64_t vocation) { fill(vocation); };
    tabs_->fill({ALL_TAB, ATTACK_HERO, DEFEND_HERO, CONTROL_HERO, SPELL_HERO});
}

void NewHeroListView::listenToEvents()
{
    // Comes with every single upgrade, on the screens above this one: the list is only rebuilt when the player returns.
    listen(app.events, HEROES_CHANGED, [this] { hasChanged_ = true; });
    listen(app.events, LINE_CHANGE, &NewHeroListView::rebuild);
    listen(app.events, PLAYER_INFO_CHANGED, &NewHeroListView::showSum); // a new line-up changes the power
    listen(app.events, HEROE_CARDS_ENOUGH, &NewHeroListView::rebuild);
    listen(app.events, NEW_HERO, &NewHeroListView::showNewHero);
}

void NewHeroListView::onFocus()
{
    if (hasChanged_)
        rebuild();
}

double NewHeroListView::onLoseFocus()
{
    app.guideModel->unsetCheckPoint(FUNCTION_HERO_LIST); // the tutorial can't point at this screen any more
    return BaseView::onLoseFocus();
}

void NewHeroListView::leave()
{
    vz::runInstead(*tabs_, vz::moveBy({TABS_WIDTH, 0}, MOVING));
    vz::runInstead(*list_, seq(vz::moveBy({size.w + 50, 0}, MOVING, vz::Ease::SineOut), vz::call([this] { pop(); })));
}

// --- the cards

void NewHeroListView::rebuild()
{
    hasChanged_ = false;
    model_.dealDatas(); // loads the heroes
    fill(tabs_->value());
}

/// Adds one card per frame, so that the screen opens at once.
void NewHeroListView::fill(int64_t vocation)
{
    auto [entries, lacking] = model_.getHeroListByTab(vocation);
    entries.insert(entries.end(), lacking.begin(), lacking.end());
    list_->content()->removeChildren();
    list_->setContentSize(
        {std::max(list_->size.w, 40 + COLUMN * static_cast<float>(entries.size() + 1)), list_->size.h});
    list_->scrollTo(0);
    filling_.stop();
    showCard(0, entries);
    showSum();
}

/// Adds a card, and on the next frame the one after it.
void NewHeroListView::showCard(int index, const HeroListModel::Entries& entries)
{
    if (index >= static_cast<int>(entries.size()))
        return;
    auto& entry = entries[static_cast<size_t>(index)];
    bool isLower = index % 2;
    float upper = (list_->size.h + ROW) / 2;
    bool hasBondWithLineup = fetters_.contains(entry.info().entry());
    auto item = list_->content()->add<NewHeroListItem>(
        {.at = {40 + COLUMN * static_cast<float>(index + 1), isLower ? upper - ROW : upper}}, entry, hasBondWithLineup);
    item->onClick = [this, entry] { choose(entry); };
    item->onHold = [entry = entry.info().entry()] {
        if (auto hero = app.roleModel->getHeroModeByEntry(entry))
            app.scene->pushView(HAND_BOOK_VIEW, {.heroes = {std::make_shared<HeroModel>(*hero)}});
    };
    growIn(*item, [this, item] { setGuidePoints(*item); });
    filling_ = nextFrame([this, index, entries] { showCard(index + 1, entries); });
}

/// Calls a hero for whom there are enough stones; opens the screen of any other.
void NewHeroListView::choose(const HeroListModel::Entry& entry)
{
    if (entry.stone && entry.stone->canActive)
        app.roleModel->heroActiveReq(entry.info().entry());
    else // there the player can browse the heroes of the chosen tab
        app.scene->pushView(HERO_VIEW, {.hero_entry = entry.info().entry(),
                                        .hero_type = tabs_->value() == ALL_TAB ? int64_t(ALL_HERO) : tabs_->value()});
}

/// A hero who comes while another screen is open is shown there.
void NewHeroListView::showNewHero(const msg::HeroRecord& hero)
{
    if (app.scene->getTopView() != this) {
        hasChanged_ = true;
        return;
    }
    rebuild();
    if (auto model = app.roleModel->getHeroByHeroEntry(hero.entry()))
        app.scene->openPanel(CARD_PANEL, {.hero = std::make_shared<HeroModel>(*model), .isNew = true, .closed = [] {
                                              app.guideModel->check(AFTER_CALL_STEP);
                                          }});
}

/// Adds a name and its value to the bar at the bottom. Returns where the value ends.
static float addFact(vz::Node& footer, float x, int64_t name, const std::string& value, vz::Color color)
{
    auto label = kit::label(footer, {.at = {x, 34}, .anchor = {0, .5f}}, text(name),
                            style::LABEL.sized(19).colored(vz::Color(0xb9c8ff)));
    auto number = kit::label(footer, {.at = {x + label->size.w + 10, 34}, .anchor = {0, .5f}}, value,
                             style::LABEL.sized(22).colored(color));
    return number->position.x + number->size.w;
}

void NewHeroListView::showSum()
{
    auto all = model_.getAllHerosData();
    auto owned = std::ranges::count_if(all, [](auto& entry) { return entry.hero != nullptr; });
    auto ready = std::ranges::count_if(all, [](auto& entry) { return entry.stone && entry.stone->canActive; });
    footer_->removeChildren();
    constexpr vz::Color SHINING{0xffe98a};
    float x = addFact(*footer_, 34, WORD_OWNED, fmt::format("{} / {}", owned, all.size()), style::CREAM);
    float length = std::clamp(250 - (DESIGN_SIZE.w - size.w), 110.f, 250.f); // shorter on narrow screens
    auto bar = kit::bar(*footer_, {.at = {x + 16, 34}, .anchor = {0, .5f}}, kit::Bar::Experience, {length, 24});
    bar->setPercent(100 * static_cast<float>(owned) / static_cast<float>(std::max<size_t>(all.size(), 1)));
    x = addFact(*footer_, x + length + 56, WORD_CAN_CALL, std::to_string(ready), SHINING);
    addFact(*footer_, x + 60, TEXT_POWER, std::to_string(app.roleModel->getTotalAbility()), SHINING);
    kit::label(*footer_, {.at = {footer_->size.w - 24, 34}, .anchor = {1, .5f}}, text(TEXT_HOLD),
               style::LABEL.sized(16).colored(vz::Color(0xb9c8ff)));
}

void NewHeroListView::openLineUp()
{
    if (!app.roleModel->conditionsTest(FUNCTION_LINE))
        return;
    hasChanged_ = true; // builds new cards when the player returns, so that the tutorial can point at them again
    app.scene->pushView(LINE_VIEW);
}

// --- the tutorial

/// Begins steps of the tutorial that point at this card.
void NewHeroListView::setGuidePoints(NewHeroListItem& item)
{
    auto& guide = *app.guideModel;
    auto point = [&](int64_t step) {
        guide.setCheckPoint(step, &item, FUNCTION_HERO_LIST, [this, entry = item.entry()] { choose(entry); });
    };
    auto begin = [&](auto& steps) {
        for (int64_t step : steps) {
            point(step);
            guide.check(step);
        }
    };
    int64_t hero = item.entry().info().entry();
    if (hero == HERO_ENTRY_BRENO)
        begin(FIRST_HERO_STEPS);
    if (hero == strongest_)
        begin(STRONGEST_STEPS);
    if (hero != HERO_ENTRY_OSGRAVE)
        return;
    point(CALL_STEP);
    bool hasHero = item.entry().hero != nullptr;
    if (guide.getLastGuideId() == CALL_STEP && !hasHero) { // only then, as the list scrolls to the card
        list_->scrollToChild(item);
        guide.check(CALL_STEP);
    }
}

/// Begins steps that lead to the line-up. If the player already has the hero who is to be called, that step is over.
void NewHeroListView::setLineUpGuidePoint()
{
    auto& guide = *app.guideModel;
    if (guide.getLastGuideId() == CALL_STEP && app.roleModel->getHeroByHeroEntry(HERO_ENTRY_OSGRAVE))
        guide.setLastGuideId(AFTER_CALL_STEP);
    for (int64_t step : LINE_UP_STEPS) {
        guide.setCheckPoint(step, lineUpGuide_, FUNCTION_HERO_LIST, [this] { openLineUp(); });
        guide.check(step);
    }
}

}
