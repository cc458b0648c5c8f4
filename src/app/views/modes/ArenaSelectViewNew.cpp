/*
 * Builds a scrolling two-column hub of game modes, where tapping a card opens its mode. A fixed
 * table gives each mode its picture, its tutorial steps and, for some, a function that words a
 * current bonus or activity; the table is filtered before cards are made from it. Building lays
 * the cards out once and scrolls to the one the tutorial needs next. Each gain of focus unlocks
 * tapping, refreshes the red points and replays the entrance, after which the tutorial may point
 * at a card; losing focus withdraws those pointers.
 */
#include "app/views/modes/ArenaSelectViewNew.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/modes.h"
#include "app/models/RoleBase.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/rules/bonusHours.h"
#include "app/rules/explore.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/modes/hubs.h"
#include "table/functions.pb.h"
#include "vz/Audio.h"
#include "vz/Clock.h"
#include "vz/ranges.h"

static const vz::RegisterScreen<modes::ArenaSelectViewNew> registration{ARENA_SELECT_VIEW};
static const Door door{FUNCTION_TRAIN, ARENA_SELECT_VIEW};

namespace modes {

using vz::Size;
using vz::Vec2;

namespace {

constexpr Size CARD{480, 168};
constexpr float ROW = 175;
constexpr float HEADER = 70;

enum Text : int64_t { TEXT_TITLE = 150041, TEXT_TEAM_BONUS = 1318, TEXT_HALF_COST = 2644, TEXT_TIMES_POINTS = 48208 };

// The two offers are tested separately, so when their hours overlap the card gets two lines, and
// outside both it gets an empty string.
std::string explorationBonus()
{
    std::vector<std::string> lines;
    int64_t now = vz::Clock::get().serverTime();
    if (isInExploreHours(EXPLORE_HALF_TIME, now))
        lines.push_back(text(TEXT_HALF_COST));
    if (isInExploreHours(EXPLORE_DOUBLE_SCORE_TIME, now))
        lines.push_back(text(WORD_MATCH_DOUBLE_POINTS));
    return fmt::format("{}", fmt::join(lines, "\n"));
}

std::string teamBonus()
{
    return isBonusNow(TEAM_BONUS_HOURS, vz::Clock::get().serverTime()) ? text(TEXT_TEAM_BONUS) : "";
}

std::string arenaActivity()
{
    // A multiplier of 0 or 1 changes nothing for the player, so only 2 and up yields a line.
    int64_t times = app.role().getActivityDropValueByType(ACTIVITY_ARENAPOINTS);
    return times > 1 ? std::to_string(times) + text(TEXT_TIMES_POINTS) : "";
}

std::string pagodaActivity()
{
    int64_t times = app.role().getActivityDropValueByType(ACTIVITY_PARADISEBOX);
    return times > 1 ? fmt::format("{}{}{}", text(WORD_DROPS), times, text(WORD_TIMES_AS_MUCH)) : "";
}

/// The modes that get a card in this hub.
std::vector<Mode> shownModes()
{
    // Fields without a name: function, picture, and the steps of the tutorial that point at the card
    const std::vector<Mode> cards{
        {.function = FUNCTION_ARENA, .scene = "bg_arena", .guides = {20230}, .activity = arenaActivity},
        {FUNCTION_ROB_HOLY_PALACE, "bg_relic", {20350, 20470}},
        {.function = FUNCTION_PAGODA, .scene = "bg_paradise", .guides = {20500}, .activity = pagodaActivity},
        {FUNCTION_RESOURCE, "stage_map", {20776}},
        {FUNCTION_BOT, "mode_expedition", {31002}},
        {.function = FUNCTION_TEAM, .scene = "bg_team", .guides = {20780}, .bonus = teamBonus},
        {FUNCTION_MELEE, "bg_melee", {21060}},
        {.function = FUNCTION_EXPLORE_PALACE, .scene = "bg_explore", .guides = {20750}, .bonus = explorationBonus},
        {FUNCTION_DUNGEON, "kitchen", {30110}},
        {FUNCTION_TOWER, "bg_tower"},
        {FUNCTION_DAILY_TRAIN, "bg_trials"},
    };
    return availableCards(FUNCTION_TRAIN, cards);
}

}

void ArenaSelectViewNew::build()
{
    showBg("ui/bg_observatory");
    header_ = attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(TEXT_TITLE)}));
    showCards();
    scrollToGuide();
}

