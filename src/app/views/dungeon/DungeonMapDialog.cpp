/*
 * Draws the treasure map and the dialog around it. addMap lays the held pieces on a board and,
 * depending on the Piece value, adds a loose piece or a light on the last one. Layers keep these
 * apart: placed pieces are at 1, lights at 2 and the loose piece at 3. The dialog shows the map
 * with a count, then either a button to dig or a hint.
 */
#include "app/views/dungeon/DungeonMapDialog.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/dungeon/DungeonModel.h"

namespace dungeon {

namespace {

constexpr int64_t TEXT_HOW = 990243;

constexpr vz::Size BOARD{620, 400};
// The centre of each piece. All pictures are as large as the board.
constexpr vz::Vec2 MIDDLES[] = {{114, 283}, {140, 141}, {317, 138}, {247, 280}, {386, 282}, {516, 282}, {490, 142}};
// Piece numbers index this table without a check, so a change in the number of pieces must stop
// the build until the table fits.
static_assert(std::size(MIDDLES) == MAX_MAP_NUM);

/// Adds a piece at its place on the board. They are numbered from 1.
vz::Sprite* addPiece(vz::Node& board, int64_t number, int z)
{
    // Anchoring the picture at the piece's own centre keeps it aligned with the board, while
    // turning and scaling happen around the piece. Piece 3 sits at (317, 138) with the anchor
    // (.511, .345), which puts the picture's corner on the board's corner.
    auto middle = MIDDLES[number - 1];
    auto piece = board.add<vz::Sprite>({.at = middle, .anchor = {middle.x / BOARD.w, middle.y / BOARD.h}, .z = z},
                                       fmt::format("ui/dungeon_map_{}", number));
    piece->size = BOARD;
    return piece;
}

void addLight(vz::Node& board, int64_t number, float size)
{
    auto light = board.add<vz::Sprite>({.at = MIDDLES[number - 1], .z = 2}, "ui/light_round_gold");
    light->size = {size, size};
    light->run(vz::forever(seq(vz::fadeTo(.8f, .8f), vz::fadeTo(1, .8f))));
}

/// Adds a piece that isn't in its place yet: it hovers in golden light before the board, or drops into its place.
void addLoosePiece(vz::Node& board, int64_t number, bool drops)
{
    constexpr float TURN = 7, LARGER = 1.05f;
    constexpr vz::Vec2 ASIDE{-8, -6};
    auto piece = addPiece(board, number, 3);
    piece->position = piece->position + ASIDE;
    piece->rotation = TURN;
    piece->scale = {LARGER, LARGER};
    if (drops) {
        // The move undoes ASIDE exactly and the other two undo the turn and the scale, so the
        // piece ends just where addPiece had put it.
        piece->run(
            vz::spawn(vz::moveBy(ASIDE * -1.f, .3f, vz::Ease::BounceOut), vz::rotateTo(0, .3f), vz::scaleTo(1, .3f)));
        return;
    }
    for (float size : {380.f, 260.f})
        addLight(board, number, size);
    // Up and down are equal, so the endless loop doesn't drift.
    piece->run(
        vz::forever(seq(vz::moveBy({0, 7}, .9f, vz::Ease::SineInOut), vz::moveBy({0, -7}, .9f, vz::Ease::SineInOut))));
}

}

vz::Node* addMap(vz::Node& on, const vz::Place& place, float width, int64_t held, Piece also)
{
    auto board = on.add<vz::Sprite>(place, "ui/dungeon_map_place");
    board->size = BOARD;
    // Scaling the board scales its pieces too, so they can keep using BOARD coordinates. A width
    // of 500 gives a factor of about .81.
    board->scale = board->scale * (width / BOARD.w);
    // For Drops, held already includes the falling piece: with 4 held, 3 lie and number 4 drops,
    // so held must be at least 1. For Hovers, 4 lie and number 5 hovers.
    int64_t lying = also == Piece::Drops ? held - 1 : held; // in their places
    for (int64_t number = 1; number <= lying; number++)
        addPiece(*board, number, 1);
    if (also == Piece::Treasure)
        addLight(*board, MAX_MAP_NUM, 190); // the treasure is on the last piece
    bool hasLoosePiece = also == Piece::Hovers || also == Piece::Drops;
    // With all pieces lying there is no next one to show.
    if (hasLoosePiece && lying < MAX_MAP_NUM)
        addLoosePiece(*board, lying + 1, also == Piece::Drops);
    return board;
}

DungeonMapDialog::DungeonMapDialog(int64_t held, std::function<void()> dig)
    : LayerDialog(text(WORD_DUNGEON_MAP), {640, 490}), held_(held), dig_(std::move(dig))
{}

void DungeonMapDialog::build()
{
    // Comes first, as bg is used right after it.
    LayerDialog::build();
    float middle = bg->size.w / 2;
    addMap(*bg, {.at = {middle, 286}, .anchor = {.5f, .5f}}, 500, held_,
           held_ >= MAX_MAP_NUM ? Piece::Treasure : Piece::None);
    kit::label(*bg, {.at = {middle, 96}}, text(WORD_DUNGEON_MAP_PIECES, {held_, MAX_MAP_NUM}), style::LABEL.sized(22));
    if (held_ >= MAX_MAP_NUM) {
        // dig_ belongs to the dialog, so it is called before the dialog closes.
        kit::button(*bg, {.at = {middle, 50}}, text(WORD_DUNGEON_DIG), kit::ButtonKind::Yellow, [this] {
            dig_();
            close();
        });
        return;
    }
    kit::label(*bg, {.at = {middle, 56}}, text(TEXT_HOW, {MAX_MAP_NUM}),
               style::LABEL.sized(17).colored(vz::Color(0xb9c8ff)));
}

}
