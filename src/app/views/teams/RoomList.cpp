/*
 * Draws the page on which a player looks for a room: the stage with its boss, needed power and
 * drops on the left, a window with a grid of rooms on the right. `build` makes the lasting nodes
 * once and keeps pointers to the counter, the grid and the notice for an empty list. `update` only
 * fills these three from the model, so it needs `build` to have run, and until its first call no
 * room is shown. A tap on a row's button goes to the model with the room's id.
 */
#include "app/views/teams/RoomList.h"
#include "app/config/ConfigUtils.h"
#include "app/config/numToSt.h"
#include "app/config/texts.h"
#include "app/models/RoleBase.h"
#include "app/rules/teams.h"
#include "app/views/common/Item.h"
#include "app/views/common/heads.h"
#include "app/views/teams/texts.h"
#include "app/views/teams/zoom.h"
#include "table/heroes.pb.h"
#include "table/monsters.pb.h"
#include "table/stages.pb.h"

namespace teams {

using vz::Size;
using vz::Vec2;

namespace {

constexpr vz::Color GOLD{0xffe98a}, PALE{0xb9c8ff}, CAN{0x8be07a};
constexpr Size WINDOW{740, 488}, ROW{688, 84};

}

void RoomList::build()
{
    constexpr float LOWER_EDGE = 80;
    showStage();
    // Measured from the right edge: on a panel 1136 wide the window begins at x = 1136 - 740 - 6 =
    // 390, just right of the stage's field, which ends at 196 + 180 = 376.
    Vec2 corner{size.w - WINDOW.w - 6, LOWER_EDGE};
    auto window = kit::panel(*this, {.at = corner + Vec2{WINDOW.w / 2, WINDOW.h / 2}}, WINDOW);
    auto title = kit::label(*window, {.at = {36, WINDOW.h - 44}, .anchor = {0, .5f}}, text(TEXT_ROOMS),
                            style::TITLE.sized(24).colored(GOLD));
    count_ = kit::label(*window, {.at = {48 + title->size.w, WINDOW.h - 44}, .anchor = {0, .5f}}, "",
                        style::LABEL.sized(22).colored(GOLD));
    kit::check(
        *window, {.at = {WINDOW.w - 220, WINDOW.h - 44}}, text(TEXT_WITH_SEATS), model_->getHideFull(),
        [this](bool hides) {
            // Stored before `update`, which asks the model for the list again.
            model_->setHideFull(hides);
            update();
        },
        style::LABEL.sized(18));
    // The view is 396 high. Four rows with their gaps take 6 + 4 * 90 = 366, so the edge of a
    // fifth shows that the list goes on.
    vz::GridOptions options{.view = {ROW.w + 16, WINDOW.h - 92}, .cell = ROW, .gap = {0, 6}, .margin = {6, 8, 6, 8}};
    // The grid gets pointers, not copies: the summaries must stay alive as long as it can still
    // make rows from them.
    list_ = window->add<vz::GridView<const msg::TeamRoomSummary*>>(
        {.at = {WINDOW.w / 2, 16}, .anchor = {.5f, 0}}, options,
        [this](const msg::TeamRoomSummary* room, int) { return rowOf(*room); });
    constexpr int64_t COOK = 2061;
    nobody_ = window->add<Node>({.at = {WINDOW.w / 2, 190}, .anchor = {.5f, .5f}}, Size{400, 200});
    nobody_->add<Role>({.at = {200, 40}}, COOK, .9f)->touchable = false;
    kit::label(*nobody_, {.at = {200, 10}}, text(TEXT_NOBODY), style::LABEL.sized(21));
    nobody_->visible = false;
}

void RoomList::showStage()
{
    constexpr float MIDDLE = 196, TALL = 240;
    constexpr size_t SHOWN = 5;
    auto& stage = *model_->stageInfo;
    add<vz::Sprite>({.at = {MIDDLE, 310}}, "ui/glow_soft_gold")->size = {460, 500};
    auto boss = model_->getBossNpc();
    // Either lookup may find nothing; then only the figure is left out.
    if (auto hero = boss ? app.configUtils->getHeroInfoByEntry(boss->hero_entry()) : nullptr) {
        auto figure = add<Role>({.at = {MIDDLE, 236}}, hero->image_id(), zoomTo(TALL, hero->image_id()));
        figure->faceAt(size.w);
        figure->touchable = false;
    }
    auto name = add<vz::NinePatch>({.at = {MIDDLE, 214}}, "ui/name", Size{352, 44});
    kit::label(*name, {.at = name->center()}, text(stage.name()), style::TITLE.sized(30).colored(GOLD));
    auto field = kit::field(*this, {.at = {MIDDLE, 133}}, {360, 106});
    kit::label(*field, {.at = {14, 84}, .anchor = {0, .5f}}, text(TEXT_MAY_DROP), style::LABEL.sized(17).colored(PALE));
    int64_t needed = teamStagePower(stage);
    bool isStrong = app.role().getTotalAbility() >= needed;
    auto power = kit::label(*field, {.at = {346, 84}, .anchor = {1, .5f}}, std::to_string(needed),
                            style::LABEL.sized(18).colored(isStrong ? CAN : style::NOT_ENOUGH_DARK));
    // The label ends at x = 346 and grows to the left, so the icon's middle is 16 before its
    // beginning, whatever the number's length.
    field->add<vz::Sprite>({.at = {330 - power->size.w, 84}}, "ui/func_power")->size = {28, 28};
    auto prizes = app.role().getItemsByDropId(stage.visible_drops());
    // Without `min`, a list of fewer than five would be filled up with empty prizes.
    prizes.resize(std::min(prizes.size(), SHOWN));
    // The middles are at 41, 110, 179, 248 and 317. A sixth, at 386, would lie outside the field,
    // which is 360 wide.
    float x = 41;
    for (auto& prize : prizes)
        field->add({.at = {std::exchange(x, x + 69), 37}, .anchor = {.5f, .5f}},
                   vz::make<Item>(Item::Data{.entry = prize.refer(), .category = prize.category()}, 62.f));
}

void RoomList::update()
{
    // A vector of its own, so the new order doesn't reach the model. Within both groups the
    // model's order stays: A, B with a friend, C, D with a friend become B, D, A, C.
    auto rooms = model_->getShowRoomList();
    // Rooms with friends come first.
    std::ranges::stable_partition(rooms, [](auto room) { return room->has_friend(); });
    count_->setText(std::to_string(rooms.size()));
    nobody_->visible = rooms.empty();
    list_->refill(rooms);
}

vz::Ptr<vz::Node> RoomList::rowOf(const msg::TeamRoomSummary& room)
{
    auto cell = vz::make<Node>(ROW);
    auto row = kit::row(*cell, {.at = cell->center()}, ROW, room.has_friend() ? kit::Row::Gold : kit::Row::Plain);
    auto name = kit::label(*row, {.at = {24, 55}, .anchor = {0, .5f}}, room.name(), style::PAPER.sized(21));
    // Shrunk before the tag is placed by the name's width. Both limits end the name before the
    // first seat, which begins at 283 - 35 = 248.
    name->shrinkTo(room.has_friend() ? 140 : 210, 12);
    if (room.has_friend())
        kit::tag(*row, {.at = {34 + name->size.w, 57}, .anchor = {0, .5f}}, text(TEXT_FRIEND), "green");
    kit::label(*row, {.at = {24, 26}, .anchor = {0, .5f}}, text(TEXT_POWER, {numToSt(room.ability())}),
               style::PAPER.sized(18).colored(style::INK_LABEL));
    for (int seat = 0; seat < TEAM_SEATS; seat++) {
        Vec2 at{283 + 80 * static_cast<float>(seat), ROW.h / 2};
        // Heads fill the seats from the left, and the rest get a plus. The check also keeps the
        // index within the message's list.
        if (seat < room.avatars_size()) {
            row->add<PlayerHeadIcon>({.at = at, .anchor = {.5f, .5f}},
                                     PlayerHeadIcon::Data{.avatar = room.avatars(seat)}, 70.f);
            continue;
        }
        auto free = kit::field(*row, {.at = at}, {70, 70}, .9f);
        free->add<vz::Sprite>({.at = free->center()}, "ui/plus")->size = {38, 38};
    }
    // Also for full rooms: a bot makes room for a player.
    kit::button(
        *row, {.at = {ROW.w - 90, ROW.h / 2}}, text(TEXT_JOIN), kit::ButtonKind::Small,
        [this, id = room.room_id()] { model_->enter(id); }, 140);
    return cell;
}

}
