/*
 * Draws the book: a grid of spirit cards on the left, and on the right the level, its bonuses and
 * the gifts. Each update clears the sheet and draws it all again from the model and the tables,
 * with updateUI calling showLevel, which calls showGifts. Opening the panel and claiming a gift
 * both send requests through the model; the handlers here don't change what is drawn.
 */
#include "app/views/spirit/SpiritBookPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/kit.h"
#include "app/views/spirit/spiritCard.h"
#include "app/views/spirit/texts.h"
#include "table/spirit.pb.h"

namespace spirit {

constexpr float MIDDLE = 850; // x of the middle of what is beside the spirits

SpiritBookPanel::SpiritBookPanel(SpiritModel& model) : SpiritPanel(model, text(TEXT_BOOK), {1016, 560}) {}

void SpiritBookPanel::build()
{
    // The base creates the sheet and draws what the model knows already. The request goes out
    // after that, so an update that follows it finds a sheet to draw on.
    SpiritPanel::build();
    model.elementBookQueryReq();
}

/// All spirits, a line for each quality, with the kinds from the last to the first, as in other lists of spirits.
void SpiritBookPanel::updateUI()
{
    // Without this, each update would put a second set of cards and rows over the old one.
    sheet->removeChildren();
    auto card = kit::card(*sheet, {.at = {360, 271}}, {656, 486});
    std::vector<const table::ElementSprite*> all;
    for (auto& row : app.configUtils->getSpiritBookInfo())
        all.push_back(&row);
    // Quality rises and kind falls, hence the minus: (quality 1, kind 3), (1, 2), (2, 3).
    std::ranges::sort(all, std::less(), [](auto row) { return std::pair(row->quality(), -row->kind()); });
    constexpr int COLUMNS = 7;
    for (size_t i = 0; i < all.size(); i++) {
        auto column = static_cast<float>(i % COLUMNS), line = static_cast<float>(i / COLUMNS);
        int64_t grade = model.getElementBookNowGrade(all[i]->kind(), all[i]->quality());
        bool isMet = grade > 0; // else the card only shows a silhouette
        auto caption = fmt::format("{}/{}", grade, SpiritModel::getElementMaxGrade(all[i]->quality()));
        card->add({.at = {16 + 90 * column, 472 - 154 * line}, .anchor = {0, 1}},
                  spiritCard(*all[i], {84, 144}, caption, isMet));
    }
    showLevel(model.getElementBookNowLevel());
}

void SpiritBookPanel::showLevel(int64_t level)
{
    constexpr float LEFT = 716;
    auto& tables = *app.configUtils;
    auto levels = tables.getSpiritBookInfos();
    // Also protects the calls of last() below and in showGifts, which need at least one level.
    if (levels.empty())
        return;
    // Either row can be null: without `now` the title uses a general word, and without `next`, at
    // the highest level, the goal is that of the last row.
    auto now = tables.getSpiritBookInfoByLevel(level);
    auto next = tables.getSpiritBookInfoByLevel(level + 1);
    int64_t total = model.getElementBookTotalGrade(), goal = (next ? next : levels.last())->sprite_total_grade();
    kit::label(*sheet, {.at = {MIDDLE, 492}}, fmt::format("{} {}", now ? text(now->name()) : text(TEXT_LEVEL), level),
               style::TITLE.sized(30).colored(vz::Color(0xffd45a)));
    auto bar = kit::bar(*sheet, {.at = {MIDDLE, 451}}, kit::Bar::Experience, {268, 26});
    // The lower limit of 1 prevents a division by zero. A total of 30 with a goal of 40 gives 75
    // percent.
    bar->setPercent(100 * static_cast<float>(total) / static_cast<float>(std::max<int64_t>(1, goal)));
    kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("{}/{}", total, goal), style::LABEL.sized(16));
    attributeRows(*sheet, {.at = {LEFT, 426}, .width = 268, .rowHeight = 34}, bookBonuses(level));
    showGifts(level);
}

/// The lowest level of the book whose gift can be claimed; null if there is none.
static const table::ElementBook* levelToClaim(SpiritModel& model)
{
    // Returns the first match, so it is the lowest level only as long as the table lists levels in
    // rising order.
    int64_t total = model.getElementBookTotalGrade();
    for (auto& row : app.configUtils->getSpiritBookInfos())
        if (row.sprite_total_grade() <= total && !model.isAward(row.entry()))
            return &row;
    return nullptr;
}

static const char* pictureOfGift(bool isReached, bool isTaken)
{
    // Tested first, because a gift that was taken belongs to a level that was reached.
    if (isTaken)
        return "ui/star_box_open";
    return isReached ? "ui/star_box_ready" : "ui/star_box_shut";
}

/// The gifts of three levels: the one that can be claimed, or else the next one, with its neighbours.
void SpiritBookPanel::showGifts(int64_t level)
{
    auto& tables = *app.configUtils;
    int64_t total = model.getElementBookTotalGrade(), highest = tables.getSpiritBookInfos().last()->level();
    auto waiting = levelToClaim(model);
    int64_t middle = waiting ? waiting->level() : std::min(level + 1, highest);
    // Keeps three rows within the table. With 10 levels, a middle of 5 shows 4 to 6, a middle of
    // 10 shows 8 to 10, and a middle of 1 shows 1 to 3. The inner max keeps the upper limit from
    // falling below 1 in a table of fewer than three levels, which std::clamp doesn't allow.
    int64_t first = std::clamp<int64_t>(middle - 1, 1, std::max<int64_t>(1, highest - 2));
    for (int64_t at = first; at < first + 3; at++) {
        auto row = tables.getSpiritBookInfoByLevel(at);
        // Happens when the book has fewer than three levels.
        if (!row)
            continue;
        bool isTaken = model.isAward(row->entry()), isReached = row->sprite_total_grade() <= total;
        auto kind = isTaken ? kit::Row::Done : isReached ? kit::Row::Gold : kit::Row::Blue;
        auto line = kit::row(*sheet, {.at = {MIDDLE, 258 - 64 * static_cast<float>(at - first)}}, {264, 56}, kind);
        kit::label(*line, {.at = {26, 28}}, std::to_string(at), style::TITLE.sized(22));
        kit::label(*line, {.at = {72, 28}}, text(row->name()), style::LABEL.sized(20));
        auto box = line->add<vz::Button>(
            {.at = {208, 30}}, vz::Button::Options{.picture = pictureOfGift(isReached, isTaken), .size = {62, 62}});
        // A tap on the box only opens a dialog about its content; claiming is left to the button
        // below.
        box->onClick = [drop = row->award(), name = row->name()] {
            vz::make<BoxRewardsDialog>(text(name), std::atoll(drop.c_str()))->open();
        };
        if (isReached && !isTaken)
            kit::dot(*line);
    }
    // Claims one level at a time, the lowest first. The entry is fixed when the button is drawn; 0
    // means that there is nothing to claim, and the button is then disabled.
    auto claim = kit::button(*sheet, {.at = {MIDDLE, 62}}, text(TEXT_CLAIM), kit::ButtonKind::Yellow,
                             [this, book = waiting ? waiting->entry() : 0] { model.elementBookAwardReq(book); });
    claim->setEnabled(waiting);
}

}
