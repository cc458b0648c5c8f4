#include "app/views/dungeon/DungeonRightTreasurePanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/views/dungeon/DungeonMapDialog.h"
#include "table/towers.pb.h"
#include "vz/Text.h"

namespace dungeon {

namespace {

constexpr int64_t TEXT_TAKE = 990233;

}

void DungeonRightTreasurePanel::build()
{
    DungeonRightPanel::build();
    model.queryTreasureData();
}

/// Shows the map, and before it the piece that the player can take at this step. When he has taken it, it drops into
/// its place.
void DungeonRightTreasurePanel::show()
{
    constexpr float BOARD = 484;
    int64_t held = model.getMapNum();
    bool isFirstTime = shown_ < 0, isWhole = held >= MAX_MAP_NUM;
    auto also = Piece::Hovers;
    if (!isFirstTime && held > shown_)
        also = Piece::Drops;
    else if (isWhole)
        also = Piece::Treasure;
    else if (model.isMapGot)
        also = Piece::None;
    shown_ = held;
    showKitchenBackground({.potX = 744, .glowAt = {374, 158}});
    addMap(*stage, {.at = {109, STAGE.h + 5}, .anchor = {0, 1}, .z = 1}, BOARD, held, also);
    showLineupHero(0, {80, 22}, 1.43f);
    auto plate = stage->add<vz::NinePatch>({.at = {706, 45}, .z = 4}, "ui/name", vz::Size{152, 44});
    kit::label(*plate, {.at = plate->center()}, text(WORD_DUNGEON_MAP_PIECES, {held, MAX_MAP_NUM}),
               style::LABEL.sized(21).colored(vz::Color(0xffe98a)));
    if (isWhole)
        addButton(WORD_DUNGEON_DIG, [this] { model.reqGetTreasureRewards(); });
    else if (!model.isMapGot)
        addButton(TEXT_TAKE, [this] { model.reqGetTreasureItem(); });
    addButton(WORD_DUNGEON_GO_ON, [this] { model.reqTreasureComplete(); });
    auto treasure = static_cast<int64_t>(vz::toNumber(model.row().server_arg()).value_or(0)); // a drop
    showRewards(treasure);
}

}
