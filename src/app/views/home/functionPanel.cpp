#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/VantorPlaySdk.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/home.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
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
    // A second tap on the icon of the open panel is left to `showFunctionPanel`, which closes the panel.
    bool isOpenPanel = openPanel_ == function;
    if (functionPanel_ && !isOpenPanel)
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

/// Where a panel opens: above icons at the foot of the screen, else to the right of the icon.
Vec2 HomeView::cornerBeside(const FunctionWidget& icon, Size panel) const
{
    bool isAtFoot = icon.position.y < 100;
    Vec2 corner = isAtFoot ? Vec2{icon.position.x - panel.w / 2, 96} : icon.position + Vec2{44, 40 - panel.h};
    return {std::clamp(corner.x, 8.f, size.w - panel.w - 8), std::clamp(corner.y, 90.f, size.h - panel.h - 8)};
}

/// The functions whose icons are in this panel now.
static std::vector<const table::Function*> functionsIn(int64_t panel)
{
    auto functions = FunctionModel::getConfigsWithType(panel); // a "type" is the place of an icon, here a panel
    std::erase_if(functions, [panel](auto row) {
        bool belongsHere = row->father_id() == panel; // the table says it twice, by place and by panel
        return !belongsHere || FunctionModel::isHidden(row->entry());
    });
    return functions;
}

/// Opens a panel of icons beside the icon that it belongs to, or closes this panel if it is open. A tap elsewhere
/// closes it, too.
void HomeView::showFunctionPanel(int64_t function)
{
    if (functionPanel_) {
        functionPanel_->remove();
        bool wasThisPanel = openPanel_ == function;
        if (wasThisPanel)
            return;
    }
    auto owner = icon(function);
    if (!owner)
        return;
    openPanel_ = function;
    auto layer =
        add({.anchor = {0, 0}, .z = 3}, createMaskPanel(/*opacity=*/0, [](MaskLayer& mask) { mask.remove(); }));
    functionPanel_ = layer;
    addPanelIcons(*layer, *owner, function);
    registerGuide(); // the tutorial may point at one of the panel's icons
    checkShowGuide();
}

/// The column and row of an icon, from 0. Shops fill row after row, other icons column after column.
static std::pair<int, int> cellOf(int index, bool isShop)
{
    constexpr int SHOPS_IN_ROW = 2, ICONS_IN_COLUMN = 4;
    if (isShop)
        return {index % SHOPS_IN_ROW, index / SHOPS_IN_ROW};
    return {index / ICONS_IN_COLUMN, index % ICONS_IN_COLUMN};
}

/// Adds the panel beside its owner, just large enough for the icons of its functions.
void HomeView::addPanelIcons(Node& layer, const FunctionWidget& owner, int64_t function)
{
    constexpr Size CELL{96, 82};
    constexpr float MARGIN = 22;
    auto functions = functionsIn(function);
    bool isShop = function == FUNCTION_SHOP_PANEL;
    int count = static_cast<int>(functions.size()), columns = 0, rows = 0;
    for (int i = 0; i < count; i++) {
        auto [column, row] = cellOf(i, isShop);
        columns = std::max(columns, column + 1);
        rows = std::max(rows, row + 1);
    }
    Size window{static_cast<float>(columns) * CELL.w + 2 * MARGIN, static_cast<float>(rows) * CELL.h + 2 * MARGIN};
    auto panel = layer.add<vz::NinePatch>({.at = cornerBeside(owner, window), .anchor = {0, 0}}, "ui/panel", window);
    panel->touchable = true;
    panel->onTouch = [](const vz::Touch&) { return true; }; // so that a tap between the icons doesn't close it
    for (int i = 0; i < count; i++) {
        auto [column, row] = cellOf(i, isShop);
        float x = MARGIN + CELL.w * (static_cast<float>(column) + .5f);
        float y = window.h - MARGIN - CELL.h * (static_cast<float>(row) + .5f);
        auto icon = panel->add<FunctionWidget>({.at = {x, y}}, *functions[i], function);
        icon->gray = !app.roleModel->isOpen(functions[i]->entry());
        icon->onClick = [this, entry = functions[i]->entry()] { openFunction(entry); };
    }
}

}
