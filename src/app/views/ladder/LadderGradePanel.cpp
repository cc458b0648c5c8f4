/*
 * Lists the ladder's grades from the highest down, marks the player's own in gold and scrolls to
 * it. build sorts the rows of the grade table and hands them to a grid, which gets its cells from
 * rowOf. Once the grid is filled, onFilled works out where the player's row is.
 */
#include "app/views/ladder/LadderGradePanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/views/common/Item.h"
#include "table/contests.pb.h"
#include "vz/GridView.h"

namespace ladder {

using vz::Size;

namespace {

constexpr Size WINDOW{900, 560}, ROW{840, 82};

// Counted from a row's left edge. At 68 per icon there is room for four prizes in the first
// column, ending at 582, and for three in the second, ending at 804 of 840.
constexpr float ONCE = 320, DAILY = 610; // columns of prizes

enum Text : int64_t { TEXT_ONCE = 990421, TEXT_DAILY };

vz::Ptr<vz::Node> rowOf(const table::RealtimeInfo& grade, bool isOwn)
{
    constexpr float MIDDLE = ROW.h / 2, ICON = 58;
    auto row = vz::make<vz::Node>(ROW);
    kit::row(*row, {.at = row->center()}, ROW, isOwn ? kit::Row::Gold : kit::Row::Plain);
    row->add<vz::Sprite>({.at = {48, MIDDLE}}, fmt::format("ui/res_league_{}", grade.icon()))->size = {64, 64};
    kit::label(*row, {.at = {92, MIDDLE + 14}, .anchor = {0, .5f}}, text(grade.name()), style::PAPER.sized(22));
    // A need_rank of 0 adds no condition, so such a grade shows its points alone.
    auto needs = text(WORD_POINTS_OF, {grade.score()});
    if (grade.need_rank())
        needs += "　" + text(WORD_TOP_PLACES, {grade.need_rank()});
    kit::label(*row, {.at = {92, MIDDLE - 16}, .anchor = {0, .5f}}, needs,
               style::PAPER.sized(16).colored(style::INK_LABEL));
    // x is a copy, so moving it along doesn't affect the other column.
    auto showPrizes = [&](float x, int64_t drop) {
        for (auto& prize : app.role().getItemsByDropId(drop)) {
            row->add({.at = {x + ICON / 2, MIDDLE}}, itemOf(prize, ICON));
            x += ICON + 10;
        }
    };
    if (grade.entry() > 1) // everybody begins in the first
        showPrizes(ONCE, grade.grade_award());
    showPrizes(DAILY, grade.daily_award());
    return row;
}
}

LadderGradePanel::LadderGradePanel(int64_t grade) : LayerDialog(text(WORD_GRADE), WINDOW), grade_(grade) {}

void LadderGradePanel::build()
{
    LayerDialog::build();
    float head = WINDOW.h - 78;
    for (auto [x, words] : {std::pair(ONCE, TEXT_ONCE), {DAILY, TEXT_DAILY}})
        kit::label(*bg, {.at = {30 + x, head}, .anchor = {0, .5f}}, text(words), style::LABEL.sized(17));
    // The grid gets pointers into the table, so the table's rows must outlive the panel.
    std::vector<const table::RealtimeInfo*> grades;
    for (auto& grade : app.configUtils->getTable<table::RealtimeInfo>())
        grades.push_back(&grade);
    std::ranges::sort(grades, std::greater(), &table::RealtimeInfo::entry);
    auto list = bg->add<vz::GridView<const table::RealtimeInfo*>>(
        {.at = {30, 28}, .anchor = {0, 0}}, vz::GridOptions{.view = {ROW.w, head - 48}, .cell = ROW, .gap = {0, 6}},
        [this](auto grade, int) { return rowOf(*grade, grade->entry() == grade_); });
    // Set before fill, so that it is in place when the cells are made. With 20 grades and grade_
    // 5, the index is 20 − 5 = 15, counted from 0. This holds as long as the entries run from 1
    // without gaps.
    list->onFilled = [this, list, count = static_cast<int64_t>(grades.size())] {
        int64_t grade = std::max<int64_t>(1, grade_); // 0 while the player's record isn't loaded
        int64_t fromTop = count - grade;              // the highest grade is at the top
        if (auto own = list->cell<Node>(static_cast<int>(fromTop)))
            list->scrollToChild(*own);
    };
    list->fill(grades);
}

}
