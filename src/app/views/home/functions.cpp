/*
 * Turns the number of a function into a screen, a panel or a request, builds the small panels of
 * icons and shows the refund of earlier payments. A tap reaches openFunction, which closes other
 * panels and then tries openSpecial, where the function's lock isn't tested. A few functions with
 * conditions of their own come next; the rest must pass the lock test before the switch and VIEWS
 * are consulted. Icons in a panel call openFunction again and so follow the same path. openPanel_
 * and functionPanel_ together tell which panel is open.
 */
#include "app/manager/constants/functions.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/VantorPlaySdk.h"
#include "app/manager/constants/stores.h"
#include "app/manager/screens_late.h"
#include "app/manager/texts.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/friends/FriendsModel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/jumps.h"
#include "app/views/home/FunctionWidget.h"
#include "app/views/home/HomeView.h"
#include "table/player.pb.h"

namespace home {

/// Where each function of the home screen leads.

using vz::Size;
using vz::Vec2;

namespace {

// Serves two cases: a function that no table knows, and a known screen whose name isn't
// registered.
constexpr int64_t TEXT_NOT_YET = 36;

/// Screens that need nothing but their lock.
const std::map<int64_t, const char*> VIEWS{
    {FUNCTION_AWAKEN_BOX, "AwakenBoxView"},
    {FUNCTION_TAlENT, "NewTalentView"},
    {FUNCTION_SHOP, "StoreView"},
    {FUNCTION_LEVEL, "LevelView3"},
    {FUNCTION_FETTER, "FetterView"},
    {FUNCTION_TRAIN, "ArenaSelectViewNew"},
    {FUNCTION_DAILY_TRAIN, "TrainViewNew"},
    {FUNCTION_TEAM, "TeamLevelView"},
    {FUNCTION_TRANSPORT, "TransportView"},
    {FUNCTION_LADDER_PVP, "LadderPVPView"},
    {FUNCTION_TASK, "TaskView"},
    {FUNCTION_BAG, "BagView"},
    {FUNCTION_RANK, "RankingView"},
    {FUNCTION_RANK2, "RankingView"},
    {FUNCTION_EMAIL, "MailViewNew"},
    {FUNCTION_CARD, "RecruitView"},
    {FUNCTION_CARNIVAL, "CarnivalViewNew"},
    {FUNCTION_CARNIVAL_2, "CarnivalViewNew"},
    {FUNCTION_REBIRTH, "RenascenceViewNew"},
    {FUNCTION_ACTIVITY, "ActivityView"},
    {FUNCTION_VIP_STORE, "VipStoreView"},
    {FUNCTION_HELPER_VIEW, "HelperView"},
    {FUNCTION_POWER_RANKING, "PowerRankingView"},
    {FUNCTION_ASTROLOGY, "AstrologyView"},
    {FUNCTION_INTER_SERVICE, "ChallengeSelectView"},
    {FUNCTION_SHAKE_DIAMOND, "ShakeDiamondView"},
    {FUNCTION_FESTIVAL, "FestivalActivityView"},
    {FUNCTION_TUENTABLE, "TurntableView"},
    {FUNCTION_LIMIT_HERO, "TimedHeroView"},
    {FUNCTION_LIMIT_DRAGON_CRYSTAL, "TimedDragonCrystalView"},
    {FUNCTION_LIMIT_TIME_GOD, "LimitedTimeGodView"},
    {FUNCTION_Egg, "EggView"},
    {FUNCTION_FLIP_CARDS, "FlipCardsView"},
    {FUNCTION_ANGLE, "SpiritView"},
    {FUNCTION_DRAGON_SOUL, "DragonSoulView"},
    {FUNCTION_PVP_SELECT, "PVPSelectView"},
    {FUNCTION_WORLDCUP, "WorldCupView"},
};

/// Places that are reached by their own locks.
const std::map<int64_t, const char*> JUMPS{
    {FUNCTION_ARENA, "jumpToArena"},
    {FUNCTION_MELEE, "jumpToMelee"},
    {FUNCTION_PAGODA, "jumpToPagoda"},
    {FUNCTION_ROB_HOLY_PALACE, "jumpToRobHoly"},
    {FUNCTION_GUILD_GVE, "jumpToGuildGve"},
    {FUNCTION_EXPLORE_PALACE, "jumpToExplore"},
    {FUNCTION_TOP_FIGHT, "fun_506"},
    {FUNCTION_DUNGEON, "fun_941"},
    {FUNCTION_TOWER, "fun_940"},
    {FUNCTION_BOT, "fun_942"},
    {FUNCTION_HERO_STAR_UP, "fun_109"},
    {FUNCTION_HERO_FETTER, "fun_105"},
    {FUNCTION_NEW_TAlENT, "fun_103"},
    {FUNCTION_GUILD_TECH, "fun_701"},
    {FUNCTION_HERO_BREAK, "fun_950"},
    {117, "fun_117"},
};

/// Pages of the welfare hub, by their activity or function.
const std::map<int64_t, ActivityPage> PAGES{
    {FUNCTION_LJDL, {.type = 1, .activity_id = 19}},
    {FUNCTION_SIGN, {.type = 1, .activity_id = 2}},
    {FUNCTION_KFJJ, {.type = 1, .activity_id = 5}},
    {FUNCTION_GIFT_PACK, {.type = 1, .activity_id = 18}},
    {FUNCTION_RESOURCE_REGAIN, {.type = 1, .activity_id = 20}},
    {FUNCTION_FULI, {.type = 1}},
    {FUNCTION_MONTH_CARD, {.type = 1, .funId = FUNCTION_MONTH_CARD}},
    {FUNCTION_LUCKY_WISH, {.type = 1, .funId = FUNCTION_LUCKY_WISH}},
    {FUNCTION_GOLD_GIVE, {.type = 1, .funId = FUNCTION_GOLD_GIVE}},
    {FUNCTION_HONOR_SIGNIN, {.funId = FUNCTION_HONOR_SIGNIN}},
    {FUNCTION_LIMIT_RECHARGE, {.funId = FUNCTION_LIMIT_RECHARGE}},
    {FUNCTION_LIMIT_EXCHANGE, {.funId = FUNCTION_LIMIT_EXCHANGE}},
    {FUNCTION_DOU11_SHOP, {.funId = FUNCTION_DOU11_SHOP}},
};

// Looks the name up at the moment of the tap, so a table may list a screen that isn't registered:
// the player gets a toast and stays where they are.
void push(const char* view)
{
    vz::Screens::has(view) ? app.scene->pushView(vz::Screen<>{view}) : toast(TEXT_NOT_YET);
}

// Arguments come from the screen alone, as std::type_identity_t keeps the values out of the
// deduction. Without it, a call such as push(LEVEL_VIEW, {.levelType = 4}) wouldn't compile, since
// a braced list has no type to deduce from.
template<class... Arguments>
void push(const vz::Screen<Arguments...>& view, const std::type_identity_t<Arguments>&... arguments)
{
    vz::Screens::has(view.name) ? app.scene->pushView(view, arguments...) : toast(TEXT_NOT_YET);
}

}

/// What has a rule of its own, whether its icon is locked or not. False for all else.
bool HomeView::openSpecial(int64_t function)
{
    using Open = std::function<void(HomeView&)>;
    // The inner function holds its own copy of tab, because it is stored in the static map and
    // runs after this call has ended.
    auto equip = [](int tab) { return [tab](HomeView&) { push(HERO_VIEW, {.equip = std::pair(0, tab)}); }; };
    auto artifact = [](int tab) { return [tab](HomeView&) { push(HERO_VIEW, {.artifact = std::pair(0, tab)}); }; };
    // Built on the first call and then kept, so the entries get the view as an argument. If they
    // captured it, they would hold on to the first HomeView even after another had taken its
    // place.
    static const std::map<int64_t, Open> SPECIAL{
        {FUNCTION_PHONE_BIND, [](HomeView&) { app.scene->openPanel(CELL_PHONE_DIALOG); }},
        {FUNCTION_PAYBACK, [](HomeView& home) { home.showPayBackPanel(); }},
        {FUNCTION_COMMUNITY, [](HomeView&) { app.vantorplaysdk->show(); }},
        {FUNCTION_CALLBACK, [](HomeView&) { push(CALL_BACK_VIEW, 3); }},
        {FUNCTION_WISH, [](HomeView&) { push("WishView"); }},
        {FUNCTION_RESOURCE, [](HomeView&) { push(LEVEL_VIEW, {.levelType = 4}); }},
        {FUNCTION_ELITE, [](HomeView&) { push(LEVEL_VIEW, {.levelType = 2}); }},
        {FUNCTION_HERO, [](HomeView&) { push(NEW_HERO_LIST_VIEW); }},
        {FUNCTION_TEAM_INFO, [](HomeView&) { app.scene->openPanel(PLAYER_INFO_SET_PANEL); }},
        {FUNCTION_SOUL_SHOP, [](HomeView&) { push(STORE_VIEW, STORE_JIANG_HUN_ENTRY); }},
        {FUNCTION_EQUIP_STRONG, equip(1)},
        {FUNCTION_EQUIP_QUAILITY, equip(2)},
        {FUNCTION_EQUIP_AWAKEN, equip(3)},
        {FUNCTION_SPECIAL_EQUIP_STRONG, artifact(2)},
        {FUNCTION_SPECIAL_EQUIP_FUSHI, artifact(4)},
        {FUNCTION_HERO_QUALITY, [](HomeView&) { push(RENASCENCE_VIEW, 3, 1); }},
        {FUNCTION_FIRST_CHARGE, [](HomeView&) { push(RECHARGE_VIEW, 1); }},
        {FUNCTION_RECHARGE, [](HomeView&) { push(RECHARGE_VIEW, 2); }},
        {FUNCTION_FUN_PANEL, [](HomeView& home) { home.showFunctionPanel(FUNCTION_FUN_PANEL); }},
        {FUNCTION_SHOP_PANEL, [](HomeView& home) { home.showFunctionPanel(FUNCTION_SHOP_PANEL); }},
    };
    // The tables are searched in turn and the first hit wins, so a function entered in two of them
    // wouldn't reach the later one.
    if (auto jump = JUMPS.find(function); jump != JUMPS.end()) {
        jumpTo(jump->second);
    } else if (auto page = PAGES.find(function); page != PAGES.end()) {
        push(ACTIVITY_VIEW, page->second);
    } else {
        auto special = SPECIAL.find(function);
        if (special == SPECIAL.end())
            return false;
        special->second(*this);
    }
    // True means that the function has been dealt with, even if push showed only a toast.
    return true;
}

void HomeView::openFunction(int64_t function)
{
    // 117 is also a key of JUMPS; here it lends its conditions to FUNCTION_BEST_LINE. 121 is
    // treated just like FUNCTION_LINE.
    constexpr int64_t TEAM_SPELLS = 117, LINE_UP = 121;
    // A panel whose own number is asked for stays for now: showFunctionPanel has to find it open
    // to know that this tap closes it. An icon inside the panel has another number, so there the
    // panel goes before the new screen comes.
    if (functionPanel_ && openPanel_ != function)
        functionPanel_->remove();
    if (notice_)
        notice_->remove();
    // Has to precede the lock test: below it, entries such as FUNCTION_RECHARGE would do nothing
    // while conditionsTest fails for them.
    if (openSpecial(function))
        return;
    auto& role = *app.roleModel;
    if (function == FUNCTION_BEST_LINE) {
        if (role.conditionsTest(TEAM_SPELLS, RoleModel::Panel))
            app.scene->openPanel(BEST_LINE_VIEW);
        // Returns whether or not the test was passed, so a failed one doesn't lead on to the toast
        // at the end.
        return;
    }
    if (function == FUNCTION_FIRST_PAY)
        return push("FirstPayView");
    if (function == LINE_UP || function == FUNCTION_LINE)
        return push(LINE_VIEW, {});
    // From here on a function needs both tests. Returning at once also keeps a locked function
    // from getting TEXT_NOT_YET, which is meant for unknown ones.
    if (!role.conditionsTest(function) || role.isFunctionBlack(function))
        return;
    // Every case returns, so VIEWS is left to functions not listed here. What needs an argument or
    // depends on the player's state belongs here, since VIEWS holds mere names.
    switch (function) {
    case FUNCTION_DRAGON_CRYSTAL:
        return push(DRAGON_SOUL_VIEW, 2);
    case FUNCTION_MINE_NORMAL:
        return push(PVP_SELECT_VIEW, 2);
    case FUNCTION_SOCIATY:
        return push(role.isInGuild() ? "GuildView" : "NoGuildView");
    case FUNCTION_FRIEND:
        // Made on the first tap and kept in app, so later taps use the same model.
        if (!app.friendsModel)
            app.friendsModel = std::make_shared<FriendsModel>();
        return app.friendsModel->requestMainData();
    case FUNCTION_FUNCTION_ADVANCE:
        return app.scene->openPanel(FUNCTION_ADVANCE_PANEL, 0);
    case FUNCTION_CULTIVATE_HELP:
        return app.scene->openPanel(POWER_HELP_PANEL);
    }
    auto view = VIEWS.find(function);
    view == VIEWS.end() ? toast(TEXT_NOT_YET) : push(view->second);
}

// --- panels of icons

/// Beside the icon that they belong to; a tap anywhere else closes it.
void HomeView::showFunctionPanel(int64_t function)
{
    constexpr int IN_COLUMN = 4;
    constexpr Size CELL{96, 82};
    constexpr float MARGIN = 22;
    // An open panel goes in either case; its number then decides whether another follows.
    // openPanel_ keeps its old number after a panel has gone, so it counts only while
    // functionPanel_ is set.
    if (functionPanel_) {
        functionPanel_->remove();
        if (openPanel_ == function)
            return;
    }
    auto owner = icon(function);
    if (!owner)
        return;
    // A child must name the panel both as its type and as its father_id. Those hidden at present
    // are dropped before the count, so they leave no gap in the grid.
    std::vector<const table::Function*> children;
    for (auto row : FunctionModel::getConfigsWithType(function))
        if (row->father_id() == function && !(row->entry() == FUNCTION_RANK && app.roleModel->isNextWeek()) &&
            !(row->entry() == FUNCTION_PAYBACK && app.roleModel->getRoleStats().pay_back_status() == 1))
            children.push_back(row);

    openPanel_ = function;
    auto layer = add({.anchor = {0, 0}, .z = 3}, createMaskPanel(0, [](MaskLayer& mask) { mask.remove(); }));
    functionPanel_ = layer;
    auto count = static_cast<int>(children.size());
    // Rounds up to whole columns: five icons give (5 + 3) / 4 = 2 columns and min(5, 4) = 4 rows,
    // so the window is 2 × 96 + 44 = 236 wide and 4 × 82 + 44 = 372 high.
    auto columns = static_cast<float>((count + IN_COLUMN - 1) / IN_COLUMN),
         rows = static_cast<float>(std::min(count, IN_COLUMN));
    Size window{columns * CELL.w + 2 * MARGIN, rows * CELL.h + 2 * MARGIN};
    bool isAtFoot = owner->position.y < 100;
    Vec2 corner = isAtFoot ? Vec2{owner->position.x - window.w / 2, 96} : owner->position + Vec2{44, 40 - window.h};
    // Keeps 8 from the sides and the top and 90 from the bottom. std::clamp needs a lower bound no
    // greater than the upper one, so the view must be at least window.w + 16 wide and window.h +
    // 98 high. Bear this in mind when enlarging CELL or IN_COLUMN.
    corner = {std::clamp(corner.x, 8.f, size.w - window.w - 8), std::clamp(corner.y, 90.f, size.h - window.h - 8)};
    auto panel = layer->add<vz::NinePatch>({.at = corner, .anchor = {0, 0}}, "ui/panel", window);
    panel->touchable = true;
    // Takes each touch on the panel, so that one between two icons doesn't reach the mask and
    // close it.
    panel->onTouch = [](const vz::Touch&) { return true; };
    for (int i = 0; i < count; i++) {
        // Fills a column from the top before starting the next. With six icons, the last (i = 5)
        // gets column 1 and row 1, thus x = 22 + 96 × 1.5 = 166 and y = 372 − 22 − 82 × 1.5 = 227.
        auto column = static_cast<float>(i / IN_COLUMN), row = static_cast<float>(i % IN_COLUMN);
        auto icon = panel->add<FunctionWidget>(
            {.at = {MARGIN + CELL.w * (column + .5f), window.h - MARGIN - CELL.h * (row + .5f)}}, *children[i],
            function);
        icon->gray = !app.roleModel->isOpen(children[i]->entry());
        // Gray icons can be tapped as well, and openFunction then applies the lock. The entry is
        // copied, because i and children are gone by the time of a tap.
        icon->onClick = [this, entry = children[i]->entry()] { openFunction(entry); };
    }
    registGuide();
}

/// What was paid while the game was tried out comes back.
void HomeView::showPayBackPanel()
{
    enum Text {
        TEXT_NONE = 48614,
        TEXT_TITLE = 48615,
        TEXT_THANKS = 48616,
        TEXT_PAID = 48617,
        TEXT_BACK = 48618,
        TEXT_VIP = 48619,
        TEXT_DIAMONDS = 48620,
        TEXT_ONCE = 48621,
        TEXT_TAKE = 1026
    };
    constexpr Size WINDOW{600, 400};
    auto& record = app.roleModel->getPayBack();
    if (!record)
        return toast(TEXT_NONE);
    auto panel = vz::make<RulePanel>(text(TEXT_TITLE), "", WINDOW);
    panel->open(this);
    payBackPanel_ = panel.get();
    // Starts from the present level, so the result can't fall below it, even if there is no table.
    int64_t experience = app.roleModel->getVipExp() + record->vip_xp(), level = app.roleModel->getVip();
    // The index of a threshold is the level, and the highest one that the total reaches counts.
    // With thresholds 0, 100 and 500, 70 points and a refund of 50 make 120, hence level 1. A text
    // that isn't a number counts as 1e18, which keeps it out of reach.
    if (auto levels = app.configUtils->getVipInfo(1000))
        for (int i = 0; i < levels->vip_size(); i++)
            if (vz::toNumber(levels->vip(i)).value_or(1e18) <= static_cast<double>(experience))
                level = std::max<int64_t>(level, i);
    // Height above the window's lower edge. Each call of line goes down by 38, so the six lines
    // lie between 296 and 106 and leave room for the button at 50.
    float y = 296;
    auto line = [&](const std::string& words) {
        kit::label(*panel, {.at = panel->center() + Vec2{-220, y - WINDOW.h / 2}, .anchor = {0, .5f}, .z = 3}, words,
                   style::PAPER.sized(20));
        y -= 38;
    };
    line(text(TEXT_THANKS));
    line(fmt::format("{}{}{}", text(TEXT_PAID), record->pay_count(), text(TEXT_BACK)));
    line(fmt::format("{} ×{}", text(TEXT_VIP), record->vip_xp()));
    line(fmt::format("{} ×{}", text(TEXT_DIAMONDS), 2 * record->vip_xp()));
    line(fmt::format("VIP{} → VIP{}", app.roleModel->getVip(), level));
    line(text(TEXT_ONCE));
    kit::button(*panel, {.at = panel->center() + Vec2{0, 50 - WINDOW.h / 2}, .z = 3}, text(TEXT_TAKE),
                kit::ButtonKind::Yellow, [] { app.roleModel->payBackAwardReq(); });
}

}
