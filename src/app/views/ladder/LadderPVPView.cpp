/*
 * Runs the live ladder screen: it shows the player's standing, daily boxes and last fights, and
 * leads from there through a search to a fight. Buttons send requests through `model_`, and the
 * answers come back as events, which store a new record or change the mode. `setMode` decides
 * which parts are visible and stops the timers of the mode before, so a mode change has to go
 * through it. `build` creates the widgets and listeners before it sends the first request.
 * Standing, boxes and fights are rebuilt with each record, while the opening hours are checked
 * again every ten seconds in normal mode.
 */
#include "app/views/ladder/LadderPVPView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/developer.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/ladder.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/rules/ladder.h"
#include "app/rules/profile.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/Marquee.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/RulePanel.h"
#include "app/views/ladder/LadderGradePanel.h"
#include "app/views/ladder/LadderLeftScrollPanel.h"
#include "app/views/ladder/LadderPanel.h"
#include "app/views/ladder/LadderRankingDialog.h"
#include "app/views/ladder/LadderResultPanel2.h"
#include "table/contests.pb.h"
#include "table/functions.pb.h"
#include "table/heroes.pb.h"
#include "vz/bits.h"
#include <fmt/ranges.h>

// Nothing below refers to these two objects: their constructors do the work. The ranking dialog
// pushes this screen by the same name, LADDER_PVP_VIEW.
static const vz::RegisterScreen<ladder::LadderPVPView> registration{LADDER_PVP_VIEW};
static const Door door{FUNCTION_LADDER_PVP, LADDER_PVP_VIEW};

