#include "app/views/dungeon/DungeonMapDialog.h"
#include "app/config/texts.h"
#include "app/models/dungeon/DungeonModel.h"

namespace dungeon {

namespace {

enum Text : int64_t { TEXT_MAP = 48438, TEXT_DIG = 990234, TEXT_PIECES = 990237, TEXT_HOW = 990243 };

}

vz::Node* addMapPieces(vz::Node& on, const vz::Place& place, int64_t held, float side)
{
    constexpr int64_t ALL = DungeonModel::MAX_MAP_NUM;
    float pitch = side + 6;
    auto row = on.add<vz::Node>(place, vz::Size{pitch * static_cast<float>(ALL), side});
    row->anchor = {.5f, .5f};
    for (int64_t i = 0; i < ALL; i++) {
        auto piece = row->add<vz::Node>({.at = {pitch * (static_cast<float>(i) + .5f), side / 2}, .anchor = {.5f, .5f}},
                                        vz::Size{side, side});
        kit::framed(*piece, "ui/item_scroll", i < held ? 5 : 1);
        piece->gray = i >= held;
    }
    return row;
}

DungeonMapDialog::DungeonMapDialog(int64_t held, std::function<void()> dig)
    : LayerDialog(text(TEXT_MAP), {640, 290}), held_(held), dig_(std::move(dig))
{}

void DungeonMapDialog::build()
{
    LayerDialog::build();
    float middle = bg->size.w / 2;
    addMapPieces(*bg, {.at = {middle, 160}}, held_, 72);
    kit::label(*bg, {.at = {middle, 96}}, text(TEXT_PIECES, {held_, DungeonModel::MAX_MAP_NUM}),
               style::LABEL.sized(22));
    if (held_ >= DungeonModel::MAX_MAP_NUM) {
        kit::button(*bg, {.at = {middle, 50}}, text(TEXT_DIG), kit::ButtonKind::Yellow, [this] {
            dig_();
            close();
        });
        return;
    }
    kit::label(*bg, {.at = {middle, 56}}, text(TEXT_HOW, {DungeonModel::MAX_MAP_NUM}),
               style::LABEL.sized(17).colored(vz::Color(0xb9c8ff)));
}

}
