/*
 * Draws the prize rows from the model's present state and hands claims back to the model. goals()
 * gathers the fight goals and then the two rankings; show() empties list_ and draws them anew
 * through showRow(). Pressing a claim button changes no row by itself: the row changes when the
 * model sends an event and show() runs again. build() has to come first, as it creates list_.
 */
#include "app/views/championship/TopFightAwardView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/arena/ArenaModel.h"
#include "app/rules/prizeboxes.h"
#include "app/views/championship/openTopFightRanks.h"
#include "app/views/common/Item.h"
#include "table/contests.pb.h"

namespace championship {

using vz::Size;

namespace {

enum Text : int64_t {
    // The ids below run on from this one, up to 990705, so an entry put in between would shift
    // those after it.
    TEXT_FIGHTS = 990701,
    TEXT_LOCAL_PLACE,
    TEXT_GROUP_PLACE,
    TEXT_NO_LOCAL_PLACE,
    TEXT_NO_GROUP_PLACE,
};

}

TopFightAwardView::TopFightAwardView(std::shared_ptr<TopFightModel> model)
    : LayerDialog(text(WORD_PRIZES), {760, 560}), model_(std::move(model))
{}

void TopFightAwardView::build()
{
    LayerDialog::build();
    list_ = bg->add<Node>({.anchor = {0, 0}}, bg->size);
    for (auto& event : {TopFightModel::PRIZES_LOADED, TopFightModel::RANK_PRIZE_CLAIMED})
        listen(model_->events, event, &TopFightAwardView::show);
    // This event carries the prizes, which show() doesn't take, so a lambda drops them.
    listen(model_->events, TopFightModel::FIGHT_PRIZE_CLAIMED, [this](const Prizes&) { show(); });
    show();
}

/// The prize for a place in a ranking. `none` is the text for players without one.
TopFightAwardView::Goal TopFightAwardView::rankGoal(int64_t rank, int64_t name, int64_t none, const char* setting,
                                                    bool isClaimed, std::function<void()> claim) const
{
    // Rank 0 means no place: the setting is then not read, and the goal has no prizes. A drop of 0
    // also leaves the goal unreached, even for a player with a place.
    int64_t drop = rank ? dropOfRank(app.configUtils->getVariable(setting).pairs(), rank) : 0;
    return {.name = rank ? text(name, {rank}) : text(none),
            .prizes = drop ? app.role().getItemsByDropId(drop) : Prizes(),
            .isReached = drop != 0,
            .isClaimed = isClaimed,
            .claim = std::move(claim)};
}

std::vector<TopFightAwardView::Goal> TopFightAwardView::goals() const
{
    auto& state = model_->prizes();
    std::vector<Goal> goals;
    for (auto& box : prizeBoxesOf("CHAMPIONSHIP_FIGHT_REWARD")) {
        int64_t fights = box.points; // the server knows each prize by this number
        bool isClaimed = model_->getTimesStatusByIndex(fights);
        // With 3 fights of 5 the progress is "3/5"; at 5 the goal is reached. The claim copies
        // `fights`, because the loop's variables are gone when the button is pressed.
        goals.push_back({.name = text(TEXT_FIGHTS, {fights}),
                         .prizes = app.role().getItemsByDropId(box.drop),
                         .isReached = state.fight_times() >= fights,
                         .isClaimed = isClaimed,
                         .claim = [this, fights] { model_->getActivityReward(fights); },
                         .progress = fmt::format("{}/{}", state.fight_times(), fights)});
    }
    goals.push_back(rankGoal(state.local_rank(), TEXT_LOCAL_PLACE, TEXT_NO_LOCAL_PLACE, LOCAL_PRIZES,
                             state.local_reward_stat(), [this] { model_->getLocalRankReward(); }));
    goals.push_back(rankGoal(state.group_rank(), TEXT_GROUP_PLACE, TEXT_NO_GROUP_PLACE, GROUP_PRIZES,
                             state.group_reward_stat(), [this] { model_->getGlobalRankReward(); }));
    return goals;
}

void TopFightAwardView::show()
{
    list_->removeChildren();
    // Rows are 90 high and 98 apart, which leaves 8 between them: 458, 360, 262 and so on.
    float y = 458;
    for (auto& goal : goals()) {
        showRow(goal, y);
        y -= 98;
    }
}

void TopFightAwardView::showRow(const Goal& goal, float y)
{
    constexpr Size ROW{700, 90};
    constexpr float MIDDLE = ROW.h / 2, ITEM = 68;
    // A claimed goal is never ready, so its row gets no button.
    bool isReady = goal.isReached && !goal.isClaimed;
    auto row = kit::row(*list_, {.at = {bg->size.w / 2, y}}, ROW,
                        goal.isClaimed ? kit::Row::Done
                        : isReady      ? kit::Row::Gold
                                       : kit::Row::Plain);
    kit::label(*row, {.at = {28, MIDDLE}, .anchor = {0, .5f}}, goal.name, style::PAPER.sized(21))->shrinkTo(260, 13);
    // Items are 68 wide with gaps of 10, so they stand at 340, 418, 496.
    float x = 340;
    for (auto& prize : goal.prizes) {
        row->add({.at = {x, MIDDLE}}, itemOf(prize, ITEM));
        x += ITEM + 10;
    }
    if (isReady)
        kit::button(*row, {.at = {608, MIDDLE}}, text(WORD_CLAIM), kit::ButtonKind::SmallYellow, goal.claim);
    else
        kit::label(*row, {.at = {608, MIDDLE}}, goal.isClaimed ? text(WORD_CLAIMED) : goal.progress,
                   style::PAPER.sized(20).colored(style::INK_LABEL));
}

}
