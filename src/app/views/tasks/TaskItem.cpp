#include "app/views/tasks/TaskItem.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/home/Door.h"
#include "app/rules/prizeboxes.h"
#include "app/views/common/Item.h"
#include "table/tasks.pb.h"

namespace tasks {

namespace {

constexpr vz::Color NAME{0xb23a2a};

}

TaskItem::TaskItem(const TaskModel::Entry& task, TaskModel& model) : Node(SIZE), task_(task), model_(model) {}

void TaskItem::build()
{
    state_ = add<vz::Node>({.anchor = {0, 0}}, size);
    float middle = size.w / 2;
    add<vz::Sprite>({.at = {middle, 300}, .z = 1},
                    fmt::format("image/configImage/functionIcon/{}", task_.config->icon()))
        ->size = {92, 92};
    kit::label(*this, {.at = {middle, 234}, .z = 1}, text(task_.config->name()),
               {.size = 24, .color = NAME, .face = vz::Face::Serif})
        ->shrinkTo(size.w - 30);
    kit::label(*this, {.at = {middle, 204}, .z = 1}, text(task_.config->des()), style::PAPER)
        ->shrinkTo(size.w - 26, 12);

    // Daily tasks add points to the bar of prize boxes. The player's level decides how many.
    if (points() > 0) {
        auto orb = add<vz::Sprite>({.at = {size.w - 38, size.h - 38}, .z = 1}, "ui/orb");
        orb->size = {50, 50};
        points_ =
            kit::label(*this, {.at = orb->position, .z = 2}, fmt::format("+{}", points()), style::LABEL.sized(18));
    }

    constexpr float ICON = 78, STEP = 84;
    auto prizes = app.role().getItemsByDropId(task_.config->drops());
    if (task_.config->player_xp() > 0) {
        auto& experience = prizes.emplace_back();
        experience.set_refer(ITEM_EXP_FLAG);
        experience.set_amount(task_.config->player_xp());
        experience.set_category(TYPE_ITEM);
    }
    // More than two prizes are closer together.
    float step = std::min(STEP, (size.w - 20) / static_cast<float>(std::max<size_t>(prizes.size(), 1)));
    float icon = std::min(ICON, step - 4), x = middle - step * (static_cast<float>(prizes.size()) - 1) / 2;
    for (auto& prize : prizes) {
        add({.at = {x, 108}, .z = 1}, itemOf(prize, icon));
        x += step;
    }
    showState();
}

int64_t TaskItem::points() const
{
    return pointsOf(*task_.config, app.role().getRoleLevel());
}

void TaskItem::setStatu(int64_t status, int64_t progress)
{
    if (points_)
        points_->setText(fmt::format("+{}", points()));
    if (status == task_.status && progress == task_.progress)
        return;
    task_.status = status;
    task_.progress = progress;
    showState();
}

/// The parts that change while the card is visible: background, bar and button.
void TaskItem::showState()
{
    state_->removeChildren();
    float middle = size.w / 2;
    bool isComplete = task_.status == TASK_COMPLETE, isClaimed = task_.status == TASK_CLAIMED;
    if (isComplete)
        kit::glow(*state_, size);
    auto unclaimed = isComplete ? kit::Row::Gold : kit::Row::Plain;
    kit::row(*state_, {.at = center()}, size, isClaimed ? kit::Row::Done : unclaimed);
    int64_t most = std::max<int64_t>(task_.config->progress(), 1);
    int64_t done = isComplete || isClaimed ? most : std::min(task_.progress, most);
    auto bar = kit::bar(*state_, {.at = {middle, 172}}, isComplete ? kit::Bar::Life : kit::Bar::Experience, {190, 26});
    bar->setPercent(100 * static_cast<float>(done) / static_cast<float>(most));
    kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("{} / {}", done, most), style::LABEL.sized(19));

    button_ = nullptr;
    if (isClaimed)
        kit::label(*state_, {.at = {middle, 38}}, text(WORD_CLAIMED), style::PAPER.sized(21));
    else
        showButton(isComplete);
}

/// A button to claim the prizes, or to go to the screen where the task can be done. Some tasks have no such screen.
void TaskItem::showButton(bool isComplete)
{
    bool hasScreen = task_.config->where() != "0";
    if (!isComplete && !hasScreen)
        return;
    button_ = kit::button(
        *state_, {.at = {size.w / 2, 38}}, text(isComplete ? WORD_CLAIM : WORD_GO), kit::ButtonKind::Small,
        [this] { onButton(); }, 152);
    if (isComplete)
        kit::dot(*button_);
}

void TaskItem::onButton()
{
    if (task_.status != TASK_COMPLETE)
        return jumpTo(task_.config->where(), task_.config->extra());
    model_.TaskGetAwardReq(task_.config->entry());
}

}
