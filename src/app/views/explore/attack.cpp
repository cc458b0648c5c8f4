/*
 * Provides what the screens need around an attack on a boss: the price, the tickets, the line-up
 * and the attack itself. Tickets are counted in `app.roleModel`, while the price depends on the
 * server's time. So the price tag is redrawn by a timer, but the ticket counter by an event.
 * `attack` works out the price again instead of relying on the one shown, and sends the request
 * only after its own checks.
 */
#include "app/views/explore/attack.h"
#include "app/manager/colors.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/lineup.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/lineup.h"
#include "app/manager/screens/store.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/refill.h"
#include "vz/Clock.h"

namespace explore {

using vz::Size;
using vz::Vec2;

/// Red if the player can't pay for the attack, green while it costs only half.
static vz::Color costColor(ExploreAttack attack, int64_t cost, int64_t now)
{
    // Comes first, so a price that the player can't pay is red even at half price. Owning exactly
    // the cost is enough, as in `attack`.
    if (cost > app.roleModel->getItemNum(ITEM_EXPLORE_FIGHT))
        return style::NOT_ENOUGH_DARK;
    bool isHalfPrice = attack == EXPLORE_SUPER && isInExploreHours(EXPLORE_HALF_TIME, now);
    return isHalfPrice ? GOOD : style::CREAM;
}

void showCost(vz::Node& on, const vz::Place& place, ExploreAttack attack, float size)
{
    auto tag = on.add<vz::Node>(place, Size{1, 1});
    // Captures copies, because the timer runs it long after `showCost` has returned. The tag is
    // emptied each time; otherwise the new price would be drawn over the old one.
    auto refresh = [tag, attack, size] {
        // Cost and colour use the same moment, so they agree even when the half-price hours begin
        // or end.
        int64_t now = vz::Clock::get().serverTime(), cost = exploreFightCost(attack, now);
        tag->removeChildren();
        kit::price(*tag, {}, displayInfo(ITEM_EXPLORE_FIGHT).picture, std::to_string(cost),
                   style::LABEL.sized(size).colored(costColor(attack, cost, now)));
    };
    refresh();
    tag->every(1, refresh);
}

void attack(ExploreModel& model, ExploreAttack attack, const Boss& boss, From from)
{
    constexpr int64_t TEXT_DEFEATED = 3144;
    auto known = model.getBossDataById(boss.boss_id(), boss.boss_level());
    auto& latest = known ? *known : boss; // `boss` is as old as the screen; others may have fought it since
    // The boss is checked before the tickets, so that nobody is offered tickets for a fight that
    // can't take place any more.
    if (ExploreModel::getBossHp(latest).now <= 0)
        return toast(text(TEXT_DEFEATED), colors::ITEM_NAME_ORGIN_COLOR);
    if (ExploreModel::getBossLeftTime(latest) <= 0)
        return toast(text(TEXT_GONE), colors::ITEM_NAME_ORGIN_COLOR);
    if (exploreFightCost(attack, vz::Clock::get().serverTime()) > app.roleModel->getItemNum(ITEM_EXPLORE_FIGHT))
        return app.scene->openPanel(BUY_ENERGY_DIALOG, {.eType = BuyEnergy::TICKETS});
    bool returnsToList = from == From::List;
    model.sendFightReq(attack, latest, returnsToList);
}

void Tickets::build()
{
    constexpr float OPACITY = .9f;
    anchor = {.5f, .5f};
    kit::field(*this, {.at = {80, 20}}, {136, 32}, OPACITY);
    add<vz::Sprite>({.at = {14, 20}, .z = 1}, displayInfo(ITEM_EXPLORE_FIGHT).picture)->size = {42, 42};
    label_ = kit::label(*this, {.at = {76, 20}, .z = 1}, "", style::LABEL);
    kit::plus(*this, {.at = {139, 20}, .z = 1}, 30,
              [] { app.scene->openPanel(BUY_ENERGY_DIALOG, {.eType = BuyEnergy::TICKETS}); });
    listen(app.events, ITEM_INFO_CHANGED, &Tickets::refresh);
    refresh();
}

void Tickets::refresh()
{
    int64_t owned = app.roleModel->getItemNum(ITEM_EXPLORE_FIGHT), limit = refillLimit(ITEM_EXPLORE_FIGHT);
    label_->setText(fmt::format("{}/{}", owned, limit));
    // With a limit of 10, for example, 0 is red, 1 to 9 are cream, and 10 or more are green.
    label_->setColor(owned < 1 ? style::NOT_ENOUGH_DARK : owned >= limit ? GOOD : style::CREAM);
    // Has to follow `setText`, since the fit depends on the new text.
    label_->shrinkTo(84, 11);
}

vz::Button* lineupButton(vz::Node& on, const vz::Place& place, const Boss* against)
{
    auto button = on.add<vz::Button>(place, vz::Button::Options{.picture = "", .size = {80, 84}});
    button->face()->add<vz::Sprite>({.at = {40, 52}}, "ui/func_lineup")->size = {58, 58};
    kit::label(*button->face(), {.at = {40, 12}, .z = 1}, text(WORD_LINE_UP), style::LABEL);
    // Explorers are always the main line-up. Its editor is only told, by the boss's event, against whom it was opened.
    button->onClick = [event = against ? against->boss_entry() : 0] {
        // The line-up is read at the tap, not when the button is made, so the editor gets the
        // current one.
        app.scene->pushView(LINE_VIEW,
                            {.lineType = FIGHT_TYPE_EXPLORE, .lineInfo = app.roleModel->getLineInfo(), .event = event});
    };
    auto dot = kit::dot(*button); // there is room for another hero
    dot->visible = app.roleModel->canHeroLineUp();
    button->listen(app.events, LINEUP_LINRUP_NUM_RES, [dot](const LineupRoom& room) {
        if (room.lineType == LINEUP_TYPE_MAIN) // its heroes are the explorers
            dot->visible = room.isCanUp;
    });
    return button;
}

/// The first heroes of the line-up, one on each place.
std::vector<Role*> showTeam(vz::Node& on, std::span<const Stand> stands)
{
    std::vector<Role*> team;
    for (int64_t entry : app.roleModel->getLineInfo()) {
        // An entry of 0 or an unknown hero takes no stand, so the others close up: from 7, 0, 9,
        // hero 7 gets the first stand and 9 the second. The team can be smaller than the number of
        // stands.
        auto hero = entry ? app.roleModel->getHeroByHeroEntry(entry) : nullptr;
        if (!hero || team.size() == stands.size())
            continue;
        auto& stand = stands[team.size()];
        // The lower a hero stands, the further in front he is drawn: y 100 gives z -100, which is
        // above the -160 of y 160.
        auto role = on.add<Role>({.at = stand.at, .z = -static_cast<int>(stand.at.y)}, *hero, stand.zoom);
        role->touchable = false;
        role->faceAt(stand.at.x + (stand.looksLeft ? -1.f : 1.f));
        team.push_back(role);
    }
    return team;
}

}
