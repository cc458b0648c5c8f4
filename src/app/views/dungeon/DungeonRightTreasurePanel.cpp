#include "app/views/dungeon/DungeonRightTreasurePanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/views/dungeon/DungeonMapDialog.h"
#include "table/towers.pb.h"
#include "vz/Text.h"

namespace dungeon {

namespace {

enum Text : int64_t { TEXT_TAKE = 990233, TEXT_DIG = 990234, TEXT_GO_ON = 990235, TEXT_PIECES = 990237 };

}

void DungeonRightTreasurePanel::build()
{
    DungeonRightPanel::build();
    model.queryTreasureData();
}

void DungeonRightTreasurePanel::show()
{
    int64_t held = model.getMapNum();
    bool isWhole = held >= DungeonModel::MAX_MAP_NUM;
    addMapPieces(*stage, {.at = stage->center() + vz::Vec2{0, 12}}, held, 90);
    kit::label(*stage, {.at = {STAGE.w / 2, 40}}, text(TEXT_PIECES, {held, DungeonModel::MAX_MAP_NUM}),
               style::LABEL.sized(22));
    showRewards(static_cast<int64_t>(vz::toNumber(model.row().server_arg()).value_or(0)));
    if (isWhole)
        addButton(TEXT_DIG, [this] { model.reqGetTreasureRewards(); });
    else if (!model.isMapGot)
        addButton(TEXT_TAKE, [this] { model.reqGetTreasureItem(); });
    addButton(TEXT_GO_ON, [this] { model.reqTreasureComplete(); });
}

}