/// The scale at which two cards fit side by side, with their dots.
static float zoomOn(Size screen)
{
    return std::min(1.f, screen.w / (2 * CARD.w + 40));
}
float ArenaSelectViewNew::xOf(size_t place) const
{
    // Even places go left of the middle, odd ones right. On a screen 750 wide the zoom is .75, so
    // the centres lie 244 * .75 = 183 either side of 375, at 192 and 558.
    return size.w / 2 + (place % 2 ? 1.f : -1.f) * (CARD.w / 2 + 4) * zoomOn(size);
}

void ArenaSelectViewNew::showCards()
{
    auto modes = shownModes();
    // Rounds up, so an odd last card still gets its row: 11 cards make 6 rows and a content height
    // of 6 * 175 + 20 = 1070.
    size_t rows = (modes.size() + 1) / 2;
    list_ = add<vz::ScrollView>({.anchor = {0, 0}}, Size{size.w, size.h - HEADER});
    list_->setContentSize({size.w, ROW * static_cast<float>(rows) + 20});
    for (size_t i = 0; i < modes.size(); i++) {
        float x = xOf(i);
        // Heights count from the bottom, so the first row is measured down from the top of the
        // content; the content size must therefore be set before this. With 1070, row 0 is centred
        // at 1070 - 14 - 87.5 = 968.5.
        float y = list_->content()->size.h - 14 - ROW * (static_cast<float>(i / 2) + .5f);
        auto card = list_->content()->add<ModeCard>({.at = {x, y}, .anchor = {.5f, .5f}}, modes[i], CARD);
        card->scale = {zoomOn(size), zoomOn(size)};
        card->onTap = [this, card] { openMode(card->mode()); };
        cards_.push_back(card);
    }
}

/// Scrolls to the card that the tutorial will point at next.
void ArenaSelectViewNew::scrollToGuide()
{
    // Needs the cards to exist already. Without a next step the list stays where it is.
    auto step = app.configUtils->getNewPlayerGuideInfo(app.guideModel->getLastGuideId());
    for (auto card : cards_)
        if (step && vz::contains(card->mode().guides, step->nextid()))
            list_->scrollToChild(*card);
}

void ArenaSelectViewNew::onFocus()
{
    canClick_ = true;
    SmoothView::onFocus();
    header_->showEnterAction();
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::SCENE_TRIAL);
    vz::Audio::get().play("Mode_Sign");
    for (size_t i = 0; i < cards_.size(); i++) {
        cards_[i]->refreshRedPoint();
        playEntrance(i);
    }
}

static void letTutorialPointAt(const ModeCard& card)
{
    for (int64_t step : card.mode().guides) {
        app.guideModel->setCheckPoint(step, card.button(), FUNCTION_TRAIN);
        app.guideModel->check(step);
    }
}

/// A card slides in from its side of the screen. The tutorial points at it only when it has arrived.
void ArenaSelectViewNew::playEntrance(size_t place)
{
    constexpr float AWAY = 720;
    constexpr int ENTRANCE = 1; // tag: a new entrance replaces one that still runs
    auto card = cards_[place];
    bool isRight = place % 2;
    // Taken from the layout and not from the card's present x, since an interrupted entrance may
    // have left the card off to the side. The y never changes.
    Vec2 home{xOf(place), card->position.y};
    card->position = home + Vec2{isRight ? AWAY : -AWAY, 0};
    // The wait grows with the place, so cards arrive one after another: the first starts after .06
    // s, the eleventh after .66 s.
    card->run(seq(vz::wait(.06f * static_cast<float>(place + 1)), vz::moveTo(home, .1f),
                  vz::call([card] { letTutorialPointAt(*card); })),
              ENTRANCE);
}

double ArenaSelectViewNew::onLoseFocus()
{
    app.guideModel->unsetCheckPoint(FUNCTION_TRAIN);
    return SmoothView::onLoseFocus();
}

void ArenaSelectViewNew::openMode(const Mode& mode)
{
    // Reads and clears the flag in one go, so a second tap during the short delay below does
    // nothing.
    if (!std::exchange(canClick_, false)) // another one is about to open
        return;
    // Frees the cards again even if the mode is locked and the screen never loses focus.
    after(1, [this] { canClick_ = true; });
    // The function is copied into the closure because the mode is only a reference, and the
    // closure runs after this call has returned.
    if (app.role().conditionsTest(mode.function, RoleBase::TellIfLocked))
        after(.1, [function = mode.function] { Door::open(function); }); // lets the tap be seen
}

}
