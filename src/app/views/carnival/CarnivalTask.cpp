#include "app/views/carnival/CarnivalTask.h"
#include "app/config/texts.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/tasks.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/carnival/CarnivalModel.h"
#include "app/models/home/Door.h"
#include "app/rules/carnival.h"
#include "app/views/common/Item.h"
#include "app/views/common/purchases.h"
#include "table/tasks.pb.h"

namespace carnival {

namespace {

enum Text : int64_t { TEXT_RAISE_VIP = 4286, TEXT_VIP = 4287, TEXT_TASKS_ARE_OVER = 48313, TEXT_TOMORROW = 990060 };

}

void showPrizes(vz::Node& on, vz::Vec2 at, int64_t drop, float width, float step)
{
    for (auto& prize : app.role().getItemsByDropId(drop)) {
        on.add({.at = at + vz::Vec2{width / 2, 0}, .anchor = {.5f, .5f}}, itemOf(prize, width));
        at.x += step;
    }
}

CarnivalTask::CarnivalTask(const table::CarnivalInfo& row, float width, int64_t day)
    : Node(vz::Size{width, HEIGHT}), row_(row), day_(day)
{}

void CarnivalTask::build()
{
    int64_t status = CarnivalModel::statusOf(row_);
    bool canClaim = status == TASK_COMPLETE && row_.vip_level() <= app.role().getVip();
    auto look = canClaim ? kit::Row::Gold : kit::Row::Plain;
    if (status == TASK_CLAIMED)
        look = kit::Row::Done;
    kit::row(*this, {.at = center()}, {size.w, HEIGHT}, look);
    bool namesDay = row_.where() == "jumpToRecharge"; // recharges only count on the task's day
    auto words = namesDay ? text(row_.task_desc(), {CarnivalModel::getDateByDay(day_)}) : text(row_.task_desc());
    kit::label(*this, {.at = {24, HEIGHT - 21}, .anchor = {0, .5f}}, words, style::PAPER.sized(20))
        ->shrinkTo(size.w - 190, 12);
    showPrizes(*this, {24, 41}, row_.drops(), 62, 70);
    showState();
}

std::string CarnivalTask::progressText() const
{
    bool isMoney = row_.require_type() == TASK_RECHARGE || row_.require_type() == TASK_RECHARGE_DAILY;
    int64_t unit = isMoney ? 100 : 1; // money is counted in hundredths
    return fmt::format("{}/{}", CarnivalModel::progressOf(row_) / unit, row_.progress() / unit);
}

/// A button on the right, and above it how far the task is or which VIP level it needs.
void CarnivalTask::showState()
{
    int64_t status = CarnivalModel::statusOf(row_);
    bool needsVip = row_.vip_level() > app.role().getVip();
    float right = size.w - 92;
    if (day_ > CarnivalModel::today()) {
        showButton(TEXT_TOMORROW, [] { toast(TEXT_TOMORROW); })->gray = true;
        return;
    }
    if (status == TASK_CLAIMED) {
        add<vz::Sprite>({.at = {right, HEIGHT / 2}}, "ui/row_check_done");
        return;
    }
    if (status == TASK_COMPLETE && !needsVip) {
        showButton(
            WORD_COLLECT, [entry = row_.entry()] { CarnivalModel::get().getPrizeReq(entry); }, Yellow);
        return;
    }
    kit::label(*this, {.at = {right, HEIGHT - 26}}, needsVip ? text(TEXT_VIP, {row_.vip_level()}) : progressText(),
               style::PAPER.sized(18).colored(style::COST))
        ->shrinkTo(150, 11);
    auto period = CarnivalModel::get().getCarnivelState();
    bool canStillClaim = status == TASK_COMPLETE && period == CarnivalModel::PRIZES;
    if (period != CarnivalModel::TASKS && !canStillClaim)
        showButton(WORD_OVER, [] { toast(TEXT_TASKS_ARE_OVER); });
    else if (status != TASK_COMPLETE && isMissed(row_, CarnivalModel::today()))
        showButton(WORD_OVER, [] { toast(WORD_OVER); });
    else if (needsVip)
        showButton(TEXT_RAISE_VIP, [] { gotoRecharge(RECHARGE_VIP); });
    else if (row_.where() != "0") // there is a screen for it
        showButton(WORD_GO, [&row = row_] { jumpTo(row.where(), row.extra()); });
    else
        showButton(WORD_COLLECT, nullptr)->setEnabled(false);
}

vz::Button* CarnivalTask::showButton(int64_t title, std::function<void()> click, Look look)
{
    bool isYellow = look == Yellow;
    auto button = add<vz::Button>(
        {.at = {size.w - 92, 42}},
        vz::Button::Options{.picture = isYellow ? "ui/btn_small_yellow" : "ui/btn_small",
                            .size = {140, 50},
                            .title = text(title),
                            .style = (isYellow ? style::YELLOW_BUTTON : style::BLUE_BUTTON).sized(19),
                            .sound = isYellow ? UI_EFFECT_MUSIC::PLAYER_ICON : UI_EFFECT_MUSIC::COMMOM_BUTTON});
    button->onClick = std::move(click);
    if (isYellow)
        button->run(vz::forever(seq(vz::scaleTo(1.05f, .7f), vz::scaleTo(.97f, .7f))));
    return button;
}

}
