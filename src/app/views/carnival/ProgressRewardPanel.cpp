#include "app/views/carnival/ProgressRewardPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/carnival/CarnivalModel.h"
#include "app/views/common/Item.h"

namespace carnival {

enum Text : int64_t { TEXT_GREAT = 48297, TEXT_MORE_HEAT_PAYS = 3002003 };

void ProgressRewardPanel::build()
{
    content_ = add<Node>({.anchor = {0, 0}}, size);
    listen(app.events, CarnivalModel::CARNIVAL_PROGRESS, &ProgressRewardPanel::refresh);
    refresh();
}

void ProgressRewardPanel::refresh()
{
    content_->removeChildren();
    visible = CarnivalModel::get().progressSwitch > 0;
    kit::card(*content_, {.at = content_->center()}, size);
    showGreatPrize();
    showTiers();
    showClaim();
}

void ProgressRewardPanel::showGreatPrize()
{
    auto& model = CarnivalModel::get();
    float middle = size.w / 2;
    kit::label(*content_, {.at = {middle, size.h - 34}}, text(TEXT_GREAT), style::PAPER.sized(23).colored(style::COST));
    if (auto prizes = app.role().getItemsByDropId(model.getGreatPrize()); !prizes.empty()) {
        auto icon = itemOf(prizes.front(), 92);
        kit::glow(*icon, icon->size);
        content_->add({.at = {middle, size.h - 104}, .anchor = {.5f, .5f}}, icon);
    }
    int64_t most = model.getProgressMax();
    auto bar = kit::bar(*content_, {.at = {middle, size.h - 178}}, kit::Bar::Experience, {size.w - 36, 24});
    bar->setPercent(most ? 100 * static_cast<float>(model.rewardProgress) / static_cast<float>(most) : 0);
    kit::label(*bar, {.at = bar->center(), .z = 3},
               fmt::format("{}{}/{}", text(WORD_CARNIVAL_HEAT), model.rewardProgress, most), style::LABEL.sized(15));
}

void ProgressRewardPanel::showTiers()
{
    int64_t tasksDone = CarnivalModel::get().rewardProgress, claimedUpTo = CarnivalModel::get().progressStatus;
    float y = size.h - 222;
    for (auto& tier : app.configUtils->getVariable("CARNIVAL_TASK_PRIZE").pairs()) {
        if (tier.size() < 2) // a tier needs a number of tasks and a prize
            continue;
        auto tasksNeeded = static_cast<int64_t>(tier[0]);
        bool isReached = tasksNeeded <= tasksDone, isClaimed = tasksNeeded <= claimedUpTo;
        kit::label(*content_, {.at = {44, y}}, std::to_string(tasksNeeded),
                   style::PAPER.sized(21).colored(isReached ? style::GAIN : style::INK_LABEL));
        float x = 100;
        for (auto& prize : app.role().getItemsByDropId(static_cast<int64_t>(tier[1]))) {
            auto icon = content_->add({.at = {x, y}, .anchor = {.5f, .5f}}, itemOf(prize, 46));
            if (isClaimed)
                icon->showDone();
            x += 54;
        }
        y -= 50;
    }
}

void ProgressRewardPanel::showClaim()
{
    float middle = size.w / 2;
    if (!CarnivalModel::get().isHaveProgressRewardCanGet()) {
        kit::label(*content_, {.at = {middle, 40}}, text(TEXT_MORE_HEAT_PAYS),
                   style::PAPER.sized(16).colored(style::INK_LABEL).aligned(vz::Align::Center).wrapped(size.w - 40));
        return;
    }
    kit::dot(*kit::button(
        *content_, {.at = {middle, 42}}, text(WORD_COLLECT), kit::ButtonKind::SmallYellow,
        [] { CarnivalModel::get().getProgressReward(); }, 160));
}
}
