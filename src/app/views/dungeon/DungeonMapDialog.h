#pragma once
#include "app/views/common/LayerDialog.h"

namespace dungeon {

/// The pieces of the treasure map side by side; those that are missing are grey.
vz::Node* addMapPieces(vz::Node& on, const vz::Place& place, int64_t held, float side);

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
