/*
 * Shows the group phase: the player and the next opponent on the left, a window with the ranking
 * or the schedule on the right, and a footer with the points and buttons. Both halves read the
 * model's ladder() and schedule() directly and are rebuilt from them when the model reports a
 * change, while the tabs only switch the window. GroupWindow also serves the playoff's screen, so
 * it depends on nothing but the model and the calls of show().
 */
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/footerButton.h"
#include "app/views/common/ranks.h"
#include "app/views/tournament/mounts.h"
#include "vz/Clock.h"

namespace tournament {

namespace {

// Names without a number continue from the one before, so TEXT_ROUND is 9506026 and TEXT_RECORD
// 9506032. A name put in between shifts those that follow, up to the next explicit number.
enum Text : int64_t {
    TEXT_TEAMS = 9506025,
    TEXT_ROUND,
    TEXT_ALL_PLAYED = 9506028,
    TEXT_PLACE,
    TEXT_PLAYER,
    TEXT_FIGHTS,
    TEXT_RECORD,
    TEXT_NOBODY = 9506093,
};

constexpr Size WINDOW{534, 486}, ROW{490, 60};
constexpr vz::Color SCORE{0xb4481c};

/// Explains the points.
class ScoreDetailPanel : public LayerDialog
{
public:
    ScoreDetailPanel();
    void build() override;
};

ScoreDetailPanel::ScoreDetailPanel() : LayerDialog(text(WORD_MATCH_POINTS), {520, 360}) {}

void ScoreDetailPanel::build()
{
    LayerDialog::build();
    auto rule = MeleeModel::getScoreRuleInfo();
    float y = 276;
    // The rows' centres are at 276, 210, 144 and 78: each row is 58 high and a gap of 8 follows.
    for (auto [words, points] : {std::pair(WORD_MATCH_WON, rule.won),
                                 {WORD_MATCH_EACH_STANDING, rule.eachStanding},
                                 {WORD_MATCH_LOST, rule.lost},
                                 {WORD_MATCH_EACH_FALLEN, rule.eachFallen}}) {
        auto row = kit::row(*bg, {.at = {260, y}}, {460, 58});
        ink(*row, {24, 29}, text(words), 20);
        ink(*row, {436, 29}, fmt::format("+{}", points), 24, style::GAIN, RIGHT);
        y -= 66;
    }
}

}

// The anchor in the lower left corner makes `position` that corner, on which callers rely when
// they place things along the window's edges.
GroupWindow::GroupWindow(Model model) : Node(WINDOW), model_(std::move(model))
{
    anchor = {0, 0};
}

// Creates the layer that show() empties and fills, so this has to run before the first show(). The
// panel behind it stays.
void GroupWindow::build()
{
    kit::panel(*this, {.at = center()}, WINDOW);
    content_ = add<Node>({.anchor = {0, 0}, .z = 1}, WINDOW);
}

// (534 - 490) / 2 = 22 on either side.
static constexpr float LEFT_EDGE = (WINDOW.w - ROW.w) / 2; // of the rows

static void showHeadings(Node& window)
{
    // The pair's types are written out because TEXT_PLACE alone would make it a pair of Text,
    // which WORD_MATCH_POINTS doesn't fit.
    for (auto [words, x] :
         {std::pair<int64_t, float>(TEXT_PLACE, 34), {TEXT_PLAYER, 166}, {TEXT_FIGHTS, 330}, {WORD_MATCH_POINTS, 440}})
        kit::label(window, {.at = {LEFT_EDGE + x, WINDOW.h - 42}}, text(words), style::LABEL.sized(17).colored(PALE));
}

// Rebuilds the content for one tab from the model's present list. With an empty list, a message
// stands in the middle, and the ranking still keeps its headings.
void GroupWindow::show(Tab tab)
{
    tab_ = tab;
    content_->removeChildren();
    bool isRanking = tab == RANKING;
    bool isEmpty = isRanking ? model_->ladder().empty() : model_->schedule().empty();
    if (isRanking)
        showHeadings(*content_);
    if (isEmpty)
        kit::label(*content_, {.at = content_->center()}, text(TEXT_NOBODY), style::LABEL.sized(20));
    vz::Place place{.at = {LEFT_EDGE, 20}, .anchor = {0, 0}};
    // Both grids start at 20, so the ranking ends at 430, just below the headings at 444, and the
    // schedule can reach up to 462.
    float height = isRanking ? 410 : 442; // the ranking has headings above it
    vz::GridOptions options{.view = {ROW.w, height}, .cell = ROW, .gap = {0, 5}};
    if (isRanking)
        content_->add<vz::GridView<msg::GroupPlace>>(place, options, [this](auto& row, int) { return placeCell(row); })
            ->fill(model_->ladder());
    else
        content_->add<vz::GridView<msg::GroupMatch>>(place, options, [this](auto& row, int) { return matchCell(row); })
            ->fill(model_->schedule());
}

// A row of the ranking, gold for the player. The record at 330 and the score at 440 stand under
// the headings of showHeadings(), which uses the same numbers plus LEFT_EDGE, so they have to be
// moved together.
vz::Ptr<Node> GroupWindow::placeCell(const msg::GroupPlace& place)
{
    auto cell = vz::make<Node>(ROW);
    bool isOwn = place.who().id() == app.role().getRoleId();
    auto row = kit::row(*cell, {.at = cell->center()}, ROW, isOwn ? kit::Row::Gold : kit::Row::Plain);
    float middle = ROW.h / 2;
    showRank(*row, {.at = {36, middle}}, place.rank(), 46);
    row->add({.at = {96, middle}}, headOf(place.who(), 52));
    kit::label(*row, {.at = {134, middle}, .anchor = {0, .5f}}, place.who().name(), style::PAPER.sized(20))
        ->shrinkTo(138, 12);
    kit::label(*row, {.at = {330, middle}}, text(TEXT_RECORD, {place.wins(), place.losses()}),
               style::PAPER.colored(style::INK_LABEL));
    kit::label(*row, {.at = {440, middle}}, std::to_string(place.score()), style::PAPER.sized(24).colored(SCORE));
    return cell;
}

// A row of the schedule. It is gold for the first match in the list that isn't over, the same one
// that showNextMatch() presents, so both rely on the schedule being in playing order.
vz::Ptr<Node> GroupWindow::matchCell(const msg::GroupMatch& match)
{
    constexpr vz::Color LOST{0xc82a34}, WON{0x2f8a34};
    auto cell = vz::make<Node>(ROW);
    auto next = std::ranges::find(model_->schedule(), false, &msg::GroupMatch::is_over);
    // After the last match the search gives end(), which must not be dereferenced.
    bool isNext = next != model_->schedule().end() && next->id() == match.id();
    auto row = kit::row(*cell, {.at = cell->center()}, ROW, isNext ? kit::Row::Gold : kit::Row::Plain);
    float middle = ROW.h / 2;
    kit::label(*row, {.at = {18, middle}, .anchor = {0, .5f}}, text(TEXT_ROUND, {match.round()}),
               style::PAPER.colored(style::INK_LABEL));
    row->add({.at = {122, middle}}, headOf(match.foe(), 52));
    kit::label(*row, {.at = {160, middle}, .anchor = {0, .5f}}, match.foe().name(), style::PAPER.sized(20))
        ->shrinkTo(120, 12);
    // A match to come shows its time where others have the score and the replay button.
    if (!match.is_over()) {
        kit::label(*row, {.at = {ROW.w - 20, middle}, .anchor = {1, .5f}}, clockText(match.time()),
                   style::PAPER.sized(21).colored(SCORE));
        return cell;
    }
    // An equal score gets the colour of a win.
    kit::label(*row, {.at = {340, middle}}, fmt::format("{} : {}", match.score(), match.foe_score()),
               style::PAPER.sized(23).colored(match.score() >= match.foe_score() ? WON : LOST));
    // Captures the id by value, since `match` is only a reference and the tap comes later.
    replayButton(*row, {ROW.w - 46, middle}, [this, id = match.id()] { model_->requestDetailMatchSchedule(id); });
    return cell;
}

/// The points that a match brings.
static void showPoints(Node& footer)
{
    auto rule = MeleeModel::getScoreRuleInfo();
    // Puts the number 6 units behind the words, whose width is only known once the label exists.
    auto explain = [&](int64_t words, int64_t points, float x, float y) {
        auto label =
            kit::label(footer, {.at = {x, y}, .anchor = {0, .5f}}, text(words), style::LABEL.sized(16).colored(PALE));
        kit::label(footer, {.at = {x + label->size.w + 6, y}, .anchor = {0, .5f}}, fmt::format("+{}", points),
                   style::LABEL.sized(18).colored(vz::Color(0x8be07a)));
    };
    explain(WORD_MATCH_WON, rule.won, 330, 50);
    explain(WORD_MATCH_EACH_STANDING, rule.eachStanding, 424, 50);
    explain(WORD_MATCH_LOST, rule.lost, 330, 22);
    explain(WORD_MATCH_EACH_FALLEN, rule.eachFallen, 424, 22);
}

void GroupMatchMount::build()
{
    PhasePanel::build();
    showHarbour({332, 336}, 1.26f);
    showFooter();
    // A layer of its own, so that showNextMatch() can clear the fighters and the bench without
    // touching the harbour or the window.
    match_ = scene_->add<Node>({.anchor = {0, 0}}, DESIGN_SIZE);
    window_ = scene_->add<GroupWindow>({.at = {596, 84}, .z = 2}, model_);
    auto tabs =
        showTabs([](int tab) { return text(tab == GroupWindow::RANKING ? WORD_MATCH_RANK : WORD_MATCH_SCHEDULE); });
    // Set before fill(), since build() calls no show() itself: the window's first content comes
    // from the tab that fill() chooses. The tabs' numbers are the values of GroupWindow::Tab,
    // which makes the cast valid.
    tabs->onChange = [this](int tab) {
        tab_ = tab;
        window_->show(static_cast<GroupWindow::Tab>(tab));
    };
    tabs->fill({GroupWindow::RANKING, GroupWindow::SCHEDULE}, tab_);
    footerButton(*footer_, 236, "ui/func_stats", WORD_MATCH_POINTS, [] { vz::make<ScoreDetailPanel>()->open(); });
    kit::button(
        *footer_, {.at = {size.w - 141, 42}, .z = 1}, text(TEXT_TEAMS), kit::ButtonKind::Yellow,
        [this] { model_->openLineUpView(); }, 250);
    showPoints(*footer_);
    showNextMatch();
    // The next match depends on both lists. In the window, only the open one has to be shown again.
    listen(model_->events, MeleeModel::UPDATE_MELEE_GROUP_MATCH_RANK_INFO, [this] {
        showNextMatch();
        if (tab_ == GroupWindow::RANKING)
            window_->show(GroupWindow::RANKING);
    });
    // In spite of its name, this event is about the group's schedule.
    listen(model_->events, MeleeModel::UPDATE_SCHEDULE_PANEL_IN_ELIMINATE, [this] {
        showNextMatch();
        if (tab_ == GroupWindow::SCHEDULE)
            window_->show(GroupWindow::SCHEDULE);
    });
    // Sent after the listeners are set, so that they are there for the answer.
    model_->requestMatchRankInfos(); // the schedule has come with the tournament's state
}

void GroupMatchMount::update()
{
    showNextMatch();
    window_->show(static_cast<GroupWindow::Tab>(tab_));
}

/// Up to four other members of the group watch the next match from behind a bench.
void GroupMatchMount::showBench(int64_t opponent)
{
    constexpr float SEATS[] = {42, 252, 342, 556}, MATCH = 300; // from the left
    size_t seat = 0;
    for (auto& place : model_->ladder()) {
        // Without an opponent the caller passes 0, and only the player is left out.
        bool isPlaying = place.who().id() == app.role().getRoleId() || place.who().id() == opponent;
        // Seats are given in the ladder's order. With a ladder of the player, the opponent and two
        // others, these two get 42 and 252, and the rest of the bench stays empty.
        if (isPlaying || seat == std::size(SEATS))
            continue;
        auto role = match_->add<Role>({.at = {SEATS[seat], 268}, .anchor = {.5f, 0}, .z = -3},
                                      imageOfHero(place.who().avatar()), FIGURE * .52f);
        role->faceAt(MATCH);
        role->touchable = false;
        seat++;
    }
    // The bench: a board with a light upper edge and a dark lower one.
    constexpr float END = 610; // behind the window
    // The screen's left edge in this layer's coordinates, so that the bench reaches it on wide
    // screens too.
    float begin = match_->fromScreen({0, 0}).x;
    // The board covers the heights from 262 to 308, in front of the watchers, whose feet are at
    // 268.
    for (auto [y, height, color] : {std::tuple(285.f, 46.f, 0x8a4a2c), {301.f, 13.f, 0xd98a4e}, {262.f, 3.f, 0x2a1330}})
        match_->add<vz::ColorRect>({.at = {begin, y}, .anchor = {0, .5f}, .z = -2}, Size{END - begin, height},
                                   vz::Color(static_cast<uint32_t>(color)));
}

/// The player and the next opponent, who comes in from the right. After all matches, the player cheers alone.
void GroupMatchMount::showNextMatch()
{
    // Starts from nothing each time, so the opponent's entrance also plays again after each
    // update.
    match_->removeChildren();
    auto next = std::ranges::find(model_->schedule(), false, &msg::GroupMatch::is_over);
    bool isAnyLeft = next != model_->schedule().end();
    plate(*match_, {.at = {300, 547}},
          isAnyLeft ? text(TEXT_ROUND, {next->round()}) + "　" + text(WORD_MATCH_BEGINS, {clockText(next->time())})
                    : text(TEXT_ALL_PLAYED),
          290);
    showBench(isAnyLeft ? next->foe().id() : 0);
    msg::Fighter self;
    self.set_id(app.role().getRoleId());
    self.set_name(app.role().getNickName());
    self.set_avatar(app.role().getAvatar());
    // Alone, the player stands in the middle, at 300; otherwise on the left, to leave room for the
    // opponent.
    auto own = showFighter(*match_, {isAnyLeft ? 148.f : 300.f, 120}, self, LEFT, .92f);
    if (!isAnyLeft) {
        // The pause of 6 seconds counts from the start of the animation, whose end is only
        // reported to the inner callback.
        auto cheer = [own] { own->playAction("style", vz::ONCE, [own] { own->playAction("idle"); }); };
        own->run(vz::forever(vz::seq(vz::call(cheer), vz::wait(6))));
        // From here on `next` is dereferenced, which needs a match that is left.
        return;
    }
    auto foe = showFighter(*match_, {448, 120}, next->foe(), RIGHT, .92f);
    // The final place has to be noted before the shift, as the target of the move.
    float place = foe->position.x;
    foe->position.x += 200;
    foe->opacity = 0;
    foe->run(vz::spawn(vz::moveTo({place, foe->position.y}, .4f, vz::Ease::SineOut), vz::fadeIn(.3f)));
    showVersus(*match_, {300, 178}, 58);
}
}