namespace ladder {

using vz::Size;
using vz::Vec2;

namespace {

constexpr vz::Color PALE{0xb9c8ff}, BRIGHT{0xffe98a};
// Insets of the two season lines: they start 14 + 8 = 22 from the left, and lie 76 + 14 = 90 and
// 76 + 42 = 118 below the top.
constexpr float EDGE = 14, TOP = 76;

// Ids for `text`. A plain enum turns into int64_t by itself, so these ids can be passed wherever
// the shared WORD_ ids can, such as the caption in `addFunctions`.
enum Text : int64_t {
    TEXT_RULE = 1116,
    TEXT_START = 9071,
    TEXT_RULES = 9077,
    TEXT_RULE_WORDS = 9078,
    TEXT_CANCEL = 9079,
    TEXT_COUNTDOWN = 9080,
    TEXT_HOURS = 48093,
    TEXT_MINUTES = 48094,
    TEXT_SEASON_ENDS = 48664,
    TEXT_SEASON_BEGINS = 48665,
    TEXT_NEXT = 48667,
    TEXT_SUNDAY = 48668,
};

/// "12:00"
std::string clockText(int64_t secondOfDay)
{
    return app.timeUtils.getTimeStr1_1(secondOfDay, {}, /*clock=*/true);
}

/// "12:00-14:00、20:00-22:00"
std::string fightHours()
{
    // Without any windows the joined text is simply empty.
    std::vector<std::string> hours;
    for (auto& window : fightWindows())
        hours.push_back(fmt::format("{}-{}", clockText(window.start), clockText(window.end)));
    return fmt::format("{}", fmt::join(hours, "、"));
}

}

void LadderPVPView::build()
{
    constexpr int64_t STEP_START = 21030;
    model_ = std::make_unique<LadderModel>();
    auto place = showBg("image/common/bg/ladder_pvpBg");
    // Wide enough for the screen. The gate is in the picture's middle.
    place->size = place->pictureSize() * std::max(1.f, size.w / std::max(1.f, place->pictureSize().w));
    // Hiding this node hides the record panels, the season lines and the function buttons
    // together. The start button, its closed plate and the countdown are children of the screen
    // instead, because they are also needed outside the normal mode.
    home_ = add<Node>({.anchor = {0, 0}, .z = 1}, size);
    search_ = add<LadderPanel>({.anchor = {0, 0}, .z = 1});
    header_ = attach(
        vz::make<PublicPanel>(PublicPanel::Options{.pageName = functionName(FUNCTION_LADDER_PVP), .hideBg = true}));
    header_->showEnterAction();

    // One button starts and cancels the search. `setMode` changes its title, and `applyHours`
    // swaps it for the plate below, which has the same place.
    matchButton_ = kit::button(
        *this, {.at = {size.w / 2, 43}, .z = 3}, text(TEXT_START), kit::ButtonKind::Yellow,
        [this] { toggleMatching(); }, 260);
    closedPlate_ = add<vz::NinePatch>({.at = {size.w / 2, 43}, .z = 3}, "ui/ribbon_toast", Size{420, 50});
    closed_ = kit::label(*closedPlate_, {.at = closedPlate_->center()}, "",
                         style::LABEL.sized(21).colored(vz::Color(0xffe6b6)));
    countdown_ = kit::label(*this, {.at = {size.w / 2, 100}, .z = 3}, "", style::LABEL.sized(22).colored(BRIGHT));
    season_ = kit::label(*home_, {.at = {EDGE + 8, size.h - TOP - 14}, .anchor = {0, .5f}}, "",
                         style::LABEL.sized(18).colored(PALE));
    left_ = kit::label(*home_, {.at = {EDGE + 8, size.h - TOP - 42}, .anchor = {0, .5f}}, "",
                       style::LABEL.sized(21).colored(BRIGHT));
    app.guideModel->setCheckPoint(STEP_START, matchButton_, FUNCTION_LADDER_PVP);
    app.guideModel->check(STEP_START);
    addListeners();
    addFunctions();
    // Sent only after the listeners exist, since the reply arrives as an event and `showRecord`
    // draws it into `home_`.
    model_->RealtimeLadderReq();
    // Comes last because it touches nearly all the widgets made above: through `updateHours` it
    // also fills the season lines and the closed plate.
    setMode(Mode::Normal);
}

double LadderPVPView::onLoseFocus()
{
    app.guideModel->unsetCheckPoint(FUNCTION_LADDER_PVP); // the tutorial can't point at this screen any more
    return BaseView::onLoseFocus();
}

void LadderPVPView::addListeners()
{
    listen(app.events, LADDER_SCROLL_PANEL_EVNET, &LadderPVPView::showRecord);
    // The mode follows the event and not the click, so the screen stays as it is until the search
    // has really begun.
    listen(app.events, LADDER_PANEL_BEGIN_EVNET, [this] { setMode(Mode::Matching); });
    listen(app.events, LADDER_PANEL_SUCCESS_EVNET, &LadderPVPView::onOpponentFound);
    // The server is asked to end the search. Its answer follows as one of the next two events.
    listen(app.events, LADDER_PANEL_CANCEL_EVNET, [this] {
        // If the count went on, it would reach zero and ask for a second cancel. The mode stays
        // Matching until the answer comes.
        matching_.stop();
        countdown_->setText("");
    });
    listen(app.events, LADDER_CANCAL_MATCH_OK, [this] { setMode(Mode::Normal); });
    listen(app.events, LADDER_CANCAL_MATCH_FAIL, &LadderPVPView::onCancelRefused);
    listen(app.events, LADDER_PANEL_OPEN_RANKING_EVNET, [this] { vz::make<LadderRankingDialog>(*model_)->open(this); });
    // A reply without prizes changes nothing. Otherwise the record is requested again, and the
    // claimed box gets its check mark when `showRecord` rebuilds the row.
    listen(app.events, LADDER_AWARD_SUCCESS_EVENT, [this](const msg::RealtimeDailyAwardRes& reply) {
        if (reply.prizes().empty())
            return;
        RewardsPanel::show(prizesOf(reply));
        model_->RealtimeLadderReq();
    });
}

void LadderPVPView::addFunctions()
{
    // Places count from the right edge: on a screen 1280 wide, places 0, 1 and 2 lie at x = 1218,
    // 1118 and 1018.
    auto add = [this](int place, const char* picture, int64_t caption, std::function<void()> click) {
        auto button = home_->add<vz::Button>({.at = {size.w - 62 - 100 * static_cast<float>(place), 60}},
                                             vz::Button::Options{.size = {88, 96}});
        button->face()->add<vz::Sprite>({.at = {44, 58}}, picture)->size = {62, 62};
        kit::label(*button->face(), {.at = {44, 14}}, text(caption), style::LABEL.sized(17));
        button->onClick = std::move(click);
    };
    add(0, "ui/func_rules", TEXT_RULE,
        [this] { vz::make<RulePanel>(text(TEXT_RULES), text(TEXT_RULE_WORDS, {fightHours()}))->open(this); });
    // Goes through the event instead of opening the dialog here, because the way back from a
    // player's card dispatches the same event. Both end in the one listener above.
    add(1, "ui/func_rank", WORD_RANKING, [] { app.events.dispatch(LADDER_PANEL_OPEN_RANKING_EVNET); });
    // The grade is read at the click, so the button needn't be rebuilt when a new record arrives.
    add(2, "ui/res_league_4", WORD_GRADE, [this] { vz::make<LadderGradePanel>(record_.grade())->open(this); });
}

// --- the player's record

void LadderPVPView::showRecord(const msg::RealtimeQueryInfoRes& record)
{
    // This must be a copy, not a reference: the assignment below overwrites the fights in
    // `record_`.
    auto battles = record_.progs();
    record_ = record;
    if (record.progs().empty()) // this reply came without the fights
        *record_.mutable_progs() = battles;
    // The three panels are drawn anew from `record_`, so the old ones have to go first or they
    // would pile up. Before the first record there are none to remove.
    for (auto panel : {standing_, boxes_, battles_})
        if (panel)
            panel->remove();
    showStanding();
    showBoxes();
    showBattles();
}

// Draws the middle of the screen from back to front: light, rays, shield, hero, then grade and
// points. A grade that the table doesn't know still gets shield 1, but no title and an empty bar.
void LadderPVPView::showStanding()
{
    constexpr float FEET = 202, SHIELD = 390, GATE = 446; // the shield's lower edge; the middle of the gate
    auto grade = app.configUtils->row<table::RealtimeInfo>(record_.grade());
    standing_ = home_->add<Node>({.anchor = {0, 0}}, size);
    auto& stairs = *standing_;
    float middle = size.w / 2;
    stairs.add<vz::Sprite>({.at = {middle, GATE - 6}}, "ui/light_round_gold")->size = {600, 420};
    auto rays = stairs.add<vz::Sprite>({.at = {middle, GATE}}, "ui/fx_rays");
    rays->size = {620, 620};
    rays->opacity = .8f;
    rays->run(vz::forever(vz::rotateBy(360, 40)));
    stairs.add<NoMarqueeArea>({.at = {middle, GATE}, .anchor = {.5f, .5f}}, Size{260, 300});
    // Pictures 1 to 7 are used, so an icon number of 9 in the table would show shield 7.
    auto shield =
        stairs.add<vz::Sprite>({.at = {middle, GATE - 3}},
                               fmt::format("ui/res_league_{}", grade ? std::clamp<int64_t>(grade->icon(), 1, 7) : 1));
    shield->size = {128, 128};
    // The two moves cancel each other out, so the shield floats without drifting away over time.
    shield->run(vz::forever(
        vz::seq(vz::moveBy({0, 6}, 1.4f, vz::Ease::SineInOut), vz::moveBy({0, -6}, 1.4f, vz::Ease::SineInOut))));

    stairs.add<vz::Sprite>({.at = {middle, FEET + 2}}, "ui/fx_ring_stand_gold")->size = {192, 64};
    // The hero is fitted into the 390 - 202 = 188 units between its feet and the shield. It takes
    // no touches.
    if (auto model = app.configUtils->getHeroModelInfo(defaultModelOf(app.role().getAvatar())))
        stairs.add<Role>({.at = {middle, FEET}}, model->image(), zoomToFit(SHIELD - FEET, model->image(), 1.1f))
            ->touchable = false;
    if (grade)
        kit::title(stairs, {.at = {middle, 170}, .z = 1}, text(grade->name()));

    showProgress(stairs, grade);
}

// The bar shows the way from this grade's score to the next one's, not from zero. With scores of
// 1000 and 1200, 1050 points fill 100 * 50 / 200 = 25 percent, while the label reads 1050 / 1200.
void LadderPVPView::showProgress(vz::Node& on, const table::RealtimeInfo* grade)
{
    float middle = size.w / 2;
    auto next = app.configUtils->row<table::RealtimeInfo>(record_.grade() + 1);
    bool hasNext = grade && next; // the highest grade has none, and the bar stays empty
    auto bar = kit::bar(on, {.at = {middle, 122}, .z = 1}, kit::Bar::Experience, {260, 24});
    if (hasNext)
        bar->setPercent(100 * static_cast<float>(record_.point() - grade->score()) /
                        static_cast<float>(next->score() - grade->score()));
    kit::label(*bar, {.at = bar->center(), .z = 2},
               fmt::format("{} {}", text(WORD_LADDER_POINTS), record_.point()) +
                   (hasNext ? fmt::format(" / {}", next->score()) : ""),
               style::LABEL.sized(18));
    // A rank of 0 means that there is no place yet, and is shown as two dashes.
    auto rankText = [](int64_t rank) { return rank ? std::to_string(rank) : "--"; };
    auto plate = on.add<vz::NinePatch>({.at = {middle, 95}, .z = 1}, "ui/name", Size{340, 26});
    kit::label(*plate, {.at = plate->center()},
               fmt::format("{} {}　{}{}", text(WORD_PLACE), rankText(record_.rank()), text(WORD_BEST_RANK),
                           rankText(record_.highest_rank())),
               style::LABEL.sized(16).colored(vz::Color(0xd4deff)));
}

static constexpr Size BOX_ROW{178, 72};

/// The daily boxes with prizes. The first needs one win today, each other one more than the box before.
void LadderPVPView::showBoxes()
{
    constexpr float STEP = 80;
    constexpr int64_t TEXT_BOXES = 990170;
    boxes_ = home_->add<Node>({.at = {size.w - 8, size.h - 82}, .anchor = {1, 1}}, Size{BOX_ROW.w, 40});
    auto head = kit::row(*boxes_, {.at = boxes_->center()}, {BOX_ROW.w, 40}, kit::Row::Blue);
    kit::label(*head, {.at = head->center()}, text(TEXT_BOXES, {record_.daily_win_times()}),
               style::LABEL.sized(20).colored(BRIGHT));
    // The rows hang below the node's lower edge, hence the negative heights: the first centre is
    // at -6 - 36 = -42, the next at -122. Steps of 80 leave 8 between rows of 72.
    float y = -6 - BOX_ROW.h / 2;
    for (auto& box : app.configUtils->getTable<table::RealtimeWinAward>()) {
        addBox(y, box);
        y -= STEP;
    }
}

// A box is claimed, ready or still locked, and the claimed state goes first. With two wins and
// nothing claimed, boxes 1 and 2 offer the claim button, box 3 shows a bright 2/3 and box 4 a
// paler 2/4.
void LadderPVPView::addBox(float y, const table::RealtimeWinAward& box)
{
    // The box's `idx` has two uses: it is the number of wins needed, and the bit in
    // `daily_win_award` that marks the box as claimed.
    int64_t wins = record_.daily_win_times(), needed = box.idx();
    bool isClaimed = vz::hasBit(record_.daily_win_award(), box.idx());
    bool isReady = !isClaimed && wins >= needed;
    auto look = isClaimed ? kit::Row::Done : isReady ? kit::Row::Gold : kit::Row::Blue;
    auto row = kit::row(*boxes_, {.at = {BOX_ROW.w / 2, y}}, BOX_ROW, look);
    addBoxPreview(*row, box);
    Vec2 right{128, BOX_ROW.h / 2};
    if (isClaimed) {
        row->add<vz::Sprite>({.at = right}, "ui/row_check_done")->size = {44, 44};
    } else if (isReady) {
        auto claim = kit::button(
            *row, {.at = right}, text(WORD_CLAIM), kit::ButtonKind::SmallYellow,
            [this, entry = box.entry()] { model_->realtimeDailyAwardReq(entry); }, 92);
        kit::dot(*claim);
    } else {
        bool isNext = needed == wins + 1; // brighter than the boxes after it
        kit::label(*row, {.at = right}, fmt::format("{}/{}", wins, needed),
                   style::LABEL.sized(24).colored(isNext ? BRIGHT : vz::Color(0xd4deff)));
    }
}

void LadderPVPView::addBoxPreview(vz::Node& row, const table::RealtimeWinAward& box)
{
    constexpr float BOX = 68;
    auto preview = row.add<vz::Button>(
        {.at = {8 + BOX / 2, row.size.h / 2}},
        vz::Button::Options{.picture = fmt::format("ui/item_box_{}", std::clamp<int64_t>(box.idx(), 1, 5)),
                            .size = {BOX, BOX}});
    preview->onClick = [this, drop = box.drop()] { vz::make<BoxRewardsDialog>(text(WORD_BOX), drop)->open(this); };
}

void LadderPVPView::showBattles()
{
    constexpr int MAXIMUM = 3;
    constexpr float WIDTH = 262, STEP = 72;
    int shown = std::min(MAXIMUM, record_.progs_size());
    // One row's height is kept even without fights, to hold the line that says so: 116 + 72 = 188
    // for none or one, 116 + 216 = 332 for three.
    const Size PANEL{WIDTH, 116 + STEP * static_cast<float>(std::max(1, shown))};
    auto panel = kit::row(*home_, {.at = {8, size.h - 140}, .anchor = {0, 1}}, PANEL, kit::Row::Blue);
    battles_ = panel;
    kit::label(*panel, {.at = {WIDTH / 2, PANEL.h - 23}}, text(WORD_REPORTS), style::LABEL.sized(20).colored(BRIGHT));
    if (!shown)
        kit::label(*panel, {.at = {WIDTH / 2, PANEL.h - 76}}, text(WORD_NOBODY_YET),
                   style::LABEL.sized(18).colored(PALE));
    float y = PANEL.h - 75;
    // Walks from the end of the list, so the last entry stands on top. With five fights and three
    // shown, `i` takes 4, 3 and 2; with none the loop doesn't run.
    for (int i = record_.progs_size() - 1; i >= record_.progs_size() - shown; i--) {
        panel->add({.at = {WIDTH / 2, y}}, battleRow(record_.progs(i), {242, 66}, Shown::Opponent));
        y -= STEP;
    }
    kit::button(
        *panel, {.at = {WIDTH / 2, 33}}, text(WORD_ALL), kit::ButtonKind::Small,
        [this] { vz::make<LadderLeftScrollPanel>(*model_)->open(this); }, 140);
}

// --- searching for an opponent

void LadderPVPView::setMode(Mode mode)
{
    mode_ = mode;
    hasTimedOut_ = false;
    matching_.stop();
    countdown_->setText("");
    home_->visible = header_->visible = mode == Mode::Normal;
    search_->visible = mode == Mode::Matching;
    matchButton_->setTitle(text(mode == Mode::Matching ? TEXT_CANCEL : TEXT_START));
    // The hours aren't checked during a search. Otherwise the end of a fight window would hide the
    // button, and with it the way to cancel.
    hoursTimer_.stop();
    if (mode == Mode::Normal) {
        hours_.reset(); // so that `applyHours` shows the button again
        updateHours();
        hoursTimer_ = every(10, [this] { updateHours(); });
    } else if (mode == Mode::Matching) {
        // Needs the panel to be visible already, as set above: its chain of passing faces ends at
        // once when it is hidden.
        search_->updateEnterAction();
        // The limit comes from the game's variables.
        countDown(static_cast<int>(app.configUtils->getVariable("REALTIME_SEARCH_MAX_TIME").number(60)));
    } else {
        matchButton_->visible = closedPlate_->visible = false;
    }
}

// Only sends the request. The mode changes when the answer arrives as an event, and the button is
// hidden in the Found mode.
void LadderPVPView::toggleMatching()
{
    mode_ == Mode::Normal ? model_->beginLadderReq() : model_->ladderCancel();
}

// Calls itself through the timer once a second. From 3 it shows 3, 2 and 1, and the call with 0
// cancels the search instead of showing a number.
void LadderPVPView::countDown(int left)
{
    if (left <= 0) {
        model_->ladderCancel();
        // Tells `onCancelRefused` that the time ran out, as opposed to a player who pressed
        // cancel.
        hasTimedOut_ = true;
        return;
    }
    countdown_->setText(text(TEXT_COUNTDOWN) + std::to_string(left));
    matching_ = after(1, [this, left] { countDown(left - 1); });
}

/// The server refuses to cancel a search when it has just found an opponent. Its notice of that will open the fight.
/// After the countdown the player waits for it here; a player who has cancelled goes back meanwhile.
void LadderPVPView::onCancelRefused()
{
    if (mode_ == Mode::Found) // the notice was faster
        return;
    // A second refusal, after the wait or after a press on cancel during it, finds the flag
    // cleared and leads back to the normal mode.
    bool hadTimedOut = std::exchange(hasTimedOut_, false); // so that the player waits only once
    if (hadTimedOut)
        updateWaiting(0);
    else
        setMode(Mode::Normal);
}

/// Waits for the notice, second after second. If it doesn't come, the search is cancelled once more.
void LadderPVPView::updateWaiting(int waited)
{
    constexpr int LONGEST = 30;
    if (waited >= LONGEST) {
        toast(WORD_NO_OPPONENT);
        return model_->ladderCancel();
    }
    constexpr size_t MAX_DOTS = 3;
    // The dots run 1, 2, 3, 0 and start again. Spaces fill up the missing ones, so that the text
    // keeps its number of characters.
    size_t dots = static_cast<size_t>(waited + 1) % (MAX_DOTS + 1);
    countdown_->setText(text(WORD_SEEKING_OPPONENT) + std::string(dots, '.') + std::string(MAX_DOTS - dots, ' '));
    // Uses the countdown's timer, so `setMode` ends this wait too when the notice comes.
    matching_ = after(1, [this, waited] { updateWaiting(waited + 1); });
}

/// The server has ended the search, with or without an opponent.
void LadderPVPView::onOpponentFound(const msg::RealtimeMatchingNotify& notice)
{
    // Without this a repeated notice would put a second result panel on top of the first. A notice
    // in normal mode is accepted, since a refused cancel may already have led back there.
    if (mode_ == Mode::Found) // an opponent is already shown
        return;
    if (!notice.success()) {
        toast(WORD_NO_OPPONENT);
        return setMode(Mode::Normal);
    }
    setMode(Mode::Found);
    add<LadderResultPanel2>({.anchor = {0, 0}, .z = 50}, notice);
}

// --- the hours

/// For developers who try out fights.
static bool canFightAtAnyHour()
{
    bool serverAllowsIt = app.isDevelopment; // like the game, it was started with the developers' tools
    bool hasTurnedToolsOn = isDeveloper();
    return serverAllowsIt && hasTurnedToolsOn;
}

// Runs on entering the normal mode and then by timer. Developers count as Open at any hour, but
// the season lines still show the real times.
void LadderPVPView::updateHours()
{
    auto season = seasonAt(vz::Clock::get().serverTime());
    applyHours(canFightAtAnyHour() || season.isOpen ? Hours::Open : season.isOver ? Hours::OffSeason : Hours::Rest);
    // Written at each run, since the next window moves on while the state may stay Rest. The
    // off-season text doesn't change, so `applyHours` sets it.
    if (!season.isOver && !season.isOpen)
        closed_->setText(text(TEXT_NEXT) + clockText(season.next));
    // The same remaining time is read as the time to the season's end or, once it is over, to the
    // next one's start.
    season_->setText(text(season.isOver ? TEXT_SEASON_BEGINS : TEXT_SEASON_ENDS));
    int64_t days = season.left / vz::DAY;
    // Days are left out when there are none. With a day, two hours and three minutes left, the
    // remainders give 1, 2 and 3; seconds are dropped.
    left_->setText((days ? std::to_string(days) + text(WORD_DAYS_LONG) : "") +
                   fmt::format("{}{}{}{}", season.left % vz::DAY / vz::HOUR, text(TEXT_HOURS),
                               season.left % vz::HOUR / vz::MINUTE, text(TEXT_MINUTES)));
}

// Acts only on a change. An empty `hours_` equals no state, so after the reset in `setMode` the
// button or the plate is always set again.
void LadderPVPView::applyHours(Hours hours)
{
    if (hours_ == hours)
        return;
    hours_ = hours;
    matchButton_->visible = hours == Hours::Open;
    closedPlate_->visible = hours != Hours::Open;
    if (hours == Hours::OffSeason)
        closed_->setText(text(TEXT_SUNDAY));
}

}
