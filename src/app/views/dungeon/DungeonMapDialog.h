#pragma once
#include "app/views/common/LayerDialog.h"

namespace dungeon {

/// What the map shows beside the pieces in their places: the next one hovers over its own, the last one falls into it,
/// or light marks where to dig.
enum class Piece { None, Hovers, Falls, Treasure };
/// The board on which seven pieces grow together to one map.
vz::Node* addMap(vz::Node& on, const vz::Place& place, float width, int64_t held, Piece also = Piece::None);

/// How much of the treasure map the player has; a whole one can be used at once.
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
