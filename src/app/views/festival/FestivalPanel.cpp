/*
 * Picks the panel that suits an activity and gives the panels their common parts: sending the
 * player's request, sorting rows, the claim button and the keeper's figure. The host calls
 * makeFestivalPanel, which turns type, marks and position into a screen name and creates that
 * screen. Later a click in the panel reaches claimOrBuy, whose event the host passes on to the
 * model.
 */
#include "app/views/festival/FestivalPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/views/common/Role.h"
#include "app/views/common/speech.h"
#include "table/heroes.pb.h"
#include "vz/Screens.h"
#include "vz/Text.h"

using namespace FestivalDefine;

void FestivalPanel::claimOrBuy(const GMActivityTask& row, int64_t times)
{
    // Any type other than exchange and discount goes out as a task.
    auto& event = detail_.ac_type == TYPE_EXCHANGE   ? FestivalActivityModel::FESTIVAL_GET_PRIZE_EXCHANGE
                  : detail_.ac_type == TYPE_DISCOUNT ? FestivalActivityModel::FESTIVAL_GET_PRIZE_DISCOUNT
                                                     : FestivalActivityModel::FESTIVAL_GET_PRIZE_TASK;
    hub_.events.dispatch(event, {row, times});
}

/// The name of the panel for an activity; empty for types without one. The operators can choose a special panel by a
/// mark in `funId`.
static const char* panelOf(const GMActivityDetail& detail)
{
    bool isReturning = detail.pos == ACTIVITY_POS_RETURNING;
    switch (detail.ac_type) {
    case TYPE_EXCHANGE:
        return isReturning && detail.funId == MARK_RETURN_EXCHANGE ? "CallBackExchangePanel" : "FestivalPanelExchange";
    case TYPE_DISCOUNT:
        return "FestivalPanelDiscount";
    case TYPE_TASK:
        break;
    default:
        return "";
    }
    // The order matters: a recharge task gets its own panel whatever mark funId carries, and a
    // notice is recognised before the position counts.
    if (detail.specialType == TASK_SHOW_TYPE_RECHARGE)
        return "ActivityRecharge";
    if (detail.funId == MARK_NOTICE)
        return "FestivalPanelDesc";
    bool canShowCards = detail.pos != ACTIVITY_POS_FESTIVAL; // the festival's screen lists all tasks in rows
    if (detail.funId == MARK_TASK_CARDS && canShowCards)
        return "FestivalPanelTask1";
    if (isReturning && (detail.funId == MARK_RETURN_VIP || detail.funId == MARK_RETURN_LEVEL))
        return "CallBackExchangePanel"; // also shows these tasks, despite its name
    return "FestivalPanelTask";
}

vz::Ptr<FestivalPanel> makeFestivalPanel(const FestivalPanel::Options& options)
{
    auto made = vz::Screens::make(panelOf(options.detail), vz::Screen<FestivalPanel::Options>{}.with(options));
    return std::dynamic_pointer_cast<FestivalPanel>(made);
}

void sortByState(std::vector<GMActivityTask>& rows)
{
    // Pairs compare by rank first, then by sortIndex: a Ready row with index 9 gives (0, 9) and
    // precedes a NotYet row with (1, 2). Rows with equal pairs keep their order.
    std::ranges::stable_sort(rows, {}, [](auto& row) {
        int rank = row.state == GMActivityTask::Ready ? 0 : row.state == GMActivityTask::NotYet ? 1 : 2;
        return std::pair(rank, row.sortIndex);
    });
}

vz::Button* claimButton(vz::Node& on, const vz::Place& place, const std::string& title, const GMActivityTask& row,
                        bool isHighlighted, float width, std::function<void()> click)
{
    bool canClaim = row.state == GMActivityTask::Ready;
    auto kind = isHighlighted && canClaim ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small;
    auto button = kit::button(on, place, title, kind, std::move(click), width);
    button->setEnabled(canClaim);
    return button;
}

void Keeper::show(int64_t figure, const std::string& says)
{
    constexpr float ZOOM = 1.9f, LOWEST = 200, HIGHEST = 380;
    // The exchange stores the new figure in either case; the words follow below. If both are the
    // same as before, the children stay and nothing is rebuilt.
    if (std::exchange(figure_, figure) == figure && says_ == says)
        return;
    says_ = says;
    removeChildren();
    if (!figure)
        return;
    add<vz::Sprite>({.at = {0, 150}, .z = -1}, "ui/light_round_gold")->size = {420, 480};
    add<Role>({}, figure, ZOOM);
    auto model = app.configUtils->getModelHeight(figure);
    // With a model height of 100 the bubble sits at 1.9 * 100 + 22 = 212; without a model the 22
    // is raised to 200.
    float head = std::clamp(ZOOM * static_cast<float>(model ? model->height_y() : 0) + 22, LOWEST, HIGHEST);
    speech(*this, {.at = {0, head}, .z = 1}, says);
}
