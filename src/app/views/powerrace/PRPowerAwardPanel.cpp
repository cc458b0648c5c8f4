/*
 * Rebuilds the list of power goals at each updateUI. The player's total power is read once, then
 * used to order the goals, to find the next one and to draw the rows, so that all three agree.
 */
#include "app/views/powerrace/PRPowerAwardPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/views/common/kit.h"
#include "vz/GridView.h"

namespace powerrace {

using vz::Size;
using Goal = PowerRankingModel::Goal;

namespace {

enum Text : int64_t { TEXT_REACHED = 1556, TEXT_PAID_AT_END = 990732 };

constexpr vz::Color PALE{0xb9c8ff};

}

static constexpr Size GOAL{WIDTH, 102};

static vz::Ptr<vz::Node> rowOf(const Goal& goal, int64_t power, bool isNext)
{
    auto cell = vz::make<vz::Node>(GOAL);
    auto& row = *cell;
    bool isReached = goal.power <= power;
    kit::row(row, {.at = row.center()}, GOAL, isReached ? kit::Row::Done : isNext ? kit::Row::Gold : kit::Row::Plain);
    kit::label(row, {.at = {20, 70}, .anchor = {0, .5f}}, text(WORD_STRENGTH),
               style::PAPER.sized(18).colored(style::INK_LABEL));
    kit::label(row, {.at = {62, 71}, .anchor = {0, .5f}}, PowerRankingModel::getFormatStr(goal.power),
               style::PAPER.sized(28));
    if (isReached) {
        row.add<vz::Sprite>({.at = {40, 30}}, "ui/row_check_done")->size = {40, 40};
        kit::label(row, {.at = {70, 30}, .anchor = {0, .5f}}, text(TEXT_REACHED),
                   style::PAPER.sized(20).colored(style::GAIN));
    } else {
        // Only goals above the player's power get here. The whole-number division rounds down: 999
        // of 1000 shows 99%, so 100% can't appear before the goal is reached.
        int64_t percent = 100 * power / goal.power;
        auto bar = kit::bar(row, {.at = {95, 32}}, kit::Bar::Experience, {150, 22});
        bar->setPercent(static_cast<float>(percent));
        kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("{}%", percent), style::LABEL.sized(16));
    }
    showPrizes(row, goal.award, {GOAL.w - 52, GOAL.h / 2}, 74);
    return cell;
}

/// The goals in the list's order: first those still ahead, from the nearest to the highest, then the reached ones.
static std::vector<Goal> nearestFirst(std::vector<Goal> highestFirst, int64_t power)
{
    // Relies on goals sorted from high to low. With 400, 300, 200, 100 and a power of 250, the
    // search stops at 200 and the part before it is reversed: 300, 400, 200, 100. If no goal is
    // reached, the whole list is reversed.
    auto reached = std::ranges::find_if(highestFirst, [power](auto& goal) { return goal.power <= power; });
    std::reverse(highestFirst.begin(), reached);
    return highestFirst;
}

/// Lists the goals and their prizes. The next goal is highlighted.
void PRPowerAwardPanel::updateUI(const PowerRankingModel& model)
{
    int64_t power = app.role().getTotalAbility();
    auto goals = nearestFirst(model.getPowerAwardAry(), power);
    // After the sorting, the front is the nearest goal ahead, or a reached one if none is left. In
    // that case `next` is 0 and no row turns gold, as rowOf tests for reached goals first.
    bool isGoalAhead = !goals.empty() && goals.front().power > power;
    int64_t next = isGoalAhead ? goals.front().power : 0;
    removeChildren();
    kit::label(*this, {.at = {FRAME.w / 2, 38}}, text(TEXT_PAID_AT_END), style::LABEL.sized(17).colored(PALE));
    add<vz::GridView<Goal>>({.at = {EDGE, 58}, .anchor = {0, 0}},
                            vz::GridOptions{.view = {WIDTH, 478}, .cell = GOAL, .gap = {0, 6}},
                            [power, next](const Goal& goal, int) { return rowOf(goal, power, goal.power == next); })
        ->fill(goals);
}

}
