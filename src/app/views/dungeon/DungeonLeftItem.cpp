/*
 * Draws one step of the run as a row with an icon, its number and name, and a mark for its status.
 * Each update clears the row and builds it again from the step's config entry, so it can be called
 * repeatedly.
 */
#include "app/views/dungeon/DungeonLeftItem.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "table/towers.pb.h"

namespace dungeon {

const char* pictureOf(int64_t kind)
{
    constexpr const char* PICTURES[] = {"ui/func_arena",  "ui/func_evil",     "ui/item_noodles",
                                        "ui/item_scroll", "ui/star_box_shut", "ui/func_shop"};
    // The pictures follow the order of the kinds, which start at 1: kind 3 gives ui/item_noodles.
    // Other values get the first picture instead of reading past the array.
    return kind >= DUNGEON_FIGHT && kind <= DUNGEON_STORE ? PICTURES[kind - 1] : PICTURES[0];
}

void DungeonLeftItem::updateUI(DungeonModel::Status status)
{
    removeChildren();
    auto row = app.configUtils->getDungeonProgressInfo(step_);
    // A step without a config entry leaves the row empty.
    if (!row)
        return;
    bool isNow = status == DungeonModel::Current, isOver = status == DungeonModel::Cleared;
    auto ground = kit::row(*this, {.at = center()}, {SIZE.w - 4, SIZE.h - 5},
                           isNow    ? kit::Row::Gold
                           : isOver ? kit::Row::Done
                                    : kit::Row::Blue);
    auto icon = ground->add<vz::Sprite>({.at = {36, ground->size.h / 2}}, pictureOf(row->catalog()));
    icon->size = {42, 42};
    // Only the current step has a coloured icon.
    icon->gray = !isNow;
    auto words = fmt::format("{}. {}", step_, text(row->name()));
    // The name starts at 64 and may take 150, so it ends at 214; the check mark, 30 wide around
    // 238, begins at 223.
    kit::label(*ground, {.at = {64, ground->size.h / 2}, .anchor = {0, .5f}}, words,
               status == DungeonModel::Locked ? style::LABEL.colored(vz::Color(0xb9c8ff)) : style::PAPER)
        ->shrinkTo(150, 12);
    if (isOver)
        ground->add<vz::Sprite>({.at = {ground->size.w - 30, ground->size.h / 2}}, "ui/row_check_done")->size = {30,
                                                                                                                 30};
    if (status == DungeonModel::Locked)
        ground->add<vz::Sprite>({.at = {ground->size.w - 30, ground->size.h / 2}}, "ui/func_lock")->size = {26, 26};
}

}
