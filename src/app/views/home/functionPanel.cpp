#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/VantorPlaySdk.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/home.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/rules/vip.h"
#include "app/views/home/FunctionWidget.h"
#include "app/views/home/HomeView.h"
#include "message/login.pb.h"
#include "message/player.pb.h"

namespace home {

using vz::Size;
using vz::Vec2;

namespace {

/// Calls a function of the home screen, if there is one: panels open beside its icons.
void openAtHome(void (HomeView::*open)())
{
    if (auto home = dynamic_cast<HomeView*>(app.scene->getView(HOME_VIEW.name)))
        (home->*open)();
}

const Door more{FUNCTION_FUN_PANEL, [] { openAtHome(&HomeView::showMore); }};
const Door shops{FUNCTION_SHOP_PANEL, [] { openAtHome(&HomeView::showShops); }};
const Door payBack{FUNCTION_PAYBACK, [] { openAtHome(&HomeView::showPayBackPanel); }};
const Door community{FUNCTION_COMMUNITY, [] { app.vantorplaysdk->show(); }};

}

void HomeView::openFunction(int64_t function)
{
    if (functionPanel_ && openPanel_ != function)
        functionPanel_->remove();
    if (notice_)
        notice_->remove();
    Door::open(function);
}

// --- panels of icons

void HomeView::showMore()
{
    showFunctionPanel(FUNCTION_FUN_PANEL);
}

void HomeView::showShops()
{
    showFunctionPanel(FUNCTION_SHOP_PANEL);
}

/// Opens a panel of icons beside the icon that it belongs to. A tap elsewhere closes it.
void HomeView::showFunctionPanel(int64_t function)
{
    constexpr int IN_COLUMN = 4, IN_ROW = 2; // more icons go downwards, those of shops sideways
    constexpr Size CELL{96, 82};
    constexpr float MARGIN = 22;
    if (functionPanel_) {
        functionPanel_->remove();
        if (openPanel_ == function)
            return;
    }
    auto owner = icon(function);
    if (!owner)
        return;
    std::vector<const table::Function*> children;
    for (auto row : FunctionModel::getConfigsWithType(function))
        if (row->father_id() == function &&
            row->entry() != (app.roleModel->isNextWeek() ? FUNCTION_RANK : FUNCTION_RANK2) &&
            !(row->entry() == FUNCTION_PAYBACK && app.roleModel->getRoleStats().pay_back_status() == PAY_BACK_DONE))
            children.push_back(row);

    openPanel_ = function;
    auto layer = add({.anchor = {0, 0}, .z = 3}, createMaskPanel(0, [](MaskLayer& mask) { mask.remove(); }));
    functionPanel_ = layer;
    auto count = static_cast<int>(children.size());
    bool isShops = function == FUNCTION_SHOP_PANEL;
    int columns = isShops ? std::min(count, IN_ROW) : (count + IN_COLUMN - 1) / IN_COLUMN;
    int rows = isShops ? (count + IN_ROW - 1) / IN_ROW : std::min(count, IN_COLUMN);
    Size window{static_cast<float>(columns) * CELL.w + 2 * MARGIN, static_cast<float>(rows) * CELL.h + 2 * MARGIN};
    bool isAtFoot = owner->position.y < 100;
    Vec2 corner = isAtFoot ? Vec2{owner->position.x - window.w / 2, 96} : owner->position + Vec2{44, 40 - window.h};
    corner = {std::clamp(corner.x, 8.f, size.w - window.w - 8), std::clamp(corner.y, 90.f, size.h - window.h - 8)};
    auto panel = layer->add<vz::NinePatch>({.at = corner, .anchor = {0, 0}}, "ui/panel", window);
    panel->touchable = true;
    panel->onTouch = [](const vz::Touch&) { return true; };
    for (int i = 0; i < count; i++) {
        auto column = static_cast<float>(isShops ? i % IN_ROW : i / IN_COLUMN);
        auto row = static_cast<float>(isShops ? i / IN_ROW : i % IN_COLUMN);
        auto icon = panel->add<FunctionWidget>(
            {.at = {MARGIN + CELL.w * (column + .5f), window.h - MARGIN - CELL.h * (row + .5f)}}, *children[i],
            function);
        icon->gray = !app.roleModel->isOpen(children[i]->entry());
        icon->onClick = [this, entry = children[i]->entry()] { openFunction(entry); };
    }
    registerGuide();
    checkShowGuide();
}

}
