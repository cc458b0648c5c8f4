/*
 * Lists the prizes for today's points and lets the player claim them singly or all at once. Each
 * row is drawn from its cell's claimed flag and from the score, which is read from the model
 * whenever a row is made. A press only sends a request; rows change when
 * `updateRenderByIndexList()` is told which prizes were claimed. It updates the panel's own cells
 * first, then the rows and the button for all prizes, so it needs `build()` to have run.
 */
#include "app/views/arena/ScorePanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/guide/GuideModel.h"
#include "app/rules/arena.h"
#include "app/views/common/Item.h"

namespace arena {

using vz::Size;

namespace {

constexpr Size WINDOW{780, 580}, ROW{722, 96};
constexpr float GAP = 8;
constexpr vz::Color PALE{0xb9c8ff}, BRIGHT{0xffe98a};

enum Text : int64_t {
    TEXT_TITLE = 1127,
    TEXT_HOW = 1411,
    TEXT_WON = 1412,
    TEXT_LOST = 1413,
    TEXT_SWEEP_HINT = 1414,
    TEXT_TODAY = 2114,
};
}

ScorePanel::ScorePanel(ArenaModel& model, std::vector<ScoreAwardCell> cells)
    : LayerDialog(text(TEXT_TITLE), WINDOW), model_(model), cells_(std::move(cells))
{}

bool ScorePanel::isReached(const ScoreAwardCell& cell) const
{
    // Exactly the needed score is enough. Claimed prizes count as reached too, which is why
    // `isReady()` also looks at the flag.
    return model_.getScore() >= ArenaModel::pointsFor(cell.index);
}

void ScorePanel::build()
{
    // Keep this ahead of everything that adds to `bg`.
    LayerDialog::build();
    showHeader();
    all_ = kit::button(*bg, {.at = {WINDOW.w / 2, 48}}, text(WORD_CLAIM_ALL), kit::ButtonKind::Yellow,
                       [this] { model_.requestAllScorePrizes(); });
    // A row and its gap take 104, so the view of 376 shows three whole rows and 64 of a fourth, a
    // sign that the list goes on.
    list_ = bg->add<vz::GridView<ScoreAwardCell>>(
        {.at = {WINDOW.w / 2, 90}, .anchor = {.5f, 0}},
        vz::GridOptions{.view = {ROW.w, 376}, .cell = ROW, .gap = {0, GAP}, .atOnce = 12},
        [this](auto& cell, int) { return makeRow(cell); });
    list_->fill(cells_);
    // Scrolls to the first prize that can be claimed or isn't reached yet, with the one before it in sight.
    auto next = std::ranges::find_if(cells_, [this](auto& cell) { return isReady(cell) || !isReached(cell); });
    // For index 4 the offset is 3 × 104 = 312, which puts row 3 at the top. Index 0 or 1 needs no
    // scrolling, and if every prize is claimed the list stays at its beginning.
    if (auto index = next - cells_.begin(); next != cells_.end() && index > 1)
        list_->setOffset(static_cast<float>(index - 1) * (ROW.h + GAP));
    updateClaimAllButton();
}

void ScorePanel::showHeader()
{
    constexpr float TOP = 516, SECOND = 486;
    auto caption =
        kit::label(*bg, {.at = {34, TOP}, .anchor = {0, .5f}}, text(TEXT_TODAY), style::LABEL.sized(20).colored(PALE));
    // Starts 6 after the caption's end, whose width depends on the language's text. The number is
    // written once and isn't renewed while the dialog is open.
    kit::label(*bg, {.at = {40 + caption->size.w, TOP}, .anchor = {0, .5f}}, std::to_string(model_.getScore()),
               style::LABEL.sized(25).colored(BRIGHT));
    constexpr int64_t EXPERIENCED_VIP = 6; // who needs no hint that challenges can be swept
    auto how = fmt::format("{}{}　{}", text(TEXT_HOW), text(TEXT_WON, {ARENA_POINTS_WON}),
                           text(TEXT_LOST, {ARENA_POINTS_LOST}));
    kit::label(*bg, {.at = {WINDOW.w - 34, TOP}, .anchor = {1, .5f}}, how, style::LABEL.sized(16).colored(PALE));
    if (app.role().getVip() < EXPERIENCED_VIP)
        kit::label(*bg, {.at = {WINDOW.w - 34, SECOND}, .anchor = {1, .5f}}, text(TEXT_SWEEP_HINT),
                   style::LABEL.sized(16).colored(PALE));
}

vz::Ptr<vz::Node> ScorePanel::makeRow(const ScoreAwardCell& cell)
{
    constexpr float MIDDLE = ROW.h / 2;
    int64_t needed = ArenaModel::pointsFor(cell.index);
    bool isClaimed = cell.stats;
    auto row = vz::make<Node>(ROW);
    // Claimed is tested first, since a claimed prize is normally reached as well and would
    // otherwise look like one still waiting.
    kit::row(*row, {.at = row->center()}, ROW,
             isClaimed         ? kit::Row::Done
             : isReached(cell) ? kit::Row::Gold
                               : kit::Row::Plain);
    kit::label(*row, {.at = {26, MIDDLE + 14}, .anchor = {0, .5f}}, fmt::format("{} {}", needed, text(WORD_SCORE)),
               style::PAPER.sized(22).colored(style::COST));
    // The progress stops at the goal: for a prize at 10 points, a score of 7 reads "7 / 10" and a
    // score of 12 reads "10 / 10".
    kit::label(*row, {.at = {26, MIDDLE - 16}, .anchor = {0, .5f}},
               fmt::format("{} / {}", std::min(model_.getScore(), needed), needed),
               style::PAPER.sized(17).colored(style::INK_LABEL));
    showPrizes(*row, cell);
    // A prize that isn't ready is either claimed or not reached, so two texts cover the remaining
    // cases.
    if (isReady(cell))
        addClaimButton(*row, cell);
    else
        kit::label(*row, {.at = {ROW.w - 90, MIDDLE}}, text(isClaimed ? WORD_CLAIMED : WORD_NOT_REACHED),
                   style::PAPER.sized(20));
    return row;
}

void ScorePanel::showPrizes(Node& row, const ScoreAwardCell& cell)
{
    constexpr float ITEM = 74;
    bool isClaimed = cell.stats;
    float x = 170;
    // Prizes stand 84 apart, at 170, 254, 338 and so on; the row doesn't wrap or shrink them.
    for (auto& prize : cell.awards) {
        auto item = row.add({.at = {x, ROW.h / 2}}, itemOf(prize, ITEM));
        if (isClaimed)
            item->showDone();
        x += ITEM + 10;
    }
}

void ScorePanel::addClaimButton(Node& row, const ScoreAwardCell& cell)
{
    constexpr int64_t STEP_CLAIM = 20280;
    // The button keeps a copy of the index, not the reference to the cell, because it is pressed
    // long after this method has returned.
    auto claim = kit::button(
        row, {.at = {ROW.w - 90, ROW.h / 2}}, text(WORD_PICK_UP), kit::ButtonKind::Small,
        [this, index = cell.index] { model_.requestGainScoreAward(index); }, 130);
    kit::dot(*claim);
    // `exchange` returns the old value, so only the first claim button ever made becomes the
    // tutorial's target; later ones leave here.
    if (std::exchange(hasGuidePoint_, true))
        return;
    app.guideModel->setCheckPoint(STEP_CLAIM, claim, FUNCTION_ARENA);
    nextFrame([] { app.guideModel->check(STEP_CLAIM); }); // when the row has got its place on the screen
}

void ScorePanel::updateRenderByIndexList(const std::vector<int64_t>& places)
{
    for (int64_t place : places) {
        // Places outside the list are skipped: with 10 cells, -1 and 10 are ignored. The test for
        // negative numbers also has to precede the cast to an unsigned type. A repeated place does
        // no harm.
        if (place < 0 || place >= static_cast<int64_t>(cells_.size()))
            continue;
        auto& cell = cells_[static_cast<size_t>(place)];
        // Set before the refresh, which is handed this cell, and before the button for all prizes
        // is judged below.
        cell.stats = true; // claimed
        list_->refresh(static_cast<int>(place), cell);
    }
    updateClaimAllButton();
}

void ScorePanel::updateClaimAllButton()
{
    // With no cells, or none ready, `any_of` is false and the button is disabled.
    all_->setEnabled(std::ranges::any_of(cells_, [this](auto& cell) { return isReady(cell); }));
}

}
