#include "app/views/home/FunctionWidget.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/events/home.h"
#include "app/manager/events/role.h"
#include "app/models/RoleModel.h"
#include "app/models/carnival/CarnivalModel.h"
#include "app/models/home/Door.h"
#include "app/models/tasks/TaskModel.h"
#include "app/rules/fame.h"
#include "app/rules/refill.h"

namespace home {

using vz::Size;
using vz::Vec2;

namespace {

bool anyDot(std::span<const int64_t> functions)
{
    return std::ranges::any_of(functions, [](int64_t each) { return app.roleModel->getRedPointState(each) > 0; });
}

/// Energy that comes back now would be lost.
bool isEnergyFull()
{
    return app.roleModel->getItemNum(ITEM_ENERGY_ENTRY) >= refillLimit(ITEM_ENERGY_ENTRY);
}

/// Whether a function's icon in the town has a red dot: the player can claim something there, or would lose something
/// by tomorrow. Things that can be bought or made stronger at any time don't count; see `canImprove`. An icon that
/// leads to several functions has a dot if one of them has.
bool isWaiting(int64_t function)
{
    auto& role = *app.roleModel;
    switch (function) {
    case FUNCTION_HERO: // there are enough stones to call a hero
        return std::ranges::any_of(role.getGhostStone(), &RoleModel::GhostStone::canActive);
    case FUNCTION_LINE:
        return role.canHeroLineUp();
    case FUNCTION_TASK:
        return TaskModel::hasDot(TaskModel::Daily) || TaskModel::hasDot(TaskModel::Achievements);
    case FUNCTION_LEVEL:
        return isEnergyFull() || role.getRedPointState(function) > 0;
    case FUNCTION_FULI: // daily gifts
        return role.getFuLiRedStatus();
    case FUNCTION_ACTIVITY:
        return role.getActivityRedStatus();
    case FUNCTION_SHOP:
        return role.getStoreRedStatus();
    case FUNCTION_ANGLE: {       // the spirits
        constexpr int PRIZE = 1; // for the collection; the other state only says that a spirit can be made stronger
        return role.getRedPointState(function) == PRIZE;
    }
    case FUNCTION_ASTROLOGY:
    case FUNCTION_FAME:
        return false; // there the player can only make something stronger
    case FUNCTION_FESTIVAL:
        return role.isShowActivityRedPot(RoleModel::ActivityScreen::Festival);
    case FUNCTION_CALLBACK:
        return role.getHomeUIActivityRed(FUNCTION_CALLBACK);
    case FUNCTION_SOCIATY: // the guild
        return anyDot(std::array<int64_t, 5>{FUNCTION_GUILD_HALL, FUNCTION_GUILD_GVE, FUNCTION_GUILD_GVG,
                                             FUNCTION_GUILD_RED_PACKET, FUNCTION_GUILD_EXCHANGE});
    case FUNCTION_TRAIN:
    case FUNCTION_INTER_SERVICE:
    case FUNCTION_PVP_SELECT:
        return anyDot(modesOf(function));
    case FUNCTION_LIMIT_HERO:
        return role.activityDot("activity_limit_timed_hero") > 0;
    case FUNCTION_LIMIT_DRAGON_CRYSTAL:
        return role.activityDot("activity_limit_timed_dragon_crystal") > 0;
    case FUNCTION_TUENTABLE: // the turntable
        return role.activityDot("lucky_turntable_free_times") > 0;
    case FUNCTION_CARNIVAL:
    case FUNCTION_CARNIVAL_2:
        return CarnivalModel::get().getCarnivalRedPot();
    case FUNCTION_BAG:
        return role.getBagRedStatus();
    case FUNCTION_KFJJ: // the growth fund
        return role.canClaimFund();
    case FUNCTION_SHOP_PANEL:
    case FUNCTION_FUN_PANEL:
        return std::ranges::any_of(FunctionModel::getConfigsWithType(function),
                                   [](auto row) { return isWaiting(row->entry()); });
    default:
        return role.getRedPointState(function) > 0;
    }
}

/// Whether the player can buy something there, or make something stronger. The icons in a panel show this, too.
bool canImprove(int64_t function)
{
    auto& role = *app.roleModel;
    switch (function) {
    case FUNCTION_CULTIVATE_HELP:
        return role.canHeroUpdate();
    case FUNCTION_DRAGON_SOUL:
        return role.getDragonSoulRedPot();
    case FUNCTION_VIP_STORE:
        return role.getVIPGiftRedStatus();
    default: // for those whose dot `isWaiting` ignores, such as astrology and fame
        return role.getRedPointState(function) > 0;
    }
}

}

Size FunctionWidget::sizeOf(int64_t place)
{
    switch (place) {
    case HOME_CORNER:
        return {190, 170};
    case HOME_BAR_LEFT:
    case HOME_BAR_RIGHT:
        return {92, 92};
    case HOME_RIGHT:
        return {76, 84};
    default:
        return {70, 74};
    }
}

FunctionWidget::FunctionWidget(const table::Function& function, int64_t place)
    : Button({.picture = "", .size = sizeOf(place)}), function_(function), place_(place)
{}

void FunctionWidget::showLargeIcon(const std::string& picture)
{
    auto& on = *face();
    float middle = size.w / 2;
    on.add<vz::Sprite>({.at = {middle, 92}, .z = -2}, "ui/login_glow")->size = {250, 230};
    on.add<vz::Sprite>({.at = {middle, 92}}, "ui/round")->size = {150, 150};
    on.add<vz::Sprite>({.at = {middle, 100}}, picture)->size = {108, 108};
    on.add<vz::NinePatch>({.at = {middle, 30}}, "ui/btn_yellow", Size{190, 60});
    kit::label(on, {.at = {middle, 31}, .z = 1}, text(function_.name()),
               {.size = 30,
                .color = style::CREAM,
                .face = vz::Face::Serif,
                .outline = 4,
                .outlineColor = vz::Color(0x7a2a0c)});
}

void FunctionWidget::showIcon(const std::string& picture)
{
    auto& on = *face();
    float middle = size.w / 2, letters = size.h > 90 ? 18 : 15, nameHeight = letters + 4;
    float side = size.h - nameHeight;
    on.add<vz::Sprite>({.at = {middle, nameHeight + side / 2}}, picture)->size = {side, side};
    kit::label(on, {.at = {middle, letters / 2 + 2}, .z = 1}, text(function_.name()), style::LABEL.sized(letters))
        ->shrinkTo(size.w + 14, 11);
}

void FunctionWidget::build()
{
    Button::build();
    auto picture = fmt::format("image/configImage/functionIcon/{}", function_.icon());
    Vec2 dot{size.w - 14, size.h - 8};
    if (place_ == HOME_CORNER) {
        showLargeIcon(picture);
        dot = {size.w - 16, 58}; // at the yellow button
    } else {
        showIcon(picture);
        if (size.h <= 80) // small icons stand close together: the dot keeps clear of the name above it
            dot.y = size.h - 14;
    }
    dot_ = add<vz::Sprite>({.at = dot, .z = 5}, "ui/dot");
    dot_->size = {24, 24};
    refreshDot();
    listenForDot();
}

void FunctionWidget::listenForDot()
{
    auto refreshAt = [this](auto& event) { listen(app.events, event, &FunctionWidget::refreshDot); };
    refreshAt(HOME_VIEW_RED_POT_REFRESH);
    int64_t function = function_.entry();
    // The dots of these three follow from the player's tasks and heroes, not from the dots that the server sends.
    if (function == FUNCTION_TASK)
        return refreshAt(TASK_RED_POINT);
    if (function == FUNCTION_HERO || function == FUNCTION_LINE)
        return refreshAt(HERO_RED_POT_SHOW); // the town sends this when it has checked its heroes, after each return

    refreshAt(RED_POINT_CHANGED); // the server has sent new dots
    switch (function) {
    case FUNCTION_LEVEL: // energy comes back by itself
        refreshAt(HOME_VIEW_ON_FOCUS);
        break;
    case FUNCTION_BAG:
        refreshAt(BAG_RED_POINT_EVENT);
        break;
    case FUNCTION_CARNIVAL:
    case FUNCTION_CARNIVAL_2:
        refreshAt(CARNIVAL_CHANGED);
        refreshAt(CarnivalModel::CARNIVAL_PROGRESS);
        break;
    }
}

void FunctionWidget::refreshDot()
{
    bool isInPanel = place_ == FUNCTION_FUN_PANEL || place_ == FUNCTION_SHOP_PANEL;
    dot_->visible = isWaiting(function_.entry()) || (isInPanel && canImprove(function_.entry()));
}

}
