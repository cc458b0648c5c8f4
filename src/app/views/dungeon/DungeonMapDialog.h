#pragma once
#include "app/views/common/LayerDialog.h"

namespace dungeon {

/// What the map shows beside the collected pieces: the next one hovering before its place, the last one dropping into
/// its place, or a mark where to dig.
enum class Piece { None, Hovers, Drops, Treasure };
/// Adds the treasure map with the pieces that the player holds.
vz::Node* addMap(vz::Node& on, const vz::Place& place, float width, int64_t held, Piece also = Piece::None);

/// Shows the collected pieces of the treasure map. A complete map can be used at once.
class DungeonMapDialog : public LayerDialog
{
public:
    DungeonMapDialog(int64_t held, std::function<void()> dig);
    void build() override;

private:
    int64_t held_;
    std::function<void()> dig_;
};

}
