/*
 * Draws one page of a knockout tree: either a section, with its first two rounds at the sides, or
 * the semifinals and the final. `showPage` sets the page, clears the board and builds everything
 * anew, so the drawing methods just add nodes and read `page_` and the model. The sides show who
 * has gone on, while `match` picks the one pairing for the middle, with its two fighters and
 * either the result or a bet. Taps on winners and hearts go to the model as requests.
 */
#include "app/views/tournament/PlayoffBoard.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/views/tournament/BetPanel.h"
#include "vz/Clock.h"
#include "vz/at.h"

namespace tournament {

namespace {

enum Text : int64_t { TEXT_SECTION = 9506042, TEXT_HAS_BET = 9506048 };

constexpr int64_t FIRST_ROUND = 0, SECOND_ROUND = 1;
constexpr Size ROW{196, 72};
constexpr float EDGE = 10, JOINT = 262, END = 338; // x from the side of the board
constexpr vz::Color GREY{0xaab4e0};

// Turns a distance from the side's own edge into an x on the board, so that both halves share the
// same numbers: 262 on the right lies 262 short of the right edge.
float across(Side side, float x)
{
    return side == LEFT ? x : DESIGN_SIZE.w - x;
}

}

/// Each section has four matches in the first round, then two, then one.
static int pageOf(const msg::PlayoffMatch& match)
{
    int64_t round = match.match_index(), place = match.screen_index();
    bool isInFinal = round >= FINAL_ROUND - 1; // the semifinals are on the same page
    if (isInFinal)
        return PlayoffBoard::FINAL_PAGE;
    // Rounds 0, 1 and 2 give 4, 2 and 1. First-round match 9 is in section 9 / 4 = 2, and so is
    // second-round match 4, as 4 / 2 = 2. From round 3 on the divisor would be 0, so those rounds
    // must have returned above.
    int64_t matchesOfSection = 4 >> round;
    return static_cast<int>(place / matchesOfSection);
}

int PlayoffBoard::initialSection() const
{
    bool areSemifinalsDrawn = matchOf(FINAL_ROUND - 1, 0);
    if (areSemifinalsDrawn) // no section is played any more
        return FIRST_SECTION;
    // Only the first round is searched, so the section is found no matter how far the player has
    // got.
    int64_t self = app.role().getRoleId();
    for (auto& match : model_->playoff().matches())
        if (match.match_index() == FIRST_ROUND && (match.player1() == self || match.player2() == self))
            return pageOf(match);
    return FIRST_SECTION; // he isn't in the playoff
}

const msg::PlayoffMatch* PlayoffBoard::match() const
{
    int64_t self = app.role().getRoleId();
    const msg::PlayoffMatch* shown = nullptr;
    // The match with the lowest key is shown: open ones from the first round on, then played ones from the last round.
    auto order = [self](const msg::PlayoffMatch& match) {
        bool isOwn = match.player1() == self || match.player2() == self;
        bool isPlayed = match.winner() != 0;
        int64_t round = match.match_index();
        // Compared from left to right, with false before true. Open matches of rounds 0 and 1
        // start with (false, 0) and (false, 1), so round 0 wins; played ones start with (true, 0)
        // and (true, -1), so round 1 wins. Being the player's own match only decides within one
        // round.
        return std::tuple(isPlayed, isPlayed ? -round : round, !isOwn);
    };
    // On equal keys the earlier match in the list stays. The result points into the model's data,
    // and is null when the page has no match.
    for (auto& match : model_->playoff().matches())
        if (pageOf(match) == page_ && (!shown || order(match) < order(*shown)))
            shown = &match;
    return shown;
}

void PlayoffBoard::showPage(int page)
{
    // Set first, because `match` and the methods called below choose their matches by it.
    page_ = page;
    removeChildren();
    add<vz::Sprite>({.at = {568, 360}, .z = -4}, "ui/glow_soft_gold")->size = {560, 560};
    add<vz::Sprite>({.at = {568, 354}, .z = -3}, "ui/melee_cup");
    showSide(LEFT);
    showSide(RIGHT);
    showMiddle();
    plate(*this, {.at = {568, 543}},
          page_ == FINAL_PAGE ? MeleeModel::getMatchStrByMatchIndex(FINAL_ROUND)
                              : text(TEXT_SECTION, {chineseNumber(page_ + 1)}) + "　" +
                                    (match() ? MeleeModel::getMatchStrByMatchIndex(match()->match_index()) : ""),
          250);
    if (page_ == FINAL_PAGE)
        return;
    for (int by : {-1, 1}) {
        auto arrow = add<vz::Button>({.at = {568.f + 152 * static_cast<float>(by), 543}, .z = 3},
                                     vz::Button::Options{.picture = "", .size = {60, 56}});
        arrow->face()->add<vz::Sprite>({.at = {30, 28}}, "ui/arrow")->scale = {.8f * static_cast<float>(by), .8f};
        arrow->onClick = [this, by] { turn(by); };
    }
}

void PlayoffBoard::turn(int by)
{
    // Adding SECTIONS keeps the sum from going negative: one back from section 0 gives SECTIONS -
    // 1, and one forward from the last section gives 0.
    showPage((page_ + by + SECTIONS) % SECTIONS);
}

/// On each side of a section, two matches of the first round lead to one of the second. On the final's page it is one
/// semifinal, which leads to the final.
void PlayoffBoard::showSide(Side side)
{
    constexpr float MIDDLE = 324;
    struct Shown
    {
        const msg::PlayoffMatch* pair;
        float y, gap; // gap: from there to each of the two players
    };
    std::vector<Shown> matches;
    const msg::PlayoffMatch* next = nullptr; // of the section's second round
    if (page_ == FINAL_PAGE) {
        matches = {{matchOf(FINAL_ROUND - 1, side), MIDDLE, 104}};
    } else {
        // Section 2 has the second-round matches 4 and 5; its left side shows 4, which first-round
        // matches 8 and 9 lead to. This takes LEFT as 0 and RIGHT as 1, and has to agree with
        // `pageOf`.
        int place = page_ * 2 + side; // each side of a section has one match of the second round
        matches = {{matchOf(FIRST_ROUND, 2 * place), 428, 44}, {matchOf(FIRST_ROUND, 2 * place + 1), 220, 44}};
        next = matchOf(SECOND_ROUND, place);
    }
    for (auto& [pair, y, gap] : matches) {
        for (bool isFirst : {true, false}) {
            float row = y + (isFirst ? gap : -gap);
            bool hasWon = pair && pair->winner() && pair->winner() == (isFirst ? pair->player1() : pair->player2());
            addLine(side, {EDGE + ROW.w, row}, {JOINT - 12, y}, hasWon);
            showRow(side, row, pair, isFirst);
        }
        // Gold only if this pair's winner has won the second round, too. `next` is null on the
        // final's page and while that round isn't drawn; then the line stays plain.
        bool goesOn = next && next->winner() && pair && next->winner() == pair->winner();
        addLine(side, {JOINT, y}, {END, MIDDLE}, goesOn);
        showPairWinner({across(side, JOINT), y}, pair);
    }
    // The button holds its own copy of the match, since the tap comes after this method has
    // returned.
    if (next && next->winner())
        replayButton(*this, {across(side, END - 6), MIDDLE},
                     [this, next = *next] { model_->requestEliminateReport(next.match_index(), next.screen_index()); });
}

void PlayoffBoard::showRow(Side side, float y, const msg::PlayoffMatch* match, bool isFirst)
{
    constexpr float HEAD = 60;
    auto fighter = match ? model_->fighter(isFirst ? match->player1() : match->player2()) : nullptr;
    bool isOwn = fighter && fighter->id() == app.role().getRoleId();
    // `fighter` is only set when `match` is, so `match` needs no check of its own here. Nobody is
    // out while the winner is 0.
    bool isOut = fighter && match->winner() && match->winner() != fighter->id();
    auto row =
        kit::row(*this, {.at = {across(side, EDGE + ROW.w / 2), y}}, ROW, isOwn ? kit::Row::Gold : kit::Row::Blue);
    if (!fighter) {
        kit::label(*row, {.at = row->center()}, "?", style::TITLE.sized(30).colored(GREY));
        return;
    }
    auto head = row->add({.at = {side == LEFT ? 38.f : ROW.w - 38, ROW.h / 2}}, headOf(*fighter, HEAD));
    head->gray = isOut;
    float x = side == LEFT ? 76 : ROW.w - 76;
    auto line = [&](const std::string& words, float height, float size, vz::Color color) {
        kit::label(*row, {.at = {x, height}, .anchor = {side == LEFT ? 0.f : 1.f, .5f}}, words,
                   style::LABEL.sized(size).colored(isOut ? GREY : color))
            ->shrinkTo(112, 11);
    };
    line(fighter->name(), 48, 19, style::CREAM);
    line(powerText(fighter->ability()), 23, 17, GOLD);
}

/// The winner's head; a tap shows the match's report.
void PlayoffBoard::showPairWinner(Vec2 at, const msg::PlayoffMatch* match)
{
    constexpr float HEAD = 62;
    // A match that isn't drawn or played yet leaves an empty field at the joint, with nothing to
    // tap.
    auto winner = match && match->winner() ? model_->fighter(match->winner()) : nullptr;
    if (!winner) {
        kit::field(*this, {.at = at, .z = 1}, {HEAD - 12, HEAD - 12}, .9f);
        return;
    }
    auto head = add({.at = at, .z = 1}, headOf(*winner, HEAD));
    head->onClick = [this, round = match->match_index(), screen = match->screen_index()] {
        model_->requestEliminateReport(round, screen);
    };
}

/// A line from a match to the next one; gold when a player has gone on there.
void PlayoffBoard::addLine(Side side, Vec2 from, Vec2 to, bool isGold)
{
    constexpr float WIDE = 11, NARROW = 6;
    float bend = (from.x + to.x) / 2;
    for (bool isEdge : {true, false}) { // a dark line, and a narrower one on it
        float width = isEdge ? WIDE : NARROW;
        vz::Color color = isEdge ? vz::Color(0x1a1440) : isGold ? vz::Color(0xffc531) : vz::Color(0x6f80c8);
        // `from` and `to` count x from the side's own edge; it is mirrored only here. Each part is
        // longer by one line width, so that the parts fill the corners at the bend: a level
        // stretch of 22 with width 11 becomes 33 by 11. Gold lines lie higher, so plain ones can't
        // cover them.
        auto part = [&](Vec2 one, Vec2 other) {
            Vec2 middle = (one + other) * .5f;
            add<vz::ColorRect>({.at = {across(side, middle.x), middle.y}, .anchor = {.5f, .5f}, .z = isGold ? -1 : -2},
                               Size{std::abs(one.x - other.x) + width, std::abs(one.y - other.y) + width}, color);
        };
        part(from, {bend, from.y});
        part({bend, from.y}, {bend, to.y});
        part({bend, to.y}, to);
    }
}

void PlayoffBoard::showMiddle()
{
    constexpr float FLOOR = 138;
    auto shown = match();
    auto one = shown ? model_->fighter(shown->player1()) : nullptr;
    auto other = shown ? model_->fighter(shown->player2()) : nullptr;
    // Unless both players are known, there is nobody to show, bet on or like, so the method ends
    // here.
    if (!one || !other) {
        plate(*this, {.at = {568, 200}}, text(WORD_MATCH_NOT_FOUGHT), 260);
        return;
    }
    for (auto [fighter, side] : {std::pair(one, LEFT), {other, RIGHT}}) {
        auto role = showFighter(*this, {side == LEFT ? 440.f : 696.f, FLOOR}, *fighter, side, .98f);
        if (!shown->winner())
            continue;
        bool hasWon = shown->winner() == fighter->id();
        role->gray = !hasWon;
        role->playAction(hasWon ? "win" : "stand");
    }
    showVersus(*this, {570, 192}, 56);
    if (!shown->winner())
        showBet(*shown);
    if (page_ == FINAL_PAGE && matchOf(FINAL_ROUND, 0))
        showLikes();
}

/// Before the match begins, players can bet on one side.
void PlayoffBoard::showBet(const msg::PlayoffMatch& match)
{
    auto begins = text(WORD_MATCH_BEGINS, {clockText(match.time())});
    kit::label(*this, {.at = {568, 246}, .z = 3}, begins, style::LABEL.colored(GOLD));
    // 0 means no bet yet, and the button is offered; otherwise the backed player's head takes its
    // place.
    int64_t backed = model_->checkBetPlayer(match.match_index(), match.screen_index());
    auto fighter = backed ? model_->fighter(backed) : nullptr;
    if (!fighter) {
        kit::button(*this, {.at = {568, 122}, .z = 4}, text(WORD_MATCH_BET), kit::ButtonKind::Small,
                    [this, match] { vz::make<BetPanel>(model_, match)->open(); });
        return;
    }
    auto mark = kit::field(*this, {.at = {568, 122}, .z = 4}, {138, 46}, .9f);
    mark->add({.at = {24, 23}}, headOf(*fighter, 40));
    kit::label(*mark, {.at = {86, 23}}, text(TEXT_HAS_BET), style::LABEL.colored(GOLD));
}

/// Each player can like one of the finalists, once.
void PlayoffBoard::showLikes()
{
    auto& final = model_->final();
    for (auto side : {LEFT, RIGHT}) {
        int64_t id = side == LEFT ? final.player1() : final.player2();
        int64_t likes = vz::at(final.likes(), side);
        auto heart = add<vz::Button>({.at = {side == LEFT ? 366.f : 770.f, 200}, .z = 4},
                                     vz::Button::Options{.picture = "", .size = {70, 74}});
        auto picture = heart->face()->add<vz::Sprite>({.at = {35, 46}}, "ui/res_vitality");
        picture->size = {46, 46};
        // `liked` holds the id of the liked player, or 0. With finalists 7 and 9, and 9 liked, the
        // heart of 7 turns grey, that of 9 stays in colour, and neither can be tapped.
        picture->gray = final.liked() && final.liked() != id;
        kit::label(*heart->face(), {.at = {35, 14}}, std::to_string(likes), style::LABEL);
        heart->setEnabled(!final.liked(), /*gray=*/false); // it shows what was liked
        heart->onClick = [this, id] { model_->clickGoodReq(id); };
    }
}

}
