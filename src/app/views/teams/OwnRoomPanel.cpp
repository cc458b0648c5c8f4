#include "app/views/teams/OwnRoomPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/numToSt.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/rules/teams.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/DottedLine.h"
#include "app/views/teams/texts.h"
#include "app/views/teams/zoom.h"
#include "table/heroes.pb.h"
#include "table/monsters.pb.h"
#include "table/stages.pb.h"
#include "vz/runInstead.h"

namespace teams {

using vz::Size;
using vz::Vec2;

namespace {

/// The roads in the background picture, from top to bottom: where the player stands, at which scale, and where the
/// enemies and the road's end are, before the gate.
struct Road
{
    Vec2 start;
    float scale;
    float enemies[3], end; // x
    const char *flag, *ring;
    vz::Color color;
};
constexpr Road ROADS[] = {
    {{322, 412}, .56f, {596, 706, 820}, 926, "ui/team_flag_1", "ui/fx_ring_stand_blue", vz::Color(0x3b83e6)},
    {{306, 278}, .64f, {452, 716, 836}, 918, "ui/team_flag_2", "ui/fx_ring_stand_green", vz::Color(0x4fb84a)},
    {{290, 140}, .74f, {566, 730, 868}, 910, "ui/team_flag_3", "ui/fx_ring_stand_red", vz::Color(0xe2453f)}};
constexpr Size PLATE{212, 78};
constexpr int OWN_LANE = -1; // for `highlightLane`
constexpr vz::Color GOLD{0xffe98a};

/// Converts a point of the background picture, which is enlarged on wide screens.
Vec2 backgroundPoint(Vec2 place, const vz::Node& view)
{
    constexpr Vec2 MIDDLE{568, 320};
    constexpr float WIDTH = 1280;
    return view.center() + (place - MIDDLE) * std::max(1.f, view.size.w / WIDTH);
}

/// Where a player's figure waits: beside the name.
Vec2 homeOf(size_t lane, const vz::Node& view)
{
    auto at = backgroundPoint(ROADS[lane].start, view);
    return {std::max(at.x, PLATE.w + 52), at.y};
}

/// z of the figure on a lane. Its enemies are one behind; lower lanes are in front of upper ones.
int depthOf(size_t lane)
{
    return 3 + static_cast<int>(lane) * 2;
}

/// The picture of a figure. A figure that the tables don't have gets its hero's usual picture.
int64_t imageOf(int64_t figure)
{
    constexpr int64_t FIGURES_PER_HERO = 100; // a figure's number begins with that of its hero
    auto row = app.configUtils->getHeroModelInfo(figure);
    int64_t usualPicture = figure / FIGURES_PER_HERO;
    return row ? row->image() : usualPicture;
}

}

static void showPlus(vz::Node& on, float scale)
{
    constexpr float BOB = 5;
    on.add<vz::Sprite>({.at = on.center(), .z = -1}, "ui/light_round_white")->size = Size{190, 170} * scale;
    auto plus = on.add<vz::Sprite>({.at = on.center()}, "ui/plus");
    plus->size = Size{84, 84} * scale;
    plus->run(vz::forever(
        vz::seq(vz::moveBy({0, BOB}, .8f, vz::Ease::SineInOut), vz::moveBy({0, -BOB}, .8f, vz::Ease::SineInOut))));
}

void OwnRoomPanel::addTreasure(Vec2 gate)
{
    auto glow = add<vz::Sprite>({.at = gate}, "ui/glow_soft_gold");
    glow->size = {300, 300};
    glow->run(
        vz::forever(vz::seq(vz::fadeTo(.6f, 1.4f, vz::Ease::SineInOut), vz::fadeTo(1, 1.4f, vz::Ease::SineInOut))));
    add<vz::Sprite>({.at = gate}, "ui/item_box_5")->size = {106, 106};
}

void OwnRoomPanel::addRoad(size_t lane, Vec2 gate)
{
    auto& road = ROADS[lane];
    auto at = homeOf(lane, *this);
    auto& nodes = lanes_[lane];
    nodes.ring = add<vz::Sprite>({.at = at, .z = 1}, road.ring);
    nodes.free = add<vz::Button>({.at = at + Vec2{0, 60 * road.scale}, .z = depthOf(lane)},
                                 vz::Button::Options{.picture = "", .size = Size{208, 150} * road.scale});
    nodes.free->onClick = [this] { onInvite(); };
    showPlus(*nodes.free->face(), road.scale);
    constexpr float TO_FIGURE = 84, TO_GATE = 100; // distances of the dots
    // On narrow screens the gate is nearer than in the picture.
    float from = at.x + TO_FIGURE, to = std::min(backgroundPoint({road.end, 0}, *this).x, gate.x - TO_GATE);
    float dot = 8 * road.scale + 5; // larger on nearer roads
    add<DottedLine>({.at = {from, at.y}}, to - from, dot, road.color);
    showEnemies(lane);
}

void OwnRoomPanel::build()
{
    auto gate = backgroundPoint({1033, 299}, *this);
    gate.x = std::min(gate.x, size.w - 62); // stays on narrow screens
    addTreasure(gate);
    for (size_t lane = 0; lane < std::size(ROADS); lane++)
        addRoad(lane, gate);
    hint_ = kit::field(*this, {.at = {418, size.h - 31}, .z = 9}, {236, 38}, .8f);
    kit::label(*hint_, {.at = hint_->center()}, text(TEXT_DRAG), style::LABEL);
    update();
}

/// The enemies in the order of the turns. Each group is shown by its strongest monster.
void OwnRoomPanel::showEnemies(size_t lane)
{
    constexpr float HEIGHT = 240, BOSS = 275, MAXIMUM = 1.85f;
    auto& road = ROADS[lane];
    int count = 0;
    for (int turn = 0; turn < TEAM_TURNS; turn++) {
        // The table lists the groups turn by turn, one for each lane.
        int place = turn * TEAM_SEATS + static_cast<int>(lane);
        int64_t group = place < model_->stageInfo->group_size() ? model_->stageInfo->group(place) : 0;
        auto leader = group ? app.configUtils->getMaxClassNpcByGroupId(group).first : nullptr;
        auto hero = leader ? app.configUtils->getHeroInfoByEntry(leader->hero_entry()) : nullptr;
        if (!hero)
            continue;
        bool isBoss = hero->entry() == model_->stageInfo->hero_icon();
        float height = isBoss ? BOSS : HEIGHT;
        auto at = backgroundPoint({road.enemies[count++], road.start.y}, *this);
        if (isBoss)
            add<vz::Sprite>({.at = at, .z = 1}, "ui/fx_ring_stand_red")->size = Size{180, 68} * road.scale;
        auto enemy = add<Role>({.at = at, .z = depthOf(lane) - 1}, hero->image_id(),
                               road.scale * std::min(MAXIMUM, zoomTo(height, hero->image_id())));
        enemy->setIdleAction("fidle"); // stands ready to fight
        enemy->faceAt(0);
        enemy->touchable = false;
    }
}

void OwnRoomPanel::update()
{
    hint_->visible = model_->isLeader();
    for (size_t lane = 0; lane < std::size(lanes_); lane++) {
        showPlate(lane);
        showFigure(lane);
    }
    highlightLane(OWN_LANE);
}

void OwnRoomPanel::showPlate(size_t lane)
{
    auto& nodes = lanes_[lane];
    if (nodes.plate)
        nodes.plate->remove();
    auto member = model_->memberAt(static_cast<int64_t>(lane));
    bool isMine = member && app.role().equalGuid(member->guid());
    auto kind = isMine ? kit::Row::Gold : kit::Row::Blue;
    Vec2 corner{8, ROADS[lane].start.y};
    nodes.plate = kit::row(*this, {.at = corner + Vec2{PLATE.w / 2, PLATE.h / 2}, .z = 9}, PLATE, kind);
    nodes.plate->add<vz::Sprite>({.at = {30, 40}}, ROADS[lane].flag)->size = {46, 60};
    if (member)
        describe(*member, *nodes.plate, isMine);
    else
        kit::button(
            *nodes.plate, {.at = {132, PLATE.h / 2}}, text(TEXT_INVITE), kit::ButtonKind::Small, [this] { onInvite(); },
            140);
}

/// Name, power, and whether the member leads the room or is ready. A ghost, which players call a shadow, is a copy of a
/// player on a free seat. It has the player's id, but never leads.
void OwnRoomPanel::describe(const TeamLevelModel::Member& member, vz::Node& plate, bool isMine) const
{
    auto ink = isMine ? style::PAPER : style::LABEL.aligned(vz::Align::Left);
    auto name = member.name() + (member.is_ghost() ? "（" + text(TEXT_SHADOW) + "）" : "");
    kit::label(plate, {.at = {56, 54}, .anchor = {0, .5f}}, name, ink.sized(19))->shrinkTo(148, 11);
    kit::price(plate, {.at = {54, 25}, .anchor = {0, .5f}}, "ui/func_power", numToSt(member.ability()),
               ink.sized(18).colored(isMine ? style::INK_LABEL : GOLD));
    bool leads = member.guid() == model_->getMyRoom()->leader_guid() && !member.is_ghost();
    if (leads || member.ready())
        kit::tag(plate, {.at = {PLATE.w - 6, 24}, .anchor = {1, .5f}}, text(leads ? TEXT_LEADER : TEXT_READY),
                 leads ? "gold" : "green");
}

void OwnRoomPanel::showFigure(size_t lane)
{
    constexpr float HOP = 26;
    auto& road = ROADS[lane];
    auto& nodes = lanes_[lane];
    auto member = model_->memberAt(static_cast<int64_t>(lane));
    nodes.free->visible = !member;
    // A ghost has the id of its player.
    auto who = member ? fmt::format("{}{}", member->is_ghost(), member->guid()) : "";
    Vec2 home = homeOf(lane, *this);
    if (nodes.who == who) {
        if (nodes.figure)
            nodes.figure->position = home; // the leader may have dragged it away
        return;
    }
    if (nodes.figure)
        nodes.figure->remove();
    nodes.figure = nullptr;
    nodes.who = who;
    if (!member)
        return;
    nodes.figure = add<Role>({.at = home, .z = depthOf(lane)}, imageOf(member->model()), road.scale * 1.6f);
    nodes.figure->faceAt(size.w);
    nodes.figure->opacity = member->is_ghost() ? .55f : 1;
    nodes.figure->onTouch = [this, lane](const vz::Touch& touch) {
        drag(lane, touch);
        return true;
    };
    runInstead(*nodes.figure,
               vz::seq(vz::moveBy({0, HOP}, .12f, vz::Ease::SineOut), vz::moveBy({0, -HOP}, .14f, vz::Ease::SineIn)));
}

// --- the leader arranges the members

/// The lane over which a figure hangs, if the finger that holds it is at this point.
int OwnRoomPanel::laneAt(Vec2 finger) const
{
    constexpr float ABOVE_GROUND = 50; // about where the finger is when the figure's feet are on a road
    size_t nearest = 0;
    auto away = [&](size_t lane) { return std::abs(homeOf(lane, *this).y + ABOVE_GROUND - finger.y); };
    for (size_t lane = 1; lane < TEAM_SEATS; lane++)
        if (away(lane) < away(nearest))
            nearest = lane;
    return static_cast<int>(nearest);
}

/// While the leader moves a member, the lane below the finger is highlighted; with OWN_LANE the player's own is.
void OwnRoomPanel::highlightLane(int wanted)
{
    for (int lane = 0; lane < TEAM_SEATS; lane++) {
        auto member = model_->memberAt(lane);
        bool isMine = member && app.role().equalGuid(member->guid());
        auto ring = lanes_[lane].ring;
        ring->show(lane == wanted || (wanted < 0 && isMine) ? "ui/fx_ring_stand_gold" : ROADS[lane].ring);
        ring->size = Size{216, 81} * ROADS[lane].scale;
    }
}

/// The leader can drag a member to another lane, and put somebody out of the room with a tap.
void OwnRoomPanel::drag(size_t lane, const vz::Touch& touch)
{
    auto figure = lanes_[lane].figure;
    auto member = model_->memberAt(static_cast<int64_t>(lane));
    if (!figure || !member || !model_->isLeader())
        return;
    auto at = fromScreen(touch.at);
    if (touch.phase == vz::Touch::Moved && !touch.isTap()) {
        float holdsAt = 60 * ROADS[lane].scale; // above the feet; the farther the road, the smaller is the figure
        figure->position = at - Vec2{0, holdsAt};
        return highlightLane(laneAt(at));
    }
    bool isOver = touch.phase == vz::Touch::Ended, isCancelled = touch.phase == vz::Touch::Cancelled;
    if (!isOver && !isCancelled)
        return;
    highlightLane(OWN_LANE);
    figure->position = homeOf(lane, *this); // until the server has confirmed the new order
    if (isCancelled)
        return;
    bool isOwn = app.role().equalGuid(member->guid());
    if (!touch.isTap())
        swapMembers(lane, static_cast<size_t>(laneAt(at)));
    else if (!isOwn)
        askToKick(*member);
}

void OwnRoomPanel::swapMembers(size_t lane, size_t other)
{
    if (other == lane)
        return;
    std::vector<int64_t> order{1, 2, 3}; // for each lane, the one from which its member comes
    std::swap(order[lane], order[other]);
    model_->sendSetRoom({.order = order});
}

void OwnRoomPanel::askToKick(const TeamLevelModel::Member& member)
{
    ConfirmDialogData data{.titleTxt = text(TEXT_PUT_OUT),
                           .alertTxt = text(TEXT_ASK_PUT_OUT, {member.name()}),
                           .okTxt = text(TEXT_PUT_OUT),
                           .cancelTxt = text(WORD_CANCEL),
                           .okFun = [model = model_, guid = member.guid()] { model->kickMember(guid); }};
    vz::make<AlertDialog>(std::move(data))->open();
}

void OwnRoomPanel::runOff(std::function<void()> gone)
{
    constexpr float AWAY = 900, TIME = .8f;
    for (auto& lane : lanes_)
        if (lane.figure) {
            lane.figure->playAction("move");
            runInstead(*lane.figure, vz::moveBy({AWAY, 0}, TIME, vz::Ease::QuadIn));
            lane.who = "away"; // so that the figure is added again on the next update
        }
    delay(TIME, std::move(gone));
}

}
