/*
 * Shows what a player gets back for earlier payments and finishes the claim. showPayBackPanel
 * works out the gain from the record in roleModel, and its button sends the request;
 * onRefundClaimed then updates the model and the bars and closes the panel. The two share
 * payBackPanel_, which is set on opening.
 */
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/rules/vip.h"
#include "app/views/common/RulePanel.h"
#include "app/views/home/HomeView.h"
#include "message/player.pb.h"

namespace home {

using vz::Size;
using vz::Vec2;

/// Refunds for purchases during the test phase.
void HomeView::showPayBackPanel()
{
    enum Text : int64_t {
        TEXT_NONE = 48614,
        TEXT_TITLE = 48615,
        TEXT_THANKS = 48616,
        TEXT_PAID = 48617,
        TEXT_BACK = 48618,
        TEXT_VIP = 48619,
        TEXT_DIAMONDS = 48620,
        TEXT_ONCE = 48621,
    };
    constexpr Size WINDOW{600, 400};
    auto& record = app.roleModel->getPayBack();
    if (!record)
        return toast(TEXT_NONE);
    auto panel = vz::make<RulePanel>(text(TEXT_TITLE), "", WINDOW);
    panel->open(this);
    payBackPanel_ = panel.get();
    // The new level follows from the present experience plus the refunded; std::max keeps the
    // present level if that is higher.
    int64_t level = std::max(app.roleModel->getVip(), vipOf(app.roleModel->getVipExp() + record->vip_xp()));
    // Counted from the window's lower edge: six lines from 296 down to 106, 38 apart, then the
    // button at 50.
    float y = 296;
    auto line = [&](const std::string& words) {
        kit::label(*panel, {.at = panel->center() + Vec2{-220, y - WINDOW.h / 2}, .anchor = {0, .5f}, .z = 3}, words,
                   style::PAPER.sized(20));
        y -= 38;
    };
    line(text(TEXT_THANKS));
    line(fmt::format("{}{}{}", text(TEXT_PAID), record->pay_count(), text(TEXT_BACK)));
    line(fmt::format("{} ×{}", text(TEXT_VIP), record->vip_xp()));
    line(fmt::format("{} ×{}", text(TEXT_DIAMONDS), PAY_BACK_DIAMONDS * record->vip_xp()));
    line(fmt::format("VIP{} → VIP{}", app.roleModel->getVip(), level));
    line(text(TEXT_ONCE));
    kit::button(*panel, {.at = panel->center() + Vec2{0, 50 - WINDOW.h / 2}, .z = 3}, text(WORD_CLAIM),
                kit::ButtonKind::Yellow, [] { app.roleModel->payBackAwardReq(); });
}

void HomeView::onRefundClaimed()
{
    constexpr int64_t TEXT_THERE = 48613;
    toast(TEXT_THERE);
    app.roleModel->setPayBack(); // notes that the refund has been claimed
    // Has to follow setPayBack, so that the bars find the model up to date.
    refreshBars();
    if (payBackPanel_)
        payBackPanel_->remove();
}

}
